namespace Tesmira.Core;

/// <summary>What the downloader tells and asks the screen. Every fraction goes from 0 to 1.</summary>
public interface IAssetDownloadViewDelegate
{
    /// <summary>The list of bundles is being fetched.</summary>
    void ShowLocalCheckProgress(double progress);

    /// <summary>What is missing is being found out.</summary>
    void ShowPreDownloadProgress(double progress);

    /// <summary>Bundles arrive.</summary>
    /// <param name="totalSize">In bytes, with what was there already when the download began anew.</param>
    void ShowDownloadProgress(double progress, long totalSize);

    /// <summary>Asks before a large download; false ends it.</summary>
    Task<bool> ConfirmStartDownloadAsync(long totalSize, CancellationToken cancellationToken);

    /// <summary>Tells of a failure. When this ends, the downloader goes on where it stopped.</summary>
    Task ShowDownloadFailedAsync(CancellationToken cancellationToken);
}
