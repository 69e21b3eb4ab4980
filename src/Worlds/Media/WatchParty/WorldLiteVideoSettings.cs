namespace Tesmira.Worlds;

/// <summary>The watch party's settings file. A negative cool time or drift keeps the current value.</summary>
/// <param name="PlayFirstScreenId">Ignored unless that screen is a main screen.</param>
/// <param name="SyncCoolTimeSeconds">The minimum time between two corrections of a member's position.</param>
public sealed record WorldLiteVideoSettings(
    int PlayFirstScreenId = 0,
    float SyncCoolTimeSeconds = -1,
    float AcceptablePlayTimeDriftSec = -1,
    float UpdateIntervalSeconds = 0,
    WorldLiteScreenSettings[] Screens = null!,
    WorldLiteMediaSettings[] Medias = null!
) : IWorldSettingsFile
{
    float IWorldSettingsFile.PollingSeconds => IsComplete ? UpdateIntervalSeconds : 0;

    internal bool IsComplete => Screens is not null && Medias is not null && !Screens.Contains(null) && !Medias.Contains(null);

    public bool IsMain(int screenId) => ScreenOf(screenId) is { IsMain: true };

    public WorldLiteMediaSettings? MediaOf(int screenId) =>
        ScreenOf(screenId) is { } screen ? Array.Find(Medias, media => media.MediaId == screen.MediaId) : null;

    private WorldLiteScreenSettings? ScreenOf(int screenId) => screenId == 0 ? null : Array.Find(Screens, screen => screen.ScreenId == screenId);
}

/// <param name="IsMain">A member goes back to it on leaving another screen.</param>
public sealed record WorldLiteScreenSettings(int ScreenId = 0, int MediaId = 0, bool IsMain = false);

public sealed record WorldLiteMediaSettings(int MediaId = 0, string? Url = null, bool IsLoop = false, string? Type = null)
{
    /// <summary>Each device plays from its own position. Unknown types are treated like this one.</summary>
    public const string TypeVideo = "Video";

    /// <summary>Opens at its live edge, and never seeks after that.</summary>
    public const string TypeLive = "Live";

    /// <summary>Follows the owner's position.</summary>
    public const string TypeWatchParty = "WatchParty";

    public override string ToString() => $"mediaId={MediaId},url={Url},isLoop={IsLoop},type={Type}";
}
