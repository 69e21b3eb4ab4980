/*
 * Checks in which order StageCommandQueue runs its commands and grants its lock. Each command
 * notes its name before it waits a frame, so the list shows what was started, even if it fails
 * later.
 */
using Engine;

namespace Tesmira.Features;

public class StageCommandQueueTests
{
    [Fact]
    public void Only_the_last_of_several_queued_layouts_runs_and_a_failure_blocks_no_later_command()
    {
        using var app = TestApp.Start();
        var queue = new StageCommandQueue();
        var ran = new List<string>();
        // While this lock is held, what is queued behind it has to wait.
        var held = app.Finish(queue.LockAsync(default));
        Add("old layout", isLayout: true);
        // Takes the place of the old layout directly before it. The next layout does not replace
        // this one, since another command stands between them.
        Add("layout", isLayout: true);
        Add("fails", isLayout: false);
        Add("next layout", isLayout: true);
        _ = queue.LockAsync(new CancellationToken(canceled: true));
        var ending = queue.LockAsync(default);
        app.Frames(3);
        Assert.Empty(ran);

        held.Dispose();
        app.Finish(ending);
        Assert.Equal(["layout", "fails", "next layout"], ran);
        app.ExpectError("The avatar does not load");

        var waiting = queue.LockAsync(default);
        // The lock from ending is still held, so only Reset lets the next request through.
        queue.Reset();
        Assert.True(waiting.IsCanceled);
        app.Finish(queue.LockAsync(default));

        void Add(string name, bool isLayout) =>
            queue.Enqueue(
                async cancel =>
                {
                    ran.Add(name);
                    await App.Frame.Next(cancel);
                    if (name == "fails")
                        throw new InvalidOperationException("The avatar does not load.");
                },
                isLayout
            );
    }
}
