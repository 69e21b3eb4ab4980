namespace Tesmira.Features;

/// <summary>The Download window's work, from the question what is new to the next window.</summary>
public sealed class DownloadViewModel(
    IAssetDownloader assetDownloader,
    AssetBundleApi assetBundleApi,
    AppDataHolder appDataHolder,
    ErrorHandler errorHandler,
    DownloadNavigator downloadNavigator,
    DownloadViewDelegateImpl viewDelegate,
    DownloadService downloadService
)
{
    /// <summary>The user is asked before a download of this size.</summary>
    private const long ConfirmThresholdBytes = 100_000_000;

    /// <summary>All that the first window needs; the rest comes when it is used.</summary>
    private static readonly string[] NeededFirst = ["shader", "master"];

    public DownloadViewDelegateImpl ViewDelegate => viewDelegate;

    private bool WantsEverything => AssetDownloadAllLaunchOption.MatchType(appDataHolder.LaunchOption);

    public async Task<DownloadFinishType> CheckDownloadAsync(CancellationToken cancellationToken)
    {
        if (await FindListAsync(cancellationToken) is not { } url)
            return DownloadFinishType.Error;
        var filter = WantsEverything ? null : NeededFirst;
        if (
            (assetDownloader.ShouldUpdate(url, filter) || WantsEverything)
            && !await assetDownloader.StartAsync(url, viewDelegate, ConfirmThresholdBytes, filter, cancellationToken)
        )
            return DownloadFinishType.Cancel;
        downloadService.UpdateLastAssetDownloadSucceeded();
        return WantsEverything ? DownloadFinishType.DownloadAll : DownloadFinishType.Normal;
    }

    /// <summary>Leaves the window: for the next one, or for the host when it wanted nothing else.</summary>
    public void DownloadFinished()
    {
        if (WantsEverything)
            downloadNavigator.Back();
        else
            downloadNavigator.Next();
    }

    public void Cancel() => downloadNavigator.Back();

    /// <summary>Asks until the gateway names a list; null when an error leads elsewhere.</summary>
    private async Task<string?> FindListAsync(CancellationToken cancel)
    {
        while (true)
        {
            var response = await assetBundleApi.GetBundleListUrlAsync(cancel);
            if (response.Ok && response.Result.ListUrls.FirstOrDefault() is { Length: > 0 } url)
                return url;
            if (response.Ok)
                await viewDelegate.ShowDownloadFailedAsync(cancel);
            else if (await errorHandler.ThrowError(response.Error).WaitAsync(cancel) != ErrorHandleResult.CanRecover)
                return null;
            await App.Frame.Next(cancel);
        }
    }
}
