/*
 * Hands the stage's authored view to the camera manager on creation.
 */
namespace Tesmira.Worlds;

/// <summary>The initial position of the third-person camera in this stage.</summary>
public sealed class WorldCameraDefaults : Component
{
    [Authored]
    private readonly float _radius = 4;

    [Authored]
    private readonly Vector3 _lookAtOffset = new(0, 1.3f, 0);

    /// <summary>
    /// Pitch, then yaw, in degrees. A pitch of 14 at radius 4 puts the camera about 0.97 above its
    /// look-at point.
    /// </summary>
    [Authored]
    private readonly Vector2 _angle = new(14, 0);

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    protected override void OnCreate() => _cameraManager.SetOverrideDefaultTpsParameter(_radius, _lookAtOffset, _angle);
}
