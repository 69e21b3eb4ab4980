namespace Tesmira.Worlds;

/// <summary>The settings file of a world's media screens. An id below 1 means none.</summary>
public sealed record WorldScreenAndMediaSetting(WorldScreenSetting?[]? ScreenSettings = null, WorldMediaSetting?[]? MediaSettings = null)
{
    public WorldScreenSetting? FirstPlay => ScreenSettings?.FirstOrDefault(static screen => screen is { IsFirstPlay: true });

    public WorldScreenSetting? Screen(int screenId) => screenId < 1 ? null : ScreenSettings?.FirstOrDefault(screen => screen?.ScreenId == screenId);

    public WorldMediaSetting? Media(int mediaId) => mediaId < 1 ? null : MediaSettings?.FirstOrDefault(media => media?.MediaId == mediaId);

    public WorldMediaSetting? MediaOf(int screenId) => Screen(screenId) is { } screen ? Media(screen.MediaId) : null;
}

/// <param name="IsMainScreens">A member goes back to it on leaving another screen's zone.</param>
/// <param name="SyncOwnerIntervalFrame">Frames between two reports of the sender's position; no reports unless above 0.</param>
/// <param name="SyncSeekThresholdSec">A receiver seeks when its position is further off than this.</param>
public sealed record WorldScreenSetting(
    int ScreenId = 0,
    int MediaId = 0,
    bool IsMainScreens = false,
    bool IsFirstPlay = false,
    int SyncOwnerIntervalFrame = 0,
    float SyncSeekThresholdSec = 0,
    bool UseCoverOnPause = false
);

public sealed record WorldMediaSetting(int MediaId = 0, string? Url = null, bool Loop = false, bool IsLive = false)
{
    /// <summary>Whether it has an address, and differs from the other in more than its id.</summary>
    public bool Replaces(WorldMediaSetting other) => !string.IsNullOrWhiteSpace(Url) && this with { MediaId = other.MediaId } != other;
}
