namespace Tesmira.Features;

/// <summary>A window that makes images of the avatar, shows the progress, and then returns to the host.</summary>
public abstract class AvatarImageWindow : AbstractPresenter
{
    [Authored]
    private readonly Button _closeButton;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    private Task<bool>? _question;

    [Authored]
    protected SceneObject ExporterRoot { get; private set; }

    [Authored]
    protected ExportProgressView ProgressView { get; private set; }

    /// <summary>Whether the user can leave. That would lose images which the servers have, but have not yet been told to use.</summary>
    protected bool CanClose
    {
        set => _closeButton.Owner.Active = value;
    }

    /// <summary>Text keys of the question after a failure, and of its two buttons.</summary>
    protected abstract (string Question, string Ok, string Cancel) RetryLabels { get; }

    protected override void OnStart()
    {
        _closeButton.ClickedOrBackKey().Take(1).Subscribe(_ => Close()).AddTo(this);
        RunAsync().Forget();
    }

    protected abstract Task ExportAndUploadAsync(CancellationToken cancellationToken);

    /// <summary>Calls that fail together share one question.</summary>
    protected Task<bool> CheckRetry(PumloError error, CancellationToken cancellationToken)
    {
        if (_question is null or { IsCompleted: true })
            _question = AskAsync(cancellationToken);
        return _question;
    }

    /// <summary>Tells the user that there are no images because the avatar lacks clothes.</summary>
    protected Task ShowIncompleteNoticeAsync(CancellationToken cancellationToken) =>
        _dialogFactory.NotifyAsync(Localizer.GetString(Label.ExporterPrepareUploadError), cancellationToken);

    /// <summary>Waits until the user has closed all dialogs: closing the view would remove an error before it is read.</summary>
    protected async Task CloseAfterDialogsAsync(CancellationToken cancellationToken)
    {
        await App.Frame.Next(cancellationToken);
        await App.Frame.Until(static () => !ScreenTouchBlock.IsAnyOpen, cancellationToken);
        Close();
    }

    private async Task RunAsync()
    {
        using var saving = App.UnsavedWork.HoldSaving();
        await ExportAndUploadAsync(Lifetime);
    }

    private void Close() => Router.GoToVantorCloseState(startFromDownload: false);

    private async Task<bool> AskAsync(CancellationToken cancellationToken)
    {
        var question = Localizer.GetString(RetryLabels.Question);
        if (!await _dialogFactory.ConfirmAsync(question, RetryLabels.Ok, RetryLabels.Cancel, cancellationToken, ButtonHighlight.Right))
            return false;
        await NetworkUtil.PauseAsync(cancellationToken);
        return true;
    }
}
