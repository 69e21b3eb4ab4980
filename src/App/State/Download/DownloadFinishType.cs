namespace Tesmira.Features;

/// <summary>How the work of the Download window ended.</summary>
public enum DownloadFinishType
{
    None,

    /// <summary>Everything that the program needs to start has been downloaded.</summary>
    Normal,

    /// <summary>All assets were downloaded, as the host requested.</summary>
    DownloadAll,

    /// <summary>The downloaded assets were deleted, as the host requested.</summary>
    ClearCache,

    /// <summary>The user declined.</summary>
    Cancel,

    /// <summary>A fatal error has led to another window, or out of the view.</summary>
    Error = 99,
}
