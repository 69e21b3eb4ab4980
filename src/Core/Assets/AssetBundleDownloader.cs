namespace Tesmira.Core;

/// <summary>Brings the device up to date with the content server.</summary>
public sealed class AssetBundleDownloader(IHttpClient httpClient, EventTracker eventTracker)
{
    private CancellationTokenSource? _cts;
    private Task _running = Task.CompletedTask;

    /// <summary>Downloads bundles from this list from now on. False if the address isn't that of a bundle list.</summary>
    public static bool TryUseList(string bundleListUrl)
    {
        try
        {
            App.Bundles.Source = BundleListAddress.Read(bundleListUrl);
            return true;
        }
        catch (Exception error) when (error is ArgumentException or UriFormatException)
        {
            App.Log.Warning(error.Message);
            return false;
        }
    }

    /// <summary>Whether the device lacks this version of the list, or one of its bundles, as after an interrupted download.</summary>
    /// <param name="filterNames">Only bundles with one of these in their names count; null for all.</param>
    public bool ShouldUpdate(string bundleListUrl, IReadOnlyList<string>? filterNames)
    {
        var source = BundleListAddress.Read(bundleListUrl);
        return App.Bundles.StoredList(source.Identity) is not { } list
            || list.Version != source.Version
            || App.Bundles.Missing(NamesIn(list, filterNames)).Count > 0;
    }

    /// <summary>
    /// Downloads the list and the bundles that are needed at the start, and retries until it succeeds. Returns false if the
    /// user declined. A new call cancels a running one.
    /// </summary>
    /// <param name="confirmThresholdBytes">From this size on the user is asked.</param>
    public async Task<bool> StartAsync(
        string bundleListUrl,
        IAssetDownloadViewDelegate viewDelegate,
        long confirmThresholdBytes,
        IReadOnlyList<string>? filterNames,
        CancellationToken cancellationToken
    )
    {
        var token = CancellationTokenSourceHelper.Recreate(ref _cts);
        using var either = CancellationTokenSource.CreateLinkedTokenSource(token, cancellationToken);
        // The previous run is cancelled, but may still be writing a file.
        await _running.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);
        either.Token.ThrowIfCancellationRequested();
        App.Bundles.Source = BundleListAddress.Read(bundleListUrl);
        var run = new BundleUpdate(httpClient, eventTracker, bundleListUrl, viewDelegate, confirmThresholdBytes, filterNames).RunAsync(either.Token);
        _running = run;
        return await run;
    }

    /// <summary>The names in the list that contain one of the filters.</summary>
    internal static IEnumerable<string> NamesIn(BundleList list, IReadOnlyList<string>? filterNames) =>
        list.Bundles.Select(bundle => bundle.Name).Where(name => filterNames is null || filterNames.Any(name.Contains));
}
