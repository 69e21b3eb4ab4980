/*
 * Checks that a saver sends one state at a time, skips those that are out of date and repeats the
 * newest after a failure.
 */
namespace Tesmira.Core;

public class LatestStateSaverTests
{
    [Fact]
    public void Only_one_save_runs_at_a_time_and_the_newest_state_is_sent_until_it_succeeds()
    {
        using var app = TestApp.Start();
        var errors = new ErrorHandler();
        // Plays a user who chooses to go on after each error, so that the failed save is tried
        // again.
        errors.OnErrorHandleEntry.Subscribe(static entry => entry.Resolve(ErrorHandleResult.CanRecover));
        var calls = new List<(int State, TaskCompletionSource<APIResponse> Answer)>();
        var save = new LatestStateSaver<int>(
            (state, _) =>
            {
                // Each call stays open until the test answers it, which decides when the next may
                // start.
                calls.Add((state, new()));
                return calls[^1].Answer.Task;
            },
            errors
        );

        var first = save.SaveAsync(1);
        // State 2 is replaced by 3 while 1 is still on its way, so it is not sent.
        _ = save.SaveAsync(2);
        var last = save.SaveAsync(3);
        calls[0].Answer.SetResult(APIResponse.Success);
        app.Frames();
        calls[1].Answer.SetResult(APIResponse.FromError(ErrorHandler.MakePumloError(ClientErrorCode.NetworkError)));
        // The error must pass through the handler before the third call exists, which takes some
        // frames.
        app.Frames(3);
        Assert.True(save.IsPending);
        calls[2].Answer.SetResult(APIResponse.Success);

        Assert.True(app.Finish(first).Ok && app.Finish(last).Ok);
        Assert.Equal([1, 3, 3], calls.Select(static call => call.State));
        Assert.False(save.IsPending);
    }
}
