/*
 * Maps each window type to the name that the host gets for it. Nothing is cached: every call of Of
 * reads the launch option and the services' states anew, so the same type can give another name a
 * moment later. Changed tells when to ask again; it listens to the room's and the furniture
 * gacha's states. Room and live windows share RoomName, which in turn falls back on the profile's
 * name.
 */
namespace Tesmira.Features;

/// <summary>What the host calls each window, as things stand now.</summary>
public sealed class WindowNames(AppDataHolder appDataHolder)
{
    // Not in the constructor: the live's services ask for the screen's name in turn.
    [Inject]
    private readonly ProfileAvatarService _profileAvatarService;

    [Inject]
    private readonly FurnitureGachaService _furnitureGachaService;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly ClosetService _closetService;

    /// <summary>A window's name may have changed while it stays open.</summary>
    public Observable<bool> Changed =>
        Observable
            .Merge(
                _roomService.IsRunningInLive.Skip(1),
                _roomService.IsBuildMode.Skip(1),
                _roomService.IsInventoryUiShown.Skip(1),
                _furnitureGachaService.ItemListVisible.Skip(1)
            )
            .Settled();

    /// <summary>
    /// For a live, the viewer's launch option wins over the room: a viewer gets "Viewing" even
    /// while the room runs in the live. A type without a case here gives "Unknown".
    /// </summary>
    public string Of(WindowType type) =>
        type switch
        {
            WindowType.Download => "AssetDownload",
            WindowType.Home => "AvatarHome",
            WindowType.Live => ClientRenderingViewerLaunchOption.MatchType(Option) ? "Viewing"
            : _roomService.IsRunningInLive.CurrentValue ? RoomName("StreamingRoom")
            : "Streaming",
            WindowType.LivePrepare => "StreamingPrepare",
            WindowType.Closet => ClosetName,
            WindowType.Photography => "MyProfileIconShoot",
            WindowType.AvatarCamera => "AvatarCameraBackground",
            WindowType.Vossel => "VideoChat",
            WindowType.AvatarStamp => "AvatarStickerCreate",
            WindowType.MiniAvatar => "MiniAvatarCreate",
            WindowType.ProfileAvatar => ProfileName,
            WindowType.FurnitureGacha => _furnitureGachaService.ItemListVisible.Value ? "FurnitureGachaItemList" : "RoomShowroom",
            WindowType.Room => RoomName("Room"),
            WindowType.Avatar or WindowType.Exporter or WindowType.FormSubmissionList or WindowType.FormSubmission or WindowType.SignUp =>
                type.ToString(),
            _ => "Unknown",
        };

    private LaunchOption Option => appDataHolder.LaunchOption;

    /// <summary>
    /// The first match wins, so the order matters: a closet in gacha mode during a live is
    /// "GachaCloset", not "LiveCloset".
    /// </summary>
    private string ClosetName =>
        _closetService.IsModeGacha ? "GachaCloset"
        : _closetService.IsModeAvatarShop ? "AvatarShopCloset"
        : TutorialLaunchOption.MatchType(Option) || SignUpLaunchOption.MatchType(Option) ? "SignUpCloset"
        : _liveService.IsOnAir ? "LiveCloset"
        : "Closet";

    /// <summary>
    /// Build mode outranks the launch option, and the inventory counts only within it. With build
    /// mode on and the inventory closed, even a live's room is "RoomDecoration"; the usual name
    /// needs both build mode and the profile option to be absent.
    /// </summary>
    private string RoomName(string usual) =>
        _roomService.IsBuildMode.Value ? (_roomService.IsInventoryUiShown.Value ? "RoomFurnitureInventory" : "RoomDecoration")
        : ProfileAvatarLaunchOption.MatchType(Option) ? ProfileName
        : usual;

    private string ProfileName =>
        _profileAvatarService.IsFullScreen ? "ProfileAvatarDetails"
        : ProfileAvatarLaunchOption.GetScreenName(Option) == "MyProfile" ? "MyProfile"
        : "Profile";
}
