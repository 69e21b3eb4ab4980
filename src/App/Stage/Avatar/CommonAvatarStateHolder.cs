/*
 * Derives from the viewer role, guest mode and suspension which avatars are shown and whether the
 * tracker stops. The flags are computed at each read, so OnUpdated tells when to read them again.
 */
namespace Tesmira.Features;

/// <summary>Viewers see the owner's avatar, and their own only as guests.</summary>
public sealed class CommonAvatarStateHolder(
    SarnetMotionSyncService sarnetMotionSyncService,
    CollabSyncService collabSyncService,
    AvatarEmoteService avatarEmoteService,
    LiveService liveService,
    PcLive pcLive
) : IAvatarStateHolder
{
    public bool IsActive => true;
    public bool ShouldHideLocalAvatar => sarnetMotionSyncService.IsViewer || pcLive.HidesAvatar;
    public bool IsSelfAvatarShown => sarnetMotionSyncService.IsViewer && collabSyncService.GuestMode.CurrentValue;
    public bool IsOtherAvatarShown => sarnetMotionSyncService.IsViewer;
    public bool ShouldDisableTracker => App.Lifecycle.Suspended.CurrentValue;

    /// <summary>
    /// Several changes in one frame give one event with the last reason. Suspension joins after
    /// LastOfFrame, so it passes without that wait, and Skip(1) drops the value that a new
    /// subscriber would get at once.
    /// </summary>
    public Observable<string> OnUpdated =>
        Observable
            .Merge(
                avatarEmoteService.OnUpdated.Merge(avatarEmoteService.IsActive.AsUnitObservable()).Select(static _ => "GestureEmoteService"),
                liveService.CustomRtmp.Select(static _ => "CustomRtmp"),
                liveService.IsClientRendering.Select(static _ => "IsClientRendering"),
                collabSyncService.GuestMode.Select(static _ => "CollabStatus")
            )
            .LastOfFrame()
            .Merge(App.Lifecycle.Suspended.Skip(1).Select(static _ => "IsApplicationPaused"));
}
