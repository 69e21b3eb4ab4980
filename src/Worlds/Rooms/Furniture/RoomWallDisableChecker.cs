namespace Tesmira.Worlds;

/// <summary>On the camera's object. While the user walks, hides the walls and roof that the camera is behind.</summary>
public sealed class RoomWallDisableChecker : Component
{
    /// <summary>A camera this near to a wall counts as behind it, because it is among the things that hang there.</summary>
    private const float Margin = 0.15f;

    /// <summary>A camera that moves further within a frame shows another view, as after a photo. A wall that came in slowly would be missing there.</summary>
    private const float MaxStep = 1;

    /// <summary>Of a window, from its middle.</summary>
    private static readonly Vector2[] Corners = [new(-0.5f, -0.5f), new(0.5f, -0.5f), new(-0.5f, 0.5f), new(0.5f, 0.5f)];

    [Authored]
    private readonly RoomObjectHolder _objectHolder;

    /// <summary>The wall through whose window the camera looks in.</summary>
    private RoomCameraMode? _windowWall;

    private Vector3 _eye;
    private bool _isNewView;

    public SceneObject? TargetPlayer { get; set; }

    /// <summary>Runs after the cameras.</summary>
    protected override int LateOrder => 45;

    protected override void OnLate()
    {
        if (TargetPlayer == null)
            return;
        var eye = Owner.Position;
        _isNewView = Vector3.Distance(eye, _eye) > MaxStep;
        _eye = eye;
        Check(RoomCameraMode.BackWall, eye.Z > RoomSettings.HalfDepth - Margin);
        Check(RoomCameraMode.FrontWall, eye.Z < Margin - RoomSettings.HalfDepth);
        Check(RoomCameraMode.Ceiling, eye.Y > RoomSettings.Height - Margin);
        Check(RoomCameraMode.LeftWall, eye.X > RoomSettings.HalfWidth - Margin);
        Check(RoomCameraMode.RightWall, eye.X < Margin - RoomSettings.HalfWidth);
    }

    /// <summary>Fades a wall if the camera has looked in through its window. Hides any other at once, since it would fill the view.</summary>
    private void Check(RoomCameraMode wall, bool isBehind)
    {
        var hasLookedIn = _windowWall == wall;
        var looksIn = isBehind && LooksThroughWindow(wall);
        _objectHolder.SetWallHidden(wall, isBehind && !looksIn, isForce: _isNewView || (isBehind && !hasLookedIn));
        if (looksIn)
            _windowWall = wall;
        else if (hasLookedIn)
            _windowWall = null;
    }

    private bool LooksThroughWindow(RoomCameraMode wall) =>
        _objectHolder.WindowOf(wall) is var (center, size)
        && RoomUtility.Intersect(new(Owner.Position, Vector3.Normalize(TargetPlayer!.Position - Owner.Position)), center, wall) is { } hit
        && MathF.Abs(Vector3.Dot(hit - center, AlongOf(wall))) < size.X / 2
        && MathF.Abs(hit.Y - center.Y) < size.Y / 2
        && SeesWholeWindow(center, size.X * AlongOf(wall), size.Y * Vector3.UnitY);

    private static Vector3 AlongOf(RoomCameraMode wall) => Vector3.Cross(RoomUtility.AxisOf(wall), Vector3.UnitY);

    /// <summary>A camera that doesn't stands in the window's frame, which would fill the picture.</summary>
    private bool SeesWholeWindow(Vector3 center, Vector3 width, Vector3 height)
    {
        var camera = Owner.Require<Camera>();
        foreach (var corner in Corners)
            if (!camera.IsInPicture(camera.ToScreen(center + corner.X * width + corner.Y * height)))
                return false;
        return true;
    }
}
