namespace Tesmira.Features;

/// <summary>Who watches a live sees the avatar of who gives it, and not their own.</summary>
public sealed class CommonAvatarStateHolder(SarnetMotionSyncService sarnetMotionSyncService) : IAvatarStateHolder
{
    public bool IsActive => true;
    public bool ShouldHideLocalAvatar => sarnetMotionSyncService.IsViewer;
    public bool IsOtherAvatarShown => sarnetMotionSyncService.IsViewer;

    /// <summary>The stage begins anew anyway when the view is opened for something else.</summary>
    public Observable<Unit> OnUpdated => Observable.Empty<Unit>();
}
