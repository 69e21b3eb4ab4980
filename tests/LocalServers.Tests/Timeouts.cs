namespace Tesmira.LocalServers;

/// <summary>How long tests wait. Imported everywhere in this project.</summary>
internal static class Timeouts
{
    /// <summary>A new timeout for each wait, so long that only a wait that would never end reaches it.</summary>
    public static CancellationToken OneMinute => new CancellationTokenSource(TimeSpan.FromMinutes(1)).Token;
}
