namespace Tesmira.Features;

/// <summary>Which part of the work is in progress.</summary>
public enum DownloadProgressState
{
    None,

    /// <summary>The list is being fetched.</summary>
    LocalCheck,

    /// <summary>The missing bundles are being determined.</summary>
    PreDownload,
    Download,
    CacheClear,
}

/// <param name="Progress">How much of this part is done, from 0 to 1.</param>
/// <param name="TotalSize">In bytes; 0 until the download begins.</param>
public readonly record struct DownloadProgress(DownloadProgressState State, double Progress, long TotalSize = 0)
{
    /// <summary>The value of the progress bar: the check for new content fills it once, and the download fills it again.</summary>
    public double Share =>
        State switch
        {
            DownloadProgressState.LocalCheck => Progress * 0.6,
            DownloadProgressState.PreDownload => Progress * 0.4 + 0.6,
            _ => Progress,
        };
}
