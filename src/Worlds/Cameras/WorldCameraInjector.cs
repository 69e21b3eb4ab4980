namespace Tesmira.Worlds;

/// <summary>Gives the world's camera to the canvas and to the look-at constraint beside it.</summary>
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

/// <summary>Lets shaders read the depth that the camera beside it sees.</summary>
public sealed class EnableDepthtexture : Component
{
    protected override void OnStart() => Owner.Require<Camera>().DepthTexture = true;
}
