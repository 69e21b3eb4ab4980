namespace Tesmira.Worlds;

/// <summary>
/// Points at something in the world, from the edge of the picture while it is out of sight. Only users who can walk there see it.
/// </summary>
public sealed class Waypoint : Component
{
    private static readonly TimeSpan ReachInterval = TimeSpan.FromSeconds(0.25);

    /// <summary>The free end of the left edge in a wide window: between stick, chat and input field. In units from the window's lower left corner.</summary>
    private static readonly Vector2 BesideStick = new(190, 100);

    /// <summary>The same from the upper left corner, between title and chat, which has the stick's place while keys steer or the user talks.</summary>
    private static readonly Vector2 BelowTitle = new(72, -190);

    /// <summary>So long after it was last seen, a target is out of sight: a swing takes a friend out and back in, and a head before them sways.</summary>
    private const float SecondsToMiss = 2;

    /// <summary>
    /// So far beside whoever hides the friend it points past them: above their head, the friend's name would seem to be theirs. Also beside a gate, whose emblem
    /// the name would cover.
    /// </summary>
    private const float BesideHead = 72;

    /// <summary>A friend's marker comes by itself. A tap in its first moment was meant for what is behind it.</summary>
    private const float SecondsToAnswer = 0.5f;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    [Inject]
    private readonly ShortsCameraService _shortsCamera;

    [Authored]
    private readonly SceneObject _marker;

    /// <summary>Points down as long as it isn't turned.</summary>
    [Authored]
    private readonly SceneObject _arrow;

    /// <summary>How many metres above the target's position it points.</summary>
    [Authored]
    private readonly float _height;

    /// <summary>How much further to the right it stands while it points there: away from what the user looks at, between the live's buttons.</summary>
    [Authored]
    private readonly float _rightMargin;

    /// <summary>Stands right at a target in the picture: there is no name that the chat or the buttons could cover.</summary>
    [Authored]
    private readonly bool _isNameless;

    /// <summary>So far below the middle it stands while it points out of the picture, where another marker may point to the same side.</summary>
    [Authored]
    private readonly float _edgeDrop;

    private enum Cover
    {
        None,
        Person,
        Thing,

        /// <summary>Nobody is drawn right at the camera. In the picture, the marker would stand over an empty spot.</summary>
        Camera,
    }

    private WorldStage? _stage;

    /// <summary>Why the friend at whom it points isn't seen, in the picture or not.</summary>
    private Cover _cover;
    private double _lastInSight = double.NegativeInfinity;

    /// <summary>When the marker came into sight, or slid under a pointer that rested.</summary>
    private double _cameAt;
    private Vector2 _pointer;

    /// <summary>In a wide window the chat fills the left side.</summary>
    private bool IsBesideChat => ChatPlace.HasRoomBesideScene(Owner.Parent!.Rect.Area);

    private Rect FreeArea
    {
        get
        {
            var area = Owner.Rect.Area;
            if (!IsBesideChat)
                return area;
            return area with { X = area.X + LiveLayout.LeftSideWidth, Width = area.Width - LiveLayout.LeftSideWidth };
        }
    }

    [Authored]
    public SceneObject? Target { get; set; }

    /// <summary>For a target, such as a person, that needs no mark while any of it is seen.</summary>
    public bool HidesInSight { private get; set; }

    /// <summary>For a target that has a sign where the marker would stand.</summary>
    public bool StandsBeside { private get; set; }

    /// <summary>Stays at the right edge wherever the target is. On what turns, it would slide away under the finger.</summary>
    public bool StaysPut { get; set; }

    /// <summary>Whether the user can walk there. Whoever takes a photo sees what will be in it, without the marker, and whoever watches a film that.</summary>
    public bool IsUseful { get; private set; }

    public bool IsMarkerShown => _marker.Active;

    /// <summary>Whether a tap on the marker is meant for it. What stands right at a thing is tapped like that thing, at once.</summary>
    public bool TakesTaps => _marker.ActiveInScene && (_isNameless || App.Time.Now - _cameAt > SecondsToAnswer);

    /// <summary>Runs after the cameras are placed.</summary>
    protected override int LateOrder => 60;

    protected override void OnStart()
    {
        _stage = Owner.GetAbove<WorldStage>();
        Observable
            .Interval(ReachInterval)
            .Subscribe(_ =>
            {
                // Nothing lies over a film, but whoever sits before it is told when the friend has gone.
                var isFree = StaysPut || !_cameraManager.IsWatching;
                IsUseful =
                    _stage != null && _stage.WalkControl is { } control && control.IsInReach() && !_shortsCamera.EnableShortsCamera.Value && isFree;
                var friend = HidesInSight && Target != null ? Target.Get<WorldPlayer>() : null;
                _cover = friend != null ? FindCover(friend) : Cover.None;
            })
            .AddTo(this);
    }

    protected override void OnLate() =>
        _marker.Active =
            IsUseful && _stage!.WalkControl != null && Target != null && Target.ActiveInScene && PointAt(Target.Position + _height * Vector3.UnitY);

    /// <summary>What a tap on this point of the screen means, if it is on a marker, or on what a marker stands right at.</summary>
    public static SceneObject? FindTargetAt(Vector2 point) =>
        App.Scene.GetAll<Waypoint>().FirstOrDefault(waypoint => waypoint.TakesTaps && waypoint.Covers(point))?.Target;

    private bool Covers(Vector2 point)
    {
        // A friend may have left since the marker was last drawn.
        if (Target == null)
            return false;
        if (IsOnMarker(point))
            return true;
        var eye = _cameraManager.Camera;
        var target = eye.ToScreen(Target.Position);
        var tip = eye.ToScreen(Target.Position + _height * Vector3.UnitY);
        // The marker stands on the target's upper edge.
        return _isNameless
            && eye.IsInPicture(target)
            && Vector2.Distance(point, target.AsVector2()) < Vector2.Distance(tip.AsVector2(), target.AsVector2());
    }

    private bool IsOnMarker(Vector2 point) => _marker.Rect.Area.Contains(_marker.Rect.FromScreen(point));

    private Cover FindCover(WorldPlayer friend) =>
        _cameraManager.IsTooNear(friend) ? Cover.Camera
        : _cameraManager.FindPersonBefore(friend) != null ? Cover.Person
        : _cameraManager.IsBehindThing(friend) ? Cover.Thing
        : Cover.None;

    /// <returns>Whether the marker is needed.</returns>
    private bool PointAt(Vector3 target)
    {
        if (HidesInSight && _cover == Cover.None && _cameraManager.IsInPicture(Target!.Require<WorldPlayer>()))
            _lastInSight = App.Time.Now;
        if (HidesInSight && App.Time.Now - _lastInSight < SecondsToMiss)
            return false;
        var eye = _cameraManager.Camera;
        var onScreen = eye.ToScreen(target);
        if (_cover == Cover.Camera)
            onScreen.Z = 0;
        var area = FreeArea;
        var side = MathF.Sign(Vector3.Dot(eye.Owner.Right, target - eye.Owner.Position));
        var goal =
            StaysPut ? area.Center + area.Width * Vector2.UnitX
            : onScreen.Z > 0 ? Owner.Rect.FromScreen(onScreen.AsVector2())
            : area.Center + side * area.Width * Vector2.UnitX;
        var isAside = goal.X < area.Min.X || goal.X > area.Max.X;
        if ((_cover == Cover.Person || StandsBeside) && !isAside)
        {
            var aside = (goal.X - BesideHead < area.Min.X ? BesideHead : -BesideHead) * Vector2.UnitX;
            Place(Vector2.Clamp(goal, area.Min, area.Max) + aside, way: -aside);
            return true;
        }
        // In the middle one taps things.
        if (_cover == Cover.Thing && !isAside)
            goal.Y = area.Max.Y;
        if (_isNameless && eye.IsInPicture(onScreen))
        {
            Place(Owner.Rect.FromScreen(onScreen.AsVector2()), way: -Vector2.UnitY);
            return true;
        }
        // Beside the chat people stand, and no name may cover them.
        if (goal.X < area.Min.X && IsBesideChat && !_isNameless)
        {
            var window = Owner.Parent!.Rect;
            var hasStick = _stage!.HasStick && !ChatPlace.IsStickHidden;
            var place = hasStick ? BesideStick : BelowTitle + window.Area.Height * Vector2.UnitY;
            var free = Owner.Rect.FromScreen(window.ToScreen(window.Area.Min + place));
            Place(free, eye.IsInPicture(onScreen) ? goal - free : -Vector2.UnitX);
            return true;
        }
        // At the sides it stays clear of the chat.
        if (isAside)
            goal.Y = area.Center.Y - _edgeDrop;
        var nearest = Vector2.Clamp(goal, area.Min, area.Max);
        var way = nearest == goal ? -Vector2.UnitY : goal - nearest;
        if (goal.X > area.Max.X)
            nearest.X += _rightMargin;
        Place(nearest, way);
        return true;
    }

    private void Place(Vector2 point, Vector2 way)
    {
        var wasPointedAt = IsOnMarker(_pointer);
        _marker.Rect.Position = point - Owner.Rect.Area.Center;
        var pointer = App.Input.HoverPosition;
        if (!_marker.Active || (pointer == _pointer && !wasPointedAt && IsOnMarker(pointer)))
            _cameAt = App.Time.Now;
        _pointer = pointer;
        _arrow.LocalAngles = new(0, 0, float.RadiansToDegrees(MathF.Atan2(way.X, -way.Y)));
    }
}
