namespace Tesmira.Features;

/// <summary>Viewers see the owner's avatar, and their own only as guests. A live from other software shows none, unless the user wants it.</summary>
public sealed class CommonAvatarStateHolder(
    SarnetMotionSyncService sarnetMotionSyncService,
    CollabSyncService collabSyncService,
    AvatarEmoteService avatarEmoteService,
    LiveService liveService,
    Preference preference
) : IAvatarStateHolder
{
    public bool IsActive => true;
    public bool ShouldHideLocalAvatar =>
        sarnetMotionSyncService.IsViewer || (liveService.CustomRtmp.Value && !preference.GetBool(PreferenceKey.CustomRtmpShowAvatar));
    public bool IsSelfAvatarShown => sarnetMotionSyncService.IsViewer && collabSyncService.GuestMode.CurrentValue;
    public bool IsOtherAvatarShown => sarnetMotionSyncService.IsViewer;
    public bool ShouldDisableTracker => App.Lifecycle.Suspended.CurrentValue;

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
