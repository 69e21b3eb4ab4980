using Nobrin.Tesmira.Sarnet;
using Camera = Nobrin.Tesmira.Sarnet.CameraTrack.Types.Camera;

namespace Tesmira.Features;

/// <summary>The pose of a camera.</summary>
public readonly record struct CameraData(Vector3 Position, Quaternion Rotation);

/// <summary>The newest camera pose for the next packet.</summary>
/// <param name="useCameraMap">Whether each user has a camera; otherwise there is one for the stage.</param>
public sealed class CameraTrackBuilder(bool useCameraMap)
{
    private CameraTrack _track = new();

    public bool IsDirty { get; private set; }

    public void EnqueueCameraMotion(string pumloId, Vector3 position, Vector3 rotationEuler)
    {
        IsDirty = true;
        var camera = new Camera
        {
            Position = SarnetUtil.ConvertToProtoVector3(position),
            RotationEuler = SarnetUtil.ConvertToProtoVector3(rotationEuler),
        };
        if (!useCameraMap)
        {
            _track.CameraList.Clear();
            _track.CameraList.Add(camera);
        }
        else if (!string.IsNullOrEmpty(pumloId))
            _track.CameraMap[pumloId] = camera;
    }

    public CameraTrack Build()
    {
        var track = _track;
        Clear();
        return track;
    }

    public void Clear()
    {
        _track = new();
        IsDirty = false;
    }
}

/// <summary>The newest camera pose that was received. It can be read once.</summary>
/// <inheritdoc cref="CameraTrackBuilder" path="/param"/>
public sealed class CameraTrackConsumer(bool useCameraMap)
{
    private const string StageCameraKey = "";
    private readonly Dictionary<string, Camera> _cameras = [];

    public void Enqueue(CameraTrack cameraTrack)
    {
        if (useCameraMap)
            foreach (var (pumloId, camera) in cameraTrack.CameraMap)
                _cameras[pumloId] = camera;
        else if (cameraTrack.CameraList is [.., var newest])
            _cameras[StageCameraKey] = newest;
    }

    public CameraData? GetCameraData(string pumloId) =>
        _cameras.Remove(useCameraMap ? pumloId : StageCameraKey, out var camera)
            ? new CameraData(SarnetUtil.ConvertToVector3(camera.Position), SarnetUtil.ConvertToQuaternion(camera.RotationEuler))
            : null;

    public void Clear() => _cameras.Clear();
}
