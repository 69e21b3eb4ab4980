using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>Spreads what has come over those who asked for it; the rest is dropped.</summary>
public sealed class MotionDataConsumer
{
    private readonly Dictionary<string, AvatarMotionTrackConsumer> _avatars = [];

    /// <summary>How who is on air sees the stage, as far as it is known.</summary>
    public CameraTrack.Types.Camera? Camera { get; private set; }

    public void Enqueue(MotionData motionData)
    {
        if (motionData.CameraTrack?.CameraList is [.., var camera] && camera.Position.IsGiven() && camera.RotationEuler.IsGiven())
            Camera = camera;
        foreach (var (pumloId, track) in motionData.AvatarMotionTrackMap)
            if (_avatars.TryGetValue(pumloId, out var avatar))
                avatar.Enqueue(track);
    }

    /// <summary>Gives what the user's avatar does.</summary>
    public AvatarMotionTrackConsumer GetOrCreateAvatarMotionTrackConsumer(string pumloId)
    {
        if (!_avatars.TryGetValue(pumloId, out var avatar))
            _avatars[pumloId] = avatar = new AvatarMotionTrackConsumer();
        return avatar;
    }

    public void Clear()
    {
        _avatars.Clear();
        Camera = null;
    }
}
