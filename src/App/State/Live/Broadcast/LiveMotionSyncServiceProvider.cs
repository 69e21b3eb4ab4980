namespace Tesmira.Features;

/// <summary>The owner's motion is sent in the live's motion stream, the guests' over the collab socket. Viewers get both in the stream.</summary>
public sealed class LiveMotionSyncServiceProvider(SarnetMotionSyncService stream, CollabSyncService collab, LiveService liveService)
    : IMotionSyncServiceProvider
{
    public ReadOnlyReactiveProperty<bool> IsActive => stream.SarnetActive;
    public bool IsHost => IsActive.CurrentValue && !stream.IsViewer;
    public bool IsCollabGuest => IsActive.CurrentValue && collab.CollabActive.CurrentValue && collab.GuestMode.CurrentValue;
    public bool IsAvailableCameraSync => true;

    public IMotionSyncSender? GetSender() =>
        IsHost ? stream
        : IsCollabGuest ? collab
        : null;

    public IMotionSyncReceiver? GetReceiver(string pumloId)
    {
        if (IsHost)
            return collab.CollabActive.CurrentValue ? collab : null;
        return IsCollabGuest && pumloId != liveService.MediaOwnerPumloId.Value ? collab : stream;
    }
}
