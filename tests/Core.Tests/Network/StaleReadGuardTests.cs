/*
 * Checks that a read whose answer may predate a change is repeated until no change has come in
 * between. The test holds the answer of each request in its own completion source, and so decides
 * the order in which reads and changes finish.
 */
namespace Tesmira.Core;

public class StaleReadGuardTests
{
    [Fact]
    public void A_response_that_is_older_than_a_change_is_requested_again()
    {
        using var app = TestApp.Start();
        var changes = new StaleReadGuard();
        var reads = new List<TaskCompletionSource<string>>();
        var saved = new TaskCompletionSource<bool>();
        var read = changes.ReadAsync(
            _ =>
            {
                reads.Add(new());
                return reads[^1].Task;
            },
            CancellationToken.None
        );

        var save = changes.ChangeAsync(_ => saved.Task, CancellationToken.None);
        reads[0].SetResult("from before the save");
        // The save is still running, so a new request could be outdated as well; none may start
        // yet.
        app.Frames(2);
        Assert.Single(reads);

        saved.SetResult(true);
        Assert.True(app.Finish(save));
        app.Finish(App.Frame.Until(() => reads.Count == 2));
        // Marks a change while the second request is under way, so that its answer is dropped too
        // and a third is made.
        changes.MarkChanged();
        reads[1].SetResult("from before the second change");
        app.Finish(App.Frame.Until(() => reads.Count == 3));
        reads[2].SetResult("as it is");
        Assert.Equal("as it is", app.Finish(read));
    }
}
