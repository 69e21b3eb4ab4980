/*
 * Starts the download when the window opens and answers what the download asks through the view
 * delegate. RunDownloadAsync awaits the view model's result and then leaves the window or shows a
 * closing notice first. Meanwhile ConfirmStartAsync and ShowDownloadFailedAsync handle requests
 * whose sender waits for an Answer. OnLate passes the latest progress to DownloadEvents in each
 * frame.
 */
namespace Tesmira.Features;

/// <summary>Runs the download, and shows the questions and messages that belong to it.</summary>
public sealed class DownloadView : Component
{
    [Inject]
    private readonly DownloadViewModel _viewModel;

    [Inject]
    private readonly DownloadEvents _events;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly EventTrackerTutorial _eventTrackerTutorial;

    private DownloadProgress _progress;

    protected override void OnStart()
    {
        var view = _viewModel.ViewDelegate;
        // The subscriptions must precede RunDownloadAsync, or an early question could go unheard
        // and unanswered.
        view.Progress.Subscribe(progress => _progress = progress).AddTo(this);
        view.ConfirmStart.Subscribe(request => ConfirmStartAsync(request).Forget()).AddTo(this);
        view.OnDownloadFailed.Subscribe(notice => ShowDownloadFailedAsync(notice).Forget()).AddTo(this);
        _eventTrackerTutorial.ShowDownload();
        Owner.GetOrAdd<BackKeyTarget>().Presses.Subscribe(_ => _viewModel.Cancel()).AddTo(this);
        RunDownloadAsync().Forget();
    }

    protected override void OnLate() => _events.Follow(_progress, _viewModel.MediaId > 0);

    private async Task RunDownloadAsync()
    {
        var finishType = await _viewModel.CheckDownloadAsync(Lifetime);
        // The error handler has already dealt with this error, so the window neither leaves nor
        // reports an end.
        if (finishType == DownloadFinishType.Error)
            return;
        if (finishType == DownloadFinishType.Cancel)
        {
            _viewModel.Cancel();
            return;
        }
        // Comes before the notices, so that the time a user takes to close one doesn't delay it.
        _events.Finish(_viewModel.MediaId > 0);
        if (finishType == DownloadFinishType.DownloadAll)
            await _dialogFactory.NotifyAsync(Localizer.GetString(Label.DownloadDownloadAllFinish), Lifetime);
        if (finishType == DownloadFinishType.ClearCache)
            await _dialogFactory.NotifyAsync(Localizer.GetString(Label.DownloadClearCacheFinish), Lifetime);
        _viewModel.DownloadFinished();
    }

    /// <summary>Nobody is asked to download for a live that is over.</summary>
    private async Task ConfirmStartAsync(ConfirmStartArg request)
    {
        var cancel = request.Question.CancellationToken;
        // For a live that is over, && skips the dialog and the answer is false, which makes the
        // view model return Cancel. Launches without a live go straight to the dialog.
        request.Question.Answer(!await _viewModel.CheckFinishMediaAsync(cancel) && await AskAsync(request.TotalSize, cancel));
    }

    private async Task<bool> AskAsync(long totalSize, CancellationToken cancellationToken)
    {
        _events.Bytes = totalSize;
        _eventTrackerTutorial.ShowConfirmDownload();
        var dialog = await _dialogFactory.MakeSubTextDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(Label.DownloadStart));
        dialog.CloseAction = _eventTrackerTutorial.TapConfirmDownload;
        // Decimal megabytes: 123,456,789 bytes become 123.46, with the separator of the user's
        // culture.
        var megabytes = (totalSize / 1e6).ToString("F2", Localizer.Culture);
        return await dialog.ShowDialogAsync(
            Localizer.GetString(Label.DownloadAvatarDataDownload),
            Localizer.GetFormattedString(Label.DownloadAvatarDataDownloadCheck, megabytes),
            forbidClose: false,
            cancellationToken
        );
    }

    private async Task ShowDownloadFailedAsync(AsyncArg<Unit> notice)
    {
        // A storage problem is the more useful reason, so the general message is used only when
        // there is none.
        var reason = StorageCheck.ErrorMessageFor(AppHost.Current.DataFolder) ?? Localizer.GetString(Label.DownloadError);
        _events.Fail(reason);
        await _dialogFactory.NotifyAsync(reason, Lifetime);
        // Counted before the answer, because the answer lets FindListAsync try again; the last
        // permitted failure thus leaves the window first.
        _viewModel.CountFailure();
        notice.Answer(Unit.Default);
    }
}
