namespace Tesmira.Features;

/// <summary>
/// Where motion goes and where it comes from now. Ask anew each time: the answer changes when a live, a collab, a talk or a world begins or
/// ends, and is null while there is no way.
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

    /// <summary>What has come on the connection that carries this user.</summary>
    public MotionDataConsumer? GetCurrentMotionDataConsumer(string pumloId) => Provider?.GetReceiver(pumloId)?.MotionDataConsumer;

    public AvatarMotionTrackConsumer? GetCurrentAvatarMotionTrackConsumer(string pumloId) =>
        GetCurrentMotionDataConsumer(pumloId)?.GetOrCreateAvatarMotionTrackConsumer(pumloId);

    public GiftTrackConsumer? GetCurrentGiftTrackConsumer(string pumloId) => GetCurrentMotionDataConsumer(pumloId)?.GiftTrackConsumer;

    public CameraTrackConsumer? GetCurrentCameraTrackConsumer(string pumloId) => GetCurrentMotionDataConsumer(pumloId)?.CameraTrackConsumer;

    public AdditionalTrackConsumer? GetCurrentAdditionalTrackConsumer(string pumloId) =>
        GetCurrentMotionDataConsumer(pumloId)?.AdditionalTrackConsumer;
}
