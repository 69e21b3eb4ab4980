/*
 * Checks both ways of using AsyncLock: TryRunAsync refuses work while other work is running, and
 * RunAsync queues it. The work often ignores its token, so the lock itself has to stop waiting for
 * it on cancellation or timeout.
 */
namespace Tesmira.Core;

public class AsyncLockTests
{
    [Fact]
    public void A_second_tap_is_refused_until_the_work_ends_or_fails_or_is_cancelled()
    {
        using var app = TestApp.Start();
        using var window = new CancellationTokenSource();
        var asyncLock = new AsyncLock();
        var runs = 0;

        // This work never ends and ignores the token; cancelling the window must still end the
        // wait and free the lock.
        var deaf = asyncLock.TryRunAsync(_ => Count(new TaskCompletionSource().Task), window.Token);
        Assert.False(app.Finish(asyncLock.TryRunAsync(_ => Count(Task.CompletedTask), CancellationToken.None)));
        window.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => app.Finish(deaf));
        Assert.Throws<IOException>(() =>
            app.Finish(asyncLock.TryRunAsync(_ => Count(Task.FromException(new IOException())), CancellationToken.None))
        );
        Assert.True(app.Finish(asyncLock.TryRunAsync(_ => Count(Task.CompletedTask), CancellationToken.None)));
        // The refused call never started its work: the deaf, the failing and the last one make
        // three.
        Assert.Equal(3, runs);

        Task Count(Task work)
        {
            runs++;
            return work;
        }
    }

    [Fact]
    public void A_queue_continues_after_a_task_that_never_ends()
    {
        using var app = TestApp.Start();
        var queue = new AsyncLock(timeoutSeconds: 0.2f);
        var order = "";

        var stuck = queue.RunAsync(_ => new TaskCompletionSource().Task, CancellationToken.None);
        var next = queue.RunAsync(_ => Note("a"), CancellationToken.None);
        var last = queue.RunAsync(_ => Note("b"), CancellationToken.None);

        // The stuck work holds the queue until the 0.2 seconds are over; its caller gets the
        // exception, and the two behind it still run in order.
        Assert.Throws<TimeoutException>(() => app.Finish(stuck));
        app.Finish(Task.WhenAll(next, last));
        Assert.Equal("ab", order);

        Task Note(string letter)
        {
            order += letter;
            return Task.CompletedTask;
        }
    }
}
