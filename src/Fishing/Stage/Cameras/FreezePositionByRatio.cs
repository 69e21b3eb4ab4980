namespace Tesmira.Fishing;

/// <summary>Pins a thing in the world to a point of the screen, at its distance from the camera.</summary>
public sealed class FreezePositionByRatio : Component
{
    /// <summary>In percent from the lower left.</summary>
    [Authored]
    private readonly Vector2 _screenRatio;

    [Authored]
    private readonly Camera? _targetCamera;

    [Inject]
    private readonly Camera _gameCamera;

    public void MovePositionByRatio()
    {
        var camera = _targetCamera != null ? _targetCamera : _gameCamera;
        if (camera != null)
            Owner.Position = camera.ToWorld(new Vector3(_screenRatio / 100 * camera.PixelSize, camera.ToScreen(Owner.Position).Z));
    }

    protected override void OnCreate() => MovePositionByRatio();
}
