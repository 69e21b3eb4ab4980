namespace Tesmira.Features;

/// <summary>How the work of the Download window ended.</summary>
public enum DownloadFinishType
{
    None,

    /// <summary>All that the start needs is there.</summary>
    Normal,

    /// <summary>Everything there is was fetched, as the host asked.</summary>
    DownloadAll,

    /// <summary>What was fetched before is gone, as the host asked.</summary>
    ClearCache,

    /// <summary>The user declined.</summary>
    Cancel,

    /// <summary>A fatal error has led to another window, or out of the view.</summary>
    Error = 99,
}
