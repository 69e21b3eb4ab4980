/*
 * Checks how thrown errors are queued, shown as dialogs and resolved. Throw launches the view and
 * hands an error to the ErrorHandler, which returns an entry; Read answers the dialog on top with
 * OK; ResultOf waits for the entry's result. Errors with equal messages share a dialog, so the
 * number of Read calls a test needs is the number of dialogs it expects. An open ScreenTouchBlock
 * at the end would mean that a dialog was left behind.
 */
using Engine;

namespace Tesmira.Features;

public sealed class AppErrorHandlerTests : IDisposable
{
    private readonly TestView _view = new();

    [Fact]
    public void Errors_with_different_messages_get_a_dialog_each()
    {
        var first = Throw(ShowType.Message);
        var silent = Throw(ShowType.LogOnly);
        var mended = Throw(ShowType.Message);
        var second = Throw(ShowType.Message, "Something else.");
        // Resolved before its turn comes, this entry must keep its result and need no dialog. Two
        // Read calls therefore suffice: one for "No network." and one for "Something else."
        mended.Resolve(ErrorHandleResult.CanRecover);
        Read();
        Assert.Equal((true, true, false), (first.IsResolved, silent.IsResolved, second.IsResolved));
        Read();
        Assert.Equal((ErrorHandleResult.CanRecover, false), (ResultOf(second), ScreenTouchBlock.IsAnyOpen));
    }

    [Fact]
    public void Calls_that_fail_together_show_one_dialog_and_a_closed_view_shows_none()
    {
        ErrorHandleEntry[] calls = [Throw(ShowType.Message), Throw(ShowType.Message), Throw(ShowType.Message)];
        Read();
        Assert.All(calls, call => Assert.Equal(ErrorHandleResult.CanRecover, ResultOf(call)));
        Assert.False(ScreenTouchBlock.IsAnyOpen);

        _view.SendFromHost("VantorView", "RequestClose");
        // Calls the handler directly because Throw would launch the view again, and the error is
        // meant to meet a closed one.
        var late = _view.Get<ErrorHandler>().ThrowError(calls[0].Error);
        _view.App.Seconds(0.5f);
        Assert.Equal((ErrorHandleResult.Cancel, false), (ResultOf(late), ScreenTouchBlock.IsAnyOpen));
    }

    [Fact]
    public void An_error_that_its_caller_resolves_closes_its_dialog_and_does_not_answer_the_next_one()
    {
        var mended = Throw(ShowType.Message);
        var next = Throw(ShowType.Message, "Something else.");
        _view.App.Seconds(0.5f);
        // The dialog is already open here. If it stayed, the tap in Read would hit it and leave
        // the next error unanswered.
        mended.Resolve(ErrorHandleResult.CanRecover);
        Read();
        Assert.Equal((ErrorHandleResult.CanRecover, false), (ResultOf(next), ScreenTouchBlock.IsAnyOpen));
    }

    [Fact]
    public void A_reset_cancels_shown_and_queued_errors_but_not_later_ones()
    {
        var shown = Throw(ShowType.Message);
        var waiting = Throw(ShowType.Message);
        _view.App.Seconds(0.5f);
        _view.Get<AppErrorHandler>().Reset();
        // Has the same message as the cancelled errors, yet must get a dialog of its own instead
        // of sharing their fate.
        var later = Throw(ShowType.Message);
        Read();
        Assert.Equal(
            [ErrorHandleResult.Cancel, ErrorHandleResult.Cancel, ErrorHandleResult.CanRecover],
            new[] { shown, waiting, later }.Select(ResultOf)
        );
    }

    [Theory]
    [InlineData(ActionType.CloseByNoSession, WindowType.None, 1)]
    [InlineData(ActionType.ForceAssetUpdate, WindowType.Download, 0)]
    public void Several_calls_that_fail_for_the_same_reason_change_the_window_once(ActionType action, WindowType expected, int closings)
    {
        _view.SendFromHost("Vantor", "Launch");
        // Launch opens the download window, so without this step the ForceAssetUpdate case would
        // already be where it is expected to end.
        _view.Router.Transition(WindowType.Home);
        for (var call = 0; call < 3; call++)
            _view.Get<ErrorHandler>().ThrowError(new PumloError { Type = ErrorType.Server, ActionType = action });
        Read();
        _view.App.Seconds(1);
        Assert.Equal((expected, false), (_view.Router.Top, ScreenTouchBlock.IsAnyOpen));
        Assert.Equal(closings, _view.Host.Received.Count(static heard => heard == "VantorView/Close"));
    }

    [Fact]
    public void Queued_errors_are_not_shown_after_the_view_has_closed()
    {
        var shown = Throw(ShowType.Message);
        var waiting = Throw(ShowType.Message);
        _view.App.Seconds(0.5f);
        _view.SendFromHost("VantorView", "RequestClose");
        _view.App.Seconds(1);
        Assert.Equal((true, true, false), (shown.IsResolved, waiting.IsResolved, ScreenTouchBlock.IsAnyOpen));
    }

    [Fact]
    public void An_error_stays_unresolved_when_the_program_ends()
    {
        var shown = Throw(ShowType.Message);
        _view.App.Seconds(0.5f);
        // Ending the program must not pass for an answer: code waiting for this entry would
        // otherwise carry on during shutdown.
        _view.End();
        _view.App.Dispose();
        Assert.False(shown.IsResolved);
    }

    /// <summary>
    /// xUnit makes a new instance for each test and calls this afterwards, even when the test has
    /// already ended the view.
    /// </summary>
    public void Dispose() => _view.Dispose();

    private ErrorHandleEntry Throw(ShowType showType, string message = "No network.")
    {
        _view.SendFromHost("Vantor", "Launch");
        return _view.Get<ErrorHandler>().ThrowError(ErrorHandler.MakePumloError(ClientErrorCode.NetworkError, message, showType: showType));
    }

    /// <summary>
    /// Finish waits for a limited time, so an entry that nobody resolves fails the test.
    /// </summary>
    private ErrorHandleResult ResultOf(ErrorHandleEntry entry) => _view.App.Finish(entry.WaitAsync(default));

    /// <summary>
    /// The first wait lets the dialog open, the second lets it close and the next one in the queue
    /// take its place.
    /// </summary>
    private void Read()
    {
        _view.App.Seconds(1);
        _view.App.Tap("OkButton");
        _view.App.Seconds(0.6f);
    }
}
