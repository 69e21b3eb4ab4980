/*
 * Derives screen names on each read from the launch option and the state of the room and profile
 * services, storing nothing. OfRoom and OfLive share Of, which lets decorating override the usual
 * name.
 */
namespace Tesmira.Features;

/// <summary>What the host calls the screens on which a room or a profile shows.</summary>
public sealed class RoomScreenNames(AppDataHolder appDataHolder, RoomService roomService, ProfileAvatarService profileAvatarService)
{
    /// <summary>Emits when one of the names may have changed.</summary>
    public Observable<Unit> Changed =>
        Observable
            .Merge(roomService.IsRunningInLive.Skip(1), roomService.IsBuildMode.Skip(1), roomService.IsInventoryUiShown.Skip(1))
            .AsUnitObservable();

    public string OfRoom => Of("Room");

    /// <summary>
    /// The viewer option wins over the room's state. Without a room in the live, the build flags
    /// aren't consulted.
    /// </summary>
    public string OfLive =>
        ClientRenderingViewerLaunchOption.MatchType(Option) ? "Viewing"
        : roomService.IsRunningInLive.CurrentValue ? Of("StreamingRoom")
        : "Streaming";

    public string OfProfile =>
        profileAvatarService.IsFullScreen ? "ProfileAvatarDetails"
        : ProfileAvatarLaunchOption.GetScreenName(Option) == "MyProfile" ? "MyProfile"
        : "Profile";

    private LaunchOption Option => appDataHolder.LaunchOption;

    /// <summary>
    /// Build mode comes first, so a profile being decorated reads "RoomDecoration", or
    /// "RoomFurnitureInventory" with the inventory open.
    /// </summary>
    private string Of(string defaultName) =>
        roomService.IsBuildMode.Value ? (roomService.IsInventoryUiShown.Value ? "RoomFurnitureInventory" : "RoomDecoration")
        : ProfileAvatarLaunchOption.MatchType(Option) ? OfProfile
        : defaultName;
}
