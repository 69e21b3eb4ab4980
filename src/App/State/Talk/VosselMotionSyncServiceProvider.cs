namespace Tesmira.Features;

/// <summary>In a talk, everybody's motion and camera are sent over the collab socket.</summary>
public sealed class VosselMotionSyncServiceProvider(CollabSyncService collab, VosselService vosselService) : IMotionSyncServiceProvider
{
    public ReadOnlyReactiveProperty<bool> IsActive { get; } =
        collab.CollabActive.Select(isActive => isActive && vosselService.IsActive).ToReadOnlyReactiveProperty();

    public bool IsAvailableCameraSync => true;

    public IMotionSyncReceiver GetReceiver(string pumloId) => collab;

    public IMotionSyncSender GetSender() => collab;
}
