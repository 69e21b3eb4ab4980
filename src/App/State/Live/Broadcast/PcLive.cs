namespace Tesmira.Features;

/// <summary>A live whose picture another program sends. Its owner's stage is empty here, unless they want to see their avatar.</summary>
public sealed class PcLive(LiveService liveService, Preference preference)
{
    public bool HidesAvatar => liveService.CustomRtmp.Value && !preference.GetBool(PreferenceKey.CustomRtmpShowAvatar);
}
