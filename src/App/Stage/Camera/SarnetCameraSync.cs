/*
 * Late in the frame, writes the main camera's local pose into the motion data being built or, only
 * if there is no builder, moves that camera towards the pose in the data being consumed.
 */
using Camera = Nobrin.Tesmira.Sarnet.CameraTrack.Types.Camera;

namespace Tesmira.Features;

/// <summary>Lets those who watch a live see the stage as who is on air has framed it.</summary>
public sealed class SarnetCameraSync : Component
{
    [Inject]
    private readonly ElasticMotionSyncService _syncService;

    private Camera? _latest;
    private SampleGlide _glide;

    protected override int LateOrder => 40;

    protected override void OnLate()
    {
        if (App.Scene.MainCamera?.Owner is not { } camera)
            return;
        if (_syncService.GetCurrentMotionDataBuilder() is { } viewers)
            viewers.EnqueueCameraMotion(camera.LocalPosition, camera.LocalAngles);
        else if (_syncService.GetCurrentMotionDataConsumer()?.Camera is { } seen)
            Follow(camera, seen);
    }

    private void Follow(SceneObject camera, Camera seen)
    {
        // The same sample may be seen on several frames; only a different one counts as an
        // arrival.
        if (seen != _latest)
            _glide.Arrive();
        _latest = seen;
        var part = _glide.NextPart();
        // Starts from the camera's current place, so a part of 0.5 halves the remaining way and 1
        // ends it.
        camera.LocalPosition = Vector3.Lerp(camera.LocalPosition, seen.Position.ToVector(), part);
        camera.LocalRotation = Quaternion.Lerp(camera.LocalRotation, Rotations.FromAngles(seen.RotationEuler.ToVector()), part);
    }
}
