namespace Tesmira.Features;

/// <summary>The Download window's work, from the check for new content to opening the next window.</summary>
public sealed class DownloadViewModel(
    AssetBundleDownloader assetDownloader,
    AssetBundleApi assetBundleApi,
    AssetRepository assetRepository,
    AppDataHolder appDataHolder,
    ErrorHandler errorHandler,
    DownloadNavigator downloadNavigator,
    DownloadViewDelegateImpl viewDelegate,
    DownloadService downloadService,
    UserAvatarService userAvatarService,
    NetworkImageCacheService networkImageCacheService,
    NetworkImageFileCacheService networkImageFileCacheService,
    MediaRepository mediaRepository,
    Preference preference
)
{
    /// <summary>The user is asked before a download of this size.</summary>
    private const long ConfirmThresholdBytes = 100_000_000;

    /// <summary>After this many failures, each shown to the user, the window closes: it can do nothing without the network.</summary>
    private const int MaxFailures = 3;

    /// <summary>All that the first window needs; the rest comes when it is used.</summary>
    private static readonly string[] NeededFirst = ["shader", "master"];

    /// <summary>Deleted together with the cache: positions in the user's room belong to content that is deleted too.</summary>
    private static readonly string[] RoomKeyPrefixes =
    [
        PreferenceKey.RoomMyAvatarPositionPrefix,
        PreferenceKey.RoomCameraPositionPrefix,
        PreferenceKey.RoomRidableItemSyncHint,
    ];

    private int _failures;

    public DownloadViewDelegateImpl ViewDelegate => viewDelegate;

    /// <summary>The live that the user wants to watch; 0 without one.</summary>
    public int MediaId => ClientRenderingViewerLaunchOption.GetMediaId(appDataHolder.LaunchOption);

    private bool ShouldDownloadAll => AssetDownloadAllLaunchOption.MatchType(appDataHolder.LaunchOption);
    private bool ShouldClearCache => AssetClearCacheLaunchOption.MatchType(appDataHolder.LaunchOption);

    public async Task<DownloadFinishType> CheckDownloadAsync(CancellationToken cancellationToken)
    {
        var finishType = await (ShouldClearCache ? ClearCacheAsync(cancellationToken) : StartDownloadAsync(cancellationToken));
        viewDelegate.ExecuteOnFinishDownload();
        return finishType;
    }

    /// <summary>Whether the live that the user wants to watch is over. One whose status cannot be fetched counts as over.</summary>
    public async Task<bool> CheckFinishMediaAsync(CancellationToken cancellationToken)
    {
        if (!ClientRenderingViewerLaunchOption.MatchType(appDataHolder.LaunchOption))
            return false;
        var status = await NetworkUtil.RetryAsync(cancel => mediaRepository.FetchLiveStatusAsync(MediaId, cancel), errorHandler, cancellationToken);
        return !status.Ok || status.Result.Media.GetCloseTime() < DateTimeOffset.UtcNow;
    }

    /// <summary>Leaves the window: for the next one, or for the host when it wanted nothing else.</summary>
    public void DownloadFinished()
    {
        if (ShouldDownloadAll || ShouldClearCache)
            downloadNavigator.Back();
        else
            downloadNavigator.Next();
    }

    public void Cancel() => downloadNavigator.Back();

    /// <summary>Call it when the user has read why the download failed. After several failures it goes back to the host, for another try.</summary>
    public void CountFailure()
    {
        _failures++;
        if (_failures == MaxFailures)
            Cancel();
    }

    private async Task<DownloadFinishType> ClearCacheAsync(CancellationToken cancel)
    {
        userAvatarService.Initialized = false;
        viewDelegate.ShowCacheClearProgress(0);
        var response = await assetRepository.ClearCacheAsync(new ImmediateProgress<double>(viewDelegate.ShowCacheClearProgress), cancel);
        networkImageCacheService.ClearCache();
        networkImageFileCacheService.ClearCache();
        foreach (var prefix in RoomKeyPrefixes)
            preference.DeleteKey(prefix + appDataHolder.PumloId);
        return await errorHandler.AcceptsAsync(response, cancel) ? DownloadFinishType.ClearCache : DownloadFinishType.Cancel;
    }

    private async Task<DownloadFinishType> StartDownloadAsync(CancellationToken cancel)
    {
        if (await FindListAsync(cancel) is not { } url)
            return DownloadFinishType.Error;
        var filter = ShouldDownloadAll ? null : NeededFirst;
        if (assetDownloader.ShouldUpdate(url, filter))
        {
            // The catalogue in memory may list content that no longer exists.
            userAvatarService.Initialized = false;
            if (!await assetDownloader.StartAsync(url, viewDelegate, ConfirmThresholdBytes, filter, cancel))
                return DownloadFinishType.Cancel;
        }
        downloadService.UpdateLastAssetDownloadSucceeded();
        return ShouldDownloadAll ? DownloadFinishType.DownloadAll : DownloadFinishType.Normal;
    }

    /// <summary>Repeats the request until the gateway returns a bundle list, which is used from then on. Null if an error ends this.</summary>
    private async Task<string?> FindListAsync(CancellationToken cancel)
    {
        while (true)
        {
            var response = await assetBundleApi.GetBundleListUrlAsync(cancel);
            if (response.Ok && response.Result.ListUrls.FirstOrDefault() is { } url && AssetBundleDownloader.TryUseList(url))
                return url;
            // The error "content is outdated" would send the user to this window, where they are already. So it is shown as a failed download.
            if (response.Ok || response.Error.ActionType == ActionType.ForceAssetUpdate)
                await viewDelegate.ShowDownloadFailedAsync(cancel);
            else if (await errorHandler.ThrowError(response.Error).WaitAsync(cancel) != ErrorHandleResult.CanRecover)
                return null;
            else
                CountFailure();
            await App.Frame.Next(cancel);
        }
    }
}
