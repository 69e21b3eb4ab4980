namespace Tesmira.Worlds;

// What the user saw where they tap: the view may move on while the finger is down, as it does after sitting down.
public sealed partial class WorldCameraManager
{
    private WorldPose _touchedPose;

    /// <summary>The line of sight through a point of the screen, from where the camera was when the last finger came down.</summary>
    public Ray RayOfTap(Vector2 point)
    {
        var ray = Camera.RayThrough(point);
        var now = Camera.Owner;
        var turn = _touchedPose.Rotation * Quaternion.Inverse(now.Rotation);
        return new(_touchedPose.Position + Vector3.Transform(ray.Origin - now.Position, turn), Vector3.Transform(ray.Direction, turn));
    }

    /// <summary>Call it in each frame before the camera moves.</summary>
    private void NoticeTouch()
    {
        var touches = App.Input.Touches;
        for (var i = 0; i < touches.Count; i++)
            if (touches[i].Phase == TouchPhase.Began)
                _touchedPose = WorldPose.Of(Camera.Owner);
    }
}
