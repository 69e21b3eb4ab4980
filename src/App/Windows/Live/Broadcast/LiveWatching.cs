namespace Tesmira.Features;

/// <summary>Opens somebody's live for a viewer, and leaves it.</summary>
public sealed class LiveWatching(
    LiveSession session,
    LiveService liveService,
    MediaRepository mediaRepository,
    ErrorHandler errorHandler,
    AppDataHolder appDataHolder,
    AppLifecycleService appLifecycleService
)
{
    private const int StatusRetryLimit = 5;
    private readonly SerialDisposable _watching = new();
    private LiveStatus? _prefetchedLiveStatus;

    /// <summary>Caches the status that the download window has already fetched, so that it isn't requested again.</summary>
    public void SetPrefetchedLiveStatus(LiveStatus status)
    {
        if (!liveService.IsOnAir)
            _prefetchedLiveStatus = status;
    }

    public void ClearPrefetchedLiveStatus() => _prefetchedLiveStatus = null;

    /// <summary>Retries while the server can't be reached, so a failure that is returned is a refusal by the server.</summary>
    public async Task<APIResponse<LiveStatus>> FetchLiveStatusAsync(int mediaId, CancellationToken cancellationToken)
    {
        cancellationToken.ThrowIfCancellationRequested();
        return _prefetchedLiveStatus is { } known && known.Media.MediaId == mediaId
            ? new APIResponse<LiveStatus>(known)
            : await NetworkUtil.SilentRetryAsync(
                cancel => mediaRepository.FetchLiveStatusAsync(mediaId, cancel),
                StatusRetryLimit,
                giveUpRetry: false,
                errorHandler,
                cancellationToken
            );
    }

    /// <summary>Watches the live until the view closes. <see cref="LiveSession.OnAir"/> turns true when there is something to see.</summary>
    public void Start(int mediaId)
    {
        var end = new CancellationDisposable();
        _watching.Disposable = Disposable.Combine(end, appLifecycleService.OnClosing.Take(1).Subscribe(_ => Stop()));
        liveService.StopMediaPolling();
        WatchAsync(mediaId, end.Token).Forget();
    }

    public void Stop()
    {
        _watching.Disposable = null;
        // The host is told which live was left, even if its status never came.
        liveService.MediaId.Value = ClientRenderingViewerLaunchOption.GetMediaId(appDataHolder.LaunchOption);
        session.StopLive();
    }

    private async Task WatchAsync(int mediaId, CancellationToken cancellationToken)
    {
        if (await FetchLiveStatusAsync(mediaId, cancellationToken) is not { Ok: true, Result: var status })
            return;
        cancellationToken.ThrowIfCancellationRequested();
        ClearPrefetchedLiveStatus();
        session.Watch(status);
    }
}
