/*
 * Feeds timestamps to FastValueChangeTimeCalculator and checks the average interval and the ratio
 * based on it.
 */
namespace Tesmira.Features;

public class FastValueChangeTimeCalculatorTests
{
    [Fact]
    public void Only_the_last_ten_intervals_count()
    {
        var intervals = new FastValueChangeTimeCalculator();
        var now = 0.0;
        Assert.Equal(1, intervals.GetTimeRatioFromValueChange(now));
        foreach (var interval in Enumerable.Repeat(0.125, 11).Concat(Enumerable.Repeat(0.25, 5)))
        {
            now += interval;
            intervals.CalculateValueChangeAverageTime(now);
        }
        // The last ten intervals are five of 0.125 and five of 0.25: 1.875 / 10 = 0.1875. Half of
        // that later the ratio is 0.5.
        Assert.Equal(0.1875f, intervals.ValueChangeAverageTime, 0.001f);
        Assert.Equal(0.5f, intervals.GetTimeRatioFromValueChange(now + 0.09375), 0.01f);
    }
}
