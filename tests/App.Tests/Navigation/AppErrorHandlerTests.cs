using Engine;

namespace Tesmira.Features;

public sealed class AppErrorHandlerTests : IDisposable
{
    private readonly TestView _view = new();

    [Fact]
    public void Each_error_gets_its_own_dialog_whatever_waited_before_it()
    {
        var first = Throw(ShowType.Message);
        var (silent, mended, second) = (Throw(ShowType.LogOnly), Throw(ShowType.Message), Throw(ShowType.Message));
        mended.Resolve(ErrorHandleResult.CanRecover);
        Read();
        Assert.Equal((true, true, false), (first.IsResolved, silent.IsResolved, second.IsResolved));
        Read();
        Assert.Equal((ErrorHandleResult.CanRecover, false), (ResultOf(second), ScreenTouchBlock.IsAnyOpen));
    }

    [Fact]
    public void An_error_that_its_thrower_sees_mended_closes_and_leaves_the_next_its_own_answer()
    {
        var (mended, next) = (Throw(ShowType.Message), Throw(ShowType.Message));
        _view.App.Seconds(0.5f);
        mended.Resolve(ErrorHandleResult.CanRecover);
        Read();
        Assert.Equal((ErrorHandleResult.CanRecover, false), (ResultOf(next), ScreenTouchBlock.IsAnyOpen));
    }

    [Fact]
    public void A_reset_cancels_what_is_shown_and_what_waits_but_not_what_comes_later()
    {
        var (shown, waiting) = (Throw(ShowType.Message), Throw(ShowType.Message));
        _view.App.Seconds(0.5f);
        _view.Get<AppErrorHandler>().Reset();
        var later = Throw(ShowType.Message);
        Read();
        Assert.Equal(
            [ErrorHandleResult.Cancel, ErrorHandleResult.Cancel, ErrorHandleResult.CanRecover],
            new[] { shown, waiting, later }.Select(ResultOf)
        );
    }

    public void Dispose() => _view.Dispose();

    private ErrorHandleEntry Throw(ShowType showType)
    {
        _view.Tell("Vantor", "Launch");
        return _view.Get<ErrorHandler>().ThrowError(ErrorHandler.MakePumloError(ClientErrorCode.NetworkError, "No network.", showType: showType));
    }

    private ErrorHandleResult ResultOf(ErrorHandleEntry entry) => _view.App.Finish(entry.WaitAsync(default));

    private void Read()
    {
        _view.App.Seconds(0.6f);
        _view.App.Tap("OkButton");
        _view.App.Seconds(0.6f);
    }
}
