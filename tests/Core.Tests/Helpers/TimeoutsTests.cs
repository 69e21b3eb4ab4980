/*
 * Checks that Timeouts.WaitAsync throws for a task that never ends, but leaves a suspension of the
 * program out of its count.
 */
namespace Tesmira.Core;

public class TimeoutsTests
{
    [Fact]
    public void A_timeout_does_not_count_time_in_which_the_program_was_suspended()
    {
        using var app = TestApp.Start();
        var answer = Timeouts.WaitAsync(AnswerAsync, seconds: 0.4f, default);
        // The blocked 0.8 seconds exceed the 0.4 second limit, so the answer arrives only if they
        // are not counted in full.
        Thread.Sleep(800);

        Assert.Equal("here", app.Finish(answer));

        static async Task<string> AnswerAsync(CancellationToken cancel)
        {
            await Task.Delay(10, cancel);
            return "here";
        }
    }

    [Fact]
    public void A_task_that_never_ends_times_out()
    {
        using var app = TestApp.Start();
        var answer = Timeouts.WaitAsync(static cancel => Task.Delay(Timeout.Infinite, cancel), seconds: 0.1f, default);

        Assert.Throws<TimeoutException>(() => app.Finish(answer));
    }
}
