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
}

/// <param name="Progress">How much of this part is done, from 0 to 1.</param>
/// <param name="TotalSize">In bytes; 0 until the download begins.</param>
public readonly record struct DownloadProgress(DownloadProgressState State, double Progress, long TotalSize = 0);
