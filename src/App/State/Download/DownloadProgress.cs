namespace Tesmira.Features;

/// <summary>Which part of the work is going on.</summary>
public enum DownloadProgressState
{
    None,

    /// <summary>The list is being fetched.</summary>
    LocalCheck,

    /// <summary>What is missing is being found out.</summary>
    PreDownload,
    Download,
    CacheClear,
}

/// <param name="Progress">How much of this part is done, from 0 to 1.</param>
/// <param name="TotalSize">In bytes; 0 until the download begins.</param>
public readonly record struct DownloadProgress(DownloadProgressState State, double Progress, long TotalSize = 0)
{
    /// <summary>What the bar shows: finding out what is new fills it once, the download once more.</summary>
    public double Share =>
        State switch
        {
            DownloadProgressState.LocalCheck => Progress * 0.6,
            DownloadProgressState.PreDownload => Progress * 0.4 + 0.6,
            _ => Progress,
        };
}
