/*
 * Runs a countdown on simulated time and checks its text, interval signals and end through a stop,
 * a resume and the loss of its window.
 */
using Engine;

namespace Tesmira.Fishing;

public class CountDownTimerTests
{
    [Fact]
    public void A_stopped_timer_resumes_where_it_stopped_and_signals_at_its_intervals()
    {
        using var app = TestApp.Start();
        var timer = new SceneObject("Timer").Add<CountDownTimer>();
        var signals = 0;
        var ends = 0;
        timer.OnSpecifiedTime.Subscribe(_ => signals++);
        timer.OnCountDownFinished.Subscribe(_ => ends++);
        timer.StartTimer(TimeSpan.FromSeconds(10.5), 4000);
        app.Seconds(3);
        // 10.5 - 3 leaves 7.5 seconds, shown without the fraction. The one signal fits the 8
        // seconds left that were passed on the way; the next comes as 4 is passed.
        Assert.Equal(("Remain 7", 1), (timer.ToString(), signals));

        timer.StopTimer();
        app.Seconds(5);
        timer.ResumeTimerFromDisplayValue();
        app.Seconds(3);
        Assert.Equal(("Remain 4", 1), (timer.ToString(), signals));
        app.Seconds(1);
        Assert.Equal(("Remain 3", 2, 0), (timer.ToString(), signals, ends));
        app.Seconds(4);
        Assert.Equal(("Finished", 1), (timer.ToString(), ends));
    }

    [Fact]
    public void A_timer_may_still_be_started_when_its_window_is_gone()
    {
        using var app = TestApp.Start();
        var timer = new SceneObject("Timer").Add<CountDownTimer>();
        timer.Owner.Destroy();
        app.Frames(1);
        // With no time to count, the text must be right at once, without another frame.
        timer.StartTimer(TimeSpan.Zero, 0);
        Assert.Equal("Finished", timer.ToString());
    }
}
