namespace Tesmira.Features;

/// <summary>Who watches a live sees the avatar of who gives it, and their own only as a guest.</summary>
public sealed class CommonAvatarStateHolder(SarnetMotionSyncService sarnetMotionSyncService, CollabSyncService collabSyncService) : IAvatarStateHolder
{
    public bool IsActive => true;
    public bool ShouldHideLocalAvatar => sarnetMotionSyncService.IsViewer;
    public bool IsSelfAvatarShown => sarnetMotionSyncService.IsViewer && collabSyncService.GuestMode.CurrentValue;
    public bool IsOtherAvatarShown => sarnetMotionSyncService.IsViewer;

    /// <summary>Who watches does not change while the view is open.</summary>
    public Observable<Unit> OnUpdated { get; } = collabSyncService.GuestMode.AsUnitObservable();
}
