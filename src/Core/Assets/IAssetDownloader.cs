namespace Tesmira.Core;

/// <summary>Brings the device up to date with the content server.</summary>
public interface IAssetDownloader
{
    /// <summary>Takes all bundles from this list from now on.</summary>
    void UseList(string bundleListUrl);

    /// <summary>Whether the device lacks this list, or one of its bundles that a broken download left out.</summary>
    /// <param name="filterNames">Only bundles with one of these in their names count; null for all.</param>
    bool ShouldUpdate(string bundleListUrl, IReadOnlyList<string>? filterNames);

    /// <summary>
    /// Fetches the list and the bundles that must be there first, as often as it takes. False when the user declined. A newer
    /// call ends an older one.
    /// </summary>
    /// <param name="confirmThresholdBytes">From this size on the user is asked.</param>
    Task<bool> StartAsync(
        string bundleListUrl,
        IAssetDownloadViewDelegate viewDelegate,
        long confirmThresholdBytes,
        IReadOnlyList<string>? filterNames,
        CancellationToken cancellationToken
    );
}
