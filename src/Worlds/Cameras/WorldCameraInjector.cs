namespace Tesmira.Worlds;

/// <summary>Gives the world's camera to the canvas and to the look-at constraint on the same object.</summary>
public sealed class WorldCameraInjector : Component
{
    [Inject]
    private readonly WorldCameraManager _cameraManager;

    protected override void OnUpdate()
    {
        if (_cameraManager.Camera == null)
            return;
        Owner.Get<Canvas>()?.Camera = _cameraManager.Camera;
        Owner.Get<LookAtConstraint>()?.Sources.Add(new(_cameraManager.Camera.Owner, 1));
        Enabled = false;
    }
}
