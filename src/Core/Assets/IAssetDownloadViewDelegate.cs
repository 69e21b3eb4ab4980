namespace Tesmira.Core;

/// <summary>Shows the download's progress and asks the user. All progress values go from 0 to 1.</summary>
public interface IAssetDownloadViewDelegate
{
    /// <summary>The list of bundles is being fetched.</summary>
    void ShowLocalCheckProgress(double progress);

    /// <summary>The missing bundles are being determined.</summary>
    void ShowPreDownloadProgress(double progress);

    /// <summary>Bundles are being downloaded.</summary>
    /// <param name="totalSize">In bytes, including what earlier attempts have downloaded.</param>
    void ShowDownloadProgress(double progress, long totalSize);

    /// <summary>Asks before a large download; false ends it.</summary>
    Task<bool> ConfirmStartDownloadAsync(long totalSize, CancellationToken cancellationToken);

    /// <summary>Shows a failure. When the task completes, the downloader resumes where it stopped.</summary>
    Task ShowDownloadFailedAsync(CancellationToken cancellationToken);
}
