namespace Tesmira.Features;

/// <summary>
/// Where motion goes and where it comes from now. Ask anew each time: the answer changes when a live begins or ends, and is null
/// while there is no way.
/// </summary>
public sealed class ElasticMotionSyncService(SarnetMotionSyncService sarnetMotionSyncService)
{
    /// <summary>Takes what the user's avatar does, while this program is on air.</summary>
    public AvatarMotionTrackBuilder? GetCurrentAvatarMotionTrackBuilder(string pumloId) =>
        IsActive && !sarnetMotionSyncService.IsViewer ? sarnetMotionSyncService.MotionDataBuilder.GetOrCreateAvatarMotionTrackBuilder(pumloId) : null;

    /// <summary>Gives what another user's avatar does, while this program watches a live.</summary>
    public AvatarMotionTrackConsumer? GetCurrentAvatarMotionTrackConsumer(string pumloId) =>
        IsActive && sarnetMotionSyncService.IsViewer
            ? sarnetMotionSyncService.MotionDataConsumer.GetOrCreateAvatarMotionTrackConsumer(pumloId)
            : null;

    private bool IsActive => sarnetMotionSyncService.SarnetActive.CurrentValue;
}
