/*
 * Walks the number of guests three steps up and three steps down through CollabConfig, once for
 * each value of isAprilFool.
 */
namespace Tesmira.Features;

public class CollabConfigTests
{
    private readonly CollabConfig _config = new();

    [Theory]
    [InlineData(false, "2 3 3", "2 1 1")]
    [InlineData(true, "2 3 99", "3 2 1")]
    public void The_number_of_guests_goes_up_and_down_in_steps(bool isAprilFool, string up, string down)
    {
        var number = CollabConfig.MinCollabSettingNum;
        Assert.Equal(up, Steps(_config.AddCollabSettingNum));
        Assert.Equal(down, Steps(_config.ReduceCollabSettingNum));

        // The captured number outlives each call, so the way down starts where the way up ended: 2
        // 3 99 is followed by 3 2 1.
        string Steps(Func<int, bool, int> step)
        {
            var seen = new List<int>();
            for (var i = 0; i < 3; i++)
            {
                number = step(number, isAprilFool);
                seen.Add(number);
            }
            return string.Join(' ', seen);
        }
    }
}
