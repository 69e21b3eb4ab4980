namespace Tesmira.Features;

/// <summary>
/// Finds the connection on which motion is sent or received at the moment. Don't keep the result: it changes when a
/// live, a collab, a talk or a world begins or ends, and is null without a connection.
/// </summary>
public sealed class ElasticMotionSyncService(
    LiveMotionSyncServiceProvider live,
    VosselMotionSyncServiceProvider talk,
    LocalMotionSyncServiceProvider local
)
{
    private readonly ReadOnlyReactiveProperty<IMotionSyncServiceProvider?> _activeProvider = live
        .IsActive.CombineLatest(
            talk.IsActive,
            local.IsActive,
            IMotionSyncServiceProvider? (isLive, isTalk, isInWorld) =>
                !isLive ? (isTalk ? talk : null)
                : isInWorld ? local
                : live
        )
        .ToReadOnlyReactiveProperty();

    /// <summary>Emits at once, and after every change.</summary>
    public Observable<Unit> OnActiveProviderChanged => _activeProvider.AsUnitObservable();
    public bool IsAvailableCameraSync => Provider?.IsAvailableCameraSync == true;

    private IMotionSyncServiceProvider? Provider => _activeProvider.CurrentValue;

    public MotionDataBuilder? GetCurrentMotionDataBuilder() => Provider?.GetSender()?.MotionDataBuilder;

    public AvatarMotionTrackBuilder? GetCurrentAvatarMotionTrackBuilder(string pumloId) =>
        Provider?.GetSender()?.GetAvatarMotionTrackBuilder(pumloId);

    public GiftTrackBuilder? GetCurrentGiftTrackBuilder() => GetCurrentMotionDataBuilder()?.GiftTrackBuilder;

    public CameraTrackBuilder? GetCurrentCameraTrackBuilder() => GetCurrentMotionDataBuilder()?.CameraTrackBuilder;

    public AdditionalTrackBuilder? GetCurrentAdditionalTrackBuilder() => GetCurrentMotionDataBuilder()?.AdditionalTrackBuilder;

    /// <summary>What was received on the connection that carries this user's motion.</summary>
    public MotionDataConsumer? GetCurrentMotionDataConsumer(string pumloId) => Provider?.GetReceiver(pumloId)?.MotionDataConsumer;

    public AvatarMotionTrackConsumer? GetCurrentAvatarMotionTrackConsumer(string pumloId) =>
        GetCurrentMotionDataConsumer(pumloId)?.GetOrCreateAvatarMotionTrackConsumer(pumloId);

    public GiftTrackConsumer? GetCurrentGiftTrackConsumer(string pumloId) => GetCurrentMotionDataConsumer(pumloId)?.GiftTrackConsumer;

    public CameraTrackConsumer? GetCurrentCameraTrackConsumer(string pumloId) => GetCurrentMotionDataConsumer(pumloId)?.CameraTrackConsumer;

    public AdditionalTrackConsumer? GetCurrentAdditionalTrackConsumer(string pumloId) =>
        GetCurrentMotionDataConsumer(pumloId)?.AdditionalTrackConsumer;
}
