namespace Tesmira.Worlds;

/// <summary>Beside the camera. While the user walks, it takes away the walls and the roof that the camera is behind. The front wall always stays.</summary>
public sealed class RoomWallDisableChecker : Component
{
    /// <summary>A camera this near a wall is among what hangs on it.</summary>
    private const float Margin = 0.15f;

    [Authored]
    private readonly RoomObjectHolder _objectHolder;

    public SceneObject? TargetPlayer { get; set; }

    /// <summary>After the cameras.</summary>
    protected override int LateOrder => 45;

    protected override void OnLate()
    {
        if (TargetPlayer == null)
            return;
        var eye = Owner.Position;
        _objectHolder.SetWallAway(RoomCameraMode.BackWall, eye.Z > RoomSettings.HalfDepth - Margin);
        _objectHolder.SetWallAway(RoomCameraMode.Ceiling, eye.Y > RoomSettings.Height - Margin);
        _objectHolder.SetWallAway(RoomCameraMode.LeftWall, eye.X > RoomSettings.HalfWidth - Margin && !LooksThroughWindow(RoomCameraMode.LeftWall));
        _objectHolder.SetWallAway(RoomCameraMode.RightWall, eye.X < Margin - RoomSettings.HalfWidth && !LooksThroughWindow(RoomCameraMode.RightWall));
    }

    private bool LooksThroughWindow(RoomCameraMode wall) =>
        _objectHolder.WindowOf(wall) is var (center, size)
        && RoomUtility.Intersect(new(Owner.Position, Vector3.Normalize(TargetPlayer!.Position - Owner.Position)), center, wall) is { } hit
        && MathF.Abs(hit.Z - center.Z) < size.X / 2
        && MathF.Abs(hit.Y - center.Y) < size.Y / 2;
}
