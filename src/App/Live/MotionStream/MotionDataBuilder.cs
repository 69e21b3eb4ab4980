using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>Gathers what the next packet is to tell.</summary>
public sealed class MotionDataBuilder
{
    private readonly MotionData _data = new();
    private readonly Dictionary<string, AvatarMotionTrackBuilder> _avatars = [];
    private readonly CameraTrack.Types.Camera _camera = new() { Position = new ProtobufVector3(), RotationEuler = new ProtobufVector3() };

    public bool IsDirty
    {
        get
        {
            foreach (var avatar in _avatars.Values)
                if (avatar.IsDirty)
                    return true;
            return false;
        }
    }

    /// <summary>Takes what the user's avatar does.</summary>
    public AvatarMotionTrackBuilder GetOrCreateAvatarMotionTrackBuilder(string pumloId)
    {
        if (_avatars.TryGetValue(pumloId, out var avatar))
            return avatar;
        _avatars[pumloId] = avatar = new AvatarMotionTrackBuilder();
        _data.AvatarMotionTrackMap[pumloId] = avatar.Track;
        return avatar;
    }

    /// <summary>Takes how the stage is seen. Every packet tells it, also to those who come later.</summary>
    public void EnqueueCameraMotion(Vector3 position, Vector3 rotationEuler)
    {
        _camera.Position.Write(position);
        _camera.RotationEuler.Write(rotationEuler);
        _data.CameraTrack ??= new CameraTrack { CameraList = { _camera } };
    }

    /// <summary>Everything since the last call, as bytes.</summary>
    public ByteString Build()
    {
        var bytes = _data.ToByteString();
        foreach (var avatar in _avatars.Values)
            avatar.BeginNext();
        return bytes;
    }

    public void Clear()
    {
        _data.AvatarMotionTrackMap.Clear();
        _data.CameraTrack = null;
        _avatars.Clear();
    }
}
