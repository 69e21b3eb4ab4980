namespace Tesmira.Core;

/// <summary>One run of the downloader: gets the list, then the missing bundles, and retries until everything is there.</summary>
internal sealed class BundleUpdate(
    IHttpClient httpClient,
    EventTracker eventTracker,
    string bundleListUrl,
    IAssetDownloadViewDelegate view,
    long confirmThresholdBytes,
    IReadOnlyList<string>? filterNames
)
{
    private const int MaxParallelDownloads = 10;

    private long _totalSize;
    private double _progress;

    /// <summary>True when everything is there, false when the user declined.</summary>
    public async Task<bool> RunAsync(CancellationToken cancel)
    {
        var retryCount = 0;
        while (true)
        {
            if (await UpdateListAsync(cancel))
            {
                if (await FindMissingAsync(retryCount, cancel) is { } missing)
                {
                    var size = missing.Sum(bundle => bundle.Size);
                    if (size >= confirmThresholdBytes && !await view.ConfirmStartDownloadAsync(size, cancel))
                        return false;
                    if (missing.Count == 0 || await DownloadAsync(missing, size, retryCount, cancel))
                        return true;
                }
                // Error reports only count attempts for which the list was available.
                retryCount++;
            }
            await view.ShowDownloadFailedAsync(cancel);
        }
    }

    /// <summary>Fetches the list, unless the stored one is up to date.</summary>
    private async Task<bool> UpdateListAsync(CancellationToken cancel)
    {
        view.ShowLocalCheckProgress(0);
        if (App.Bundles.List?.Version != App.Bundles.Source!.Version)
            try
            {
                await App.Bundles.UpdateListAsync(cancel: cancel);
            }
            catch (AssetLoadException error)
            {
                App.Log.Warning(error.Message);
                return false;
            }
        view.ShowLocalCheckProgress(1);
        return true;
    }

    /// <summary>The bundles to download, or null if the server's list of them couldn't be loaded.</summary>
    private async Task<IReadOnlyList<BundleInfo>?> FindMissingAsync(int retryCount, CancellationToken cancel)
    {
        view.ShowPreDownloadProgress(0);
        var url = BundleListAddress.PreDownloadOf(bundleListUrl);
        var response = await httpClient.GetAsync<PreDownloadList>(url, cancellationToken: cancel);
        if (response.Ok)
        {
            var names = AssetBundleDownloader.NamesIn(App.Bundles.List!, filterNames).Intersect(response.Result.BundleNames ?? []).ToArray();
            var missing = await Task.Run(() => App.Bundles.Missing(names), cancel);
            view.ShowPreDownloadProgress(1);
            return missing;
        }
        var error = response.Error;
        App.Log.Warning($"'{url}' cannot be had: {error}");
        var status = StatusOf(error.HttpStatusCode == 503, error.HttpStatusCode is 401 or 403);
        eventTracker.LogErrorItem(EventTracker.ErrorItemAssetListDownloadFailed, (int)error.Code, error.DebugLog, status, retryCount);
        return null;
    }

    private async Task<bool> DownloadAsync(IReadOnlyList<BundleInfo> missing, long size, int retryCount, CancellationToken cancel)
    {
        _totalSize = Math.Max(_totalSize, size);
        var sizes = missing.ToDictionary(bundle => bundle.Name, bundle => (bundle.Size, Received: 0.0));
        var received = (double)(_totalSize - size);
        var download = App.Bundles.DownloadAsync(missing, MaxParallelDownloads, new ImmediateProgress<BundleProgress>(OnProgress), cancel);
        try
        {
            await download;
            return true;
        }
        catch (AssetLoadException first)
        {
            var errors = download.Exception?.InnerExceptions.OfType<AssetLoadException>().ToArray() ?? [first];
            foreach (var error in errors)
            {
                App.Log.Warning(error.Message);
                var name = error.AssetName[(error.AssetName.LastIndexOf('/') + 1)..];
                var status = StatusOf(error.InMaintenance, error.Refused);
                eventTracker.LogErrorItem(EventTracker.ErrorItemAssetPreDownloadFailed, name, error.Kind, error.Message, status, retryCount);
            }
            // The user mustn't be blocked by bundles that the server lacks or sends damaged, or at which it fails while it serves others.
            // They are requested again when needed.
            return retryCount + 1 >= MyResources.AttemptsForMissing
                && errors.All(static error => error.IsMissing || error.HasServerFailed)
                && (errors.All(static error => error.IsMissing) || await App.Bundles.IsSourceHealthyAsync(cancel));
        }

        void OnProgress(BundleProgress progress)
        {
            var (whole, before) = sizes[progress.BundleName];
            received += whole * progress.Fraction - before;
            sizes[progress.BundleName] = (whole, whole * progress.Fraction);
            // Never goes back: parts of an interrupted download only count again once the next attempt has found them.
            _progress = Math.Max(_progress, received / _totalSize);
            view.ShowDownloadProgress(_progress, _totalSize);
        }
    }

    internal static string StatusOf(bool inMaintenance, bool refused) => $"inMaintenance:{inMaintenance} isAuthFailed:{refused}";

    private sealed class PreDownloadList
    {
        public string[]? BundleNames { get; set; }
    }
}
