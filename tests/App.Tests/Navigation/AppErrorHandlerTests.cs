using Engine;

namespace Tesmira.Features;

public class AppErrorHandlerTests
{
    [Fact]
    public void Calls_that_fail_for_one_reason_are_told_once_and_all_go_on()
    {
        using var view = new TestView();
        view.Tell("Vantor", "Launch");
        var errors = view.Get<ErrorHandler>();
        var waits = new List<Task<ErrorHandleResult>>();
        foreach (var reason in new[] { "No network.", "No network.", "The disk is full." })
            waits.Add(errors.ThrowError(ErrorHandler.MakePumloError(1, reason, showType: ShowType.Message)).WaitAsync(CancellationToken.None));

        view.App.Seconds(0.5f);
        view.App.Tap("OkButton");
        view.App.Seconds(1);
        Assert.Equal([true, true, false], waits.Select(wait => wait.IsCompletedSuccessfully));
        view.App.Tap("OkButton");
        view.App.Seconds(1);
        Assert.Equal((true, false), (waits[2].IsCompletedSuccessfully, ScreenTouchBlock.IsAnyOpen));

        var mended = errors.ThrowError(ErrorHandler.MakePumloError(1, "No network.", showType: ShowType.Message));
        view.App.Seconds(0.5f);
        Assert.True(ScreenTouchBlock.IsAnyOpen);
        mended.Resolve(ErrorHandleResult.CanRecover);
        view.App.Seconds(1);
        Assert.False(ScreenTouchBlock.IsAnyOpen);
    }
}
