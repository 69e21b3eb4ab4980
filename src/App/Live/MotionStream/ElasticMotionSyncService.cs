namespace Tesmira.Features;

/// <summary>
/// Where motion goes and where it comes from now. Ask anew each time: the answer changes when a live begins or ends, and is null
/// while there is no way.
/// </summary>
public sealed class ElasticMotionSyncService(SarnetMotionSyncService sarnetMotionSyncService)
{
    /// <summary>Takes what is to be seen, while this program is on air.</summary>
    public MotionDataBuilder? GetCurrentMotionDataBuilder() =>
        IsActive && !sarnetMotionSyncService.IsViewer ? sarnetMotionSyncService.MotionDataBuilder : null;

    /// <summary>Gives what is to be seen, while this program watches a live.</summary>
    public MotionDataConsumer? GetCurrentMotionDataConsumer() =>
        IsActive && sarnetMotionSyncService.IsViewer ? sarnetMotionSyncService.MotionDataConsumer : null;

    /// <summary>Takes what the user's avatar does.</summary>
    public AvatarMotionTrackBuilder? GetCurrentAvatarMotionTrackBuilder(string pumloId) =>
        GetCurrentMotionDataBuilder()?.GetOrCreateAvatarMotionTrackBuilder(pumloId);

    /// <summary>Gives what another user's avatar does.</summary>
    public AvatarMotionTrackConsumer? GetCurrentAvatarMotionTrackConsumer(string pumloId) =>
        GetCurrentMotionDataConsumer()?.GetOrCreateAvatarMotionTrackConsumer(pumloId);

    private bool IsActive => sarnetMotionSyncService.SarnetActive.CurrentValue;
}
