/*
 * Translates a window type into the host's name for it. Most names are fixed, while those of the
 * live, the closet, the room and the profile depend on the launch option or on the services'
 * state. Nothing is cached, so the same window can have another name at the next call.
 */
namespace Tesmira.Features;

/// <summary>What the host calls each window, as things stand now.</summary>
public sealed class WindowNames(AppDataHolder appDataHolder)
{
    // Not in the constructor: the live's services ask for the screen's name in turn.
    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly ClosetService _closetService;

    /// <summary>
    /// A type without a case gives "Unknown" rather than an exception; those that share the last
    /// named case use their enum name, so renaming such a member changes what the host receives.
    /// </summary>
    public string Of(WindowType type) =>
        type switch
        {
            WindowType.Download => "AssetDownload",
            WindowType.Home => "AvatarHome",
            WindowType.Live => ClientRenderingViewerLaunchOption.MatchType(Option) ? "Viewing" : "Streaming",
            WindowType.LivePrepare => "StreamingPrepare",
            WindowType.Closet => ClosetName,
            WindowType.Photography => "MyProfileIconShoot",
            WindowType.AvatarCamera => "AvatarCameraBackground",
            WindowType.Vossel => "VideoChat",
            WindowType.AvatarStamp => "AvatarStickerCreate",
            WindowType.MiniAvatar => "MiniAvatarCreate",
            WindowType.ProfileAvatar => ProfileName,
            WindowType.FurnitureGacha => "RoomShowroom",
            WindowType.Room => ProfileAvatarLaunchOption.MatchType(Option) ? ProfileName : "Room",
            WindowType.Avatar or WindowType.Exporter or WindowType.FormSubmissionList or WindowType.FormSubmission or WindowType.SignUp =>
                type.ToString(),
            _ => "Unknown",
        };

    private LaunchOption Option => appDataHolder.LaunchOption;

    /// <summary>
    /// The first match wins, so order matters: a gacha closet opened during a live is
    /// "GachaCloset", and "LiveCloset" is left for a closet in none of the modes above.
    /// </summary>
    private string ClosetName =>
        _closetService.IsModeGacha ? "GachaCloset"
        : _closetService.IsModeAvatarShop ? "AvatarShopCloset"
        : TutorialLaunchOption.MatchType(Option) || SignUpLaunchOption.MatchType(Option) ? "SignUpCloset"
        : _liveService.IsOnAir ? "LiveCloset"
        : "Closet";

    /// <summary>
    /// Any screen name but "MyProfile" falls back to "Profile".
    /// </summary>
    private string ProfileName => ProfileAvatarLaunchOption.GetScreenName(Option) == "MyProfile" ? "MyProfile" : "Profile";
}
