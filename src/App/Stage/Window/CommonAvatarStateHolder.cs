/*
 * Answers from live and app state which avatars the stage shows: a viewer loses the local avatar
 * and sees the other one, plus their own while guest mode is on. Nothing is stored, so each read
 * reflects the moment, and OnUpdated signals when to read again.
 */
namespace Tesmira.Features;

/// <summary>Who watches a live sees the avatar of who gives it, and their own only as a guest.</summary>
public sealed class CommonAvatarStateHolder(
    SarnetMotionSyncService sarnetMotionSyncService,
    CollabSyncService collabSyncService,
    AvatarEmoteService avatarEmoteService
) : IAvatarStateHolder
{
    public bool IsActive => true;
    public bool ShouldHideLocalAvatar => sarnetMotionSyncService.IsViewer;
    public bool IsSelfAvatarShown => sarnetMotionSyncService.IsViewer && collabSyncService.GuestMode.CurrentValue;
    public bool IsOtherAvatarShown => sarnetMotionSyncService.IsViewer;
    public bool ShouldDisableTracker => App.Lifecycle.Paused.CurrentValue;

    /// <summary>
    /// Emote and guest changes within one frame collapse into the last one's label. Pause changes
    /// are merged after that step, so they pass at once; Skip(1) drops the value that a reactive
    /// property sends on subscription.
    /// </summary>
    public Observable<string> OnUpdated =>
        Observable
            .Merge(
                avatarEmoteService.OnUpdated.Merge(avatarEmoteService.IsActive.AsUnitObservable()).Select(static _ => "GestureEmoteService"),
                collabSyncService.GuestMode.Select(static _ => "CollabStatus")
            )
            .LastOfFrame()
            .Merge(App.Lifecycle.Paused.Skip(1).Select(static _ => "IsApplicationPaused"));
}
