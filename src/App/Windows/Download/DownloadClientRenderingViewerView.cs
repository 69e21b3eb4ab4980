namespace Tesmira.Features;

/// <summary>The Download window of a viewer: it shows whose live is coming, and leaves when the server shuts the viewer out.</summary>
public sealed class DownloadClientRenderingViewerView : Component
{
    [Inject]
    private readonly DownloadClientRenderingViewerViewModel _viewModel;

    [Inject]
    private readonly DownloadNavigator _navigator;

    [Inject]
    private readonly DownloadProfileFloatingView.Factory _floatingViewFactory;

    [Inject]
    private readonly UIManager _uiManager;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    protected override void OnStart()
    {
        var view = _floatingViewFactory.ShowOn(_uiManager);
        _errorHandler.OnError.Where(static error => error.ActionType == ActionType.ForceStop).Subscribe(_ => _navigator.Back()).AddTo(this);
        FillAsync(view).Forget();
    }

    private async Task FillAsync(DownloadProfileFloatingView view)
    {
        if (await _viewModel.FetchOwnerStreamerAsync(view.Lifetime) is { } owner)
            view.Setup(owner.Nickname, owner.Description, owner.IconUrl);
    }
}

public sealed class DownloadClientRenderingViewerViewModel(
    AppDataHolder appDataHolder,
    MediaRepository mediaRepository,
    LivePlayController livePlayController,
    ErrorHandler errorHandler
)
{
    /// <summary>Returns the live's owner, or null after a failure, which is shown to the user. The status is kept for the live's window.</summary>
    public async Task<MediaStreamer?> FetchOwnerStreamerAsync(CancellationToken cancellationToken)
    {
        livePlayController.ClearPrefetchedLiveStatus();
        var status = await mediaRepository.FetchLiveStatusAsync(
            ClientRenderingViewerLaunchOption.GetMediaId(appDataHolder.LaunchOption),
            cancellationToken
        );
        if (!status.Ok)
        {
            var shown = errorHandler.ThrowError(status.Error);
            // The live's window repeats the request by itself. As soon as the live is on, the error message closes.
            livePlayController
                .OnAir.Where(static isOnAir => isOnAir)
                .Take(1)
                .Subscribe(_ => shown.Resolve(ErrorHandleResult.CanRecover))
                .RegisterTo(cancellationToken);
            return null;
        }
        livePlayController.SetPrefetchedLiveStatus(status.Result);
        return status.Result.Media.OwnerStreamer;
    }
}
