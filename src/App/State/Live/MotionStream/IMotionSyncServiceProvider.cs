namespace Tesmira.Features;

/// <summary>Tells which connection carries whose motion. Null means that none does.</summary>
public interface IMotionSyncServiceProvider
{
    bool IsAvailableCameraSync { get; }

    IMotionSyncReceiver? GetReceiver(string pumloId);

    IMotionSyncSender? GetSender();
}

public interface IMotionSyncSender
{
    MotionDataBuilder? MotionDataBuilder { get; }

    AvatarMotionTrackBuilder? GetAvatarMotionTrackBuilder(string pumloId);
}

public interface IMotionSyncReceiver
{
    MotionDataConsumer MotionDataConsumer { get; }
}
