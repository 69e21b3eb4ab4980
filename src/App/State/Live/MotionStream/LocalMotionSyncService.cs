namespace Tesmira.Features;

/// <summary>Gathers the user's motion for a world, which sends it with its own messages.</summary>
public sealed class LocalMotionSyncService(AppDataHolder appDataHolder, SarnetMotionSyncService stream) : IMotionSyncSender
{
    public AvatarMotionTrackBuilder AvatarMotionTrackBuilder { get; } = new();
    public int AudioPlayerBufferMilliseconds => stream.AudioPlayerBufferMilliseconds;

    MotionDataBuilder? IMotionSyncSender.MotionDataBuilder => null;

    public AvatarMotionTrackBuilder? GetAvatarMotionTrackBuilder(string pumloId) =>
        pumloId == appDataHolder.PumloId ? AvatarMotionTrackBuilder : null;
}

public sealed class LocalMotionSyncServiceProvider(LocalMotionSyncService motionSyncService) : IMotionSyncServiceProvider
{
    /// <summary>Whether a world has brought its own avatars, and sends the motion itself.</summary>
    public ReactiveProperty<bool> IsActive { get; } = new();

    public bool IsAvailableCameraSync => false;

    public IMotionSyncReceiver? GetReceiver(string pumloId) => null;

    public IMotionSyncSender? GetSender() => motionSyncService;
}
