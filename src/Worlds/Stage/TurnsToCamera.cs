namespace Tesmira.Worlds;

/// <summary>Turns a sign about its upright axis, so that nobody reads it from behind.</summary>
public sealed class TurnsToCamera : Component
{
    [Inject]
    private readonly WorldCameraManager _cameraManager;

    protected override void OnLate()
    {
        if (_cameraManager.Camera == null)
            return;
        var away = Owner.Position - _cameraManager.Camera.Owner.Position;
        Owner.Rotation = Rotations.Look(away with { Y = 0 }, Vector3.UnitY);
    }
}
