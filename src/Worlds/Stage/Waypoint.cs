namespace Tesmira.Worlds;

/// <summary>
/// Points at something in the world, from the edge of the picture while it is out of sight. Only users who can walk there see it.
/// </summary>
public sealed class Waypoint : Component
{
    private static readonly TimeSpan ReachInterval = TimeSpan.FromSeconds(0.25);

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    [Authored]
    private readonly SceneObject _marker;

    /// <summary>Points down as long as it isn't turned.</summary>
    [Authored]
    private readonly SceneObject _arrow;

    /// <summary>How many metres above the target's position it points.</summary>
    [Authored]
    private readonly float _height;

    private WorldStage? _stage;
    private bool _canWalk;

    [Authored]
    public SceneObject? Target { get; set; }

    /// <summary>For a target that needs no mark of its own while it is in the picture.</summary>
    public bool HidesInSight { private get; set; }

    /// <summary>Runs after the cameras are placed.</summary>
    protected override int LateOrder => 60;

    protected override void OnStart()
    {
        _stage = Owner.GetAbove<WorldStage>();
        Observable.Interval(ReachInterval).Subscribe(_ => _canWalk = _stage != null && _stage.CanWalk).AddTo(this);
    }

    protected override void OnLate() =>
        _marker.Active = _canWalk && Target != null && Target.ActiveInScene && PointAt(Target.Position + _height * Vector3.UnitY);

    /// <returns>Whether the marker is needed.</returns>
    private bool PointAt(Vector3 target)
    {
        var area = Owner.Rect.Area;
        var eye = _cameraManager.Camera;
        var onScreen = eye.ToScreen(target);
        var side = MathF.Sign(Vector3.Dot(eye.Owner.Right, target - eye.Owner.Position));
        var goal = onScreen.Z > 0 ? Owner.Rect.FromScreen(onScreen.AsVector2()) : area.Center + side * area.Width * Vector2.UnitX;
        // At the sides it stays below the chat.
        if (goal.X < area.Min.X || goal.X > area.Max.X)
            goal.Y = area.Center.Y;
        var nearest = Vector2.Clamp(goal, area.Min, area.Max);
        var isInSight = nearest == goal;
        if (isInSight && HidesInSight)
            return false;
        var way = isInSight ? -Vector2.UnitY : goal - nearest;
        _marker.Rect.Position = nearest - area.Center;
        _arrow.LocalAngles = new(0, 0, float.RadiansToDegrees(MathF.Atan2(way.X, -way.Y)));
        return true;
    }
}
