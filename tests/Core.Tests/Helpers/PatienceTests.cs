/*
 * Checks that Patience.WaitAsync gives up on work that never ends, yet does not charge the wait
 * for time in which the thread was blocked.
 */
namespace Tesmira.Core;

public class PatienceTests
{
    [Fact]
    public void Time_in_which_the_program_stood_still_does_not_count()
    {
        using var app = TestApp.Start();
        var answer = Patience.WaitAsync(AnswerAsync, seconds: 0.4f, default);
        // Blocks for 0.8 seconds, twice the limit, so a plain wall clock would report a timeout
        // although the answer needs about 10 ms.
        Thread.Sleep(800);

        Assert.Equal("here", app.Finish(answer));

        static async Task<string> AnswerAsync(CancellationToken cancel)
        {
            await Task.Delay(10, cancel);
            return "here";
        }
    }

    [Fact]
    public void What_never_comes_ends_the_wait()
    {
        using var app = TestApp.Start();
        var answer = Patience.WaitAsync(static cancel => Task.Delay(Timeout.Infinite, cancel), seconds: 0.1f, default);

        Assert.Throws<TimeoutException>(() => app.Finish(answer));
    }
}
