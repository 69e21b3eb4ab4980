using System.Runtime.CompilerServices;

namespace Tesmira.Worlds;

// In first person: boards and films, seen straight and whole. From where the user is, they would be slanted and cut off.
public sealed partial class WorldCameraManager
{
    /// <summary>The parts of the picture's width and height that the target fills, whichever is reached first.</summary>
    private const float TargetWidth = 0.95f;
    private const float TargetHeight = 0.8f;

    /// <summary>Whoever has moved this far, in metres, looks with their own eyes again.</summary>
    private const float StepAway = 0.1f;

    /// <summary>A view whose eye is this near to the line straight out of a target's middle, in metres, shows that.</summary>
    private const float OffAxis = 0.02f;

    /// <summary>From the eyes to the upper edge of the name above them.</summary>
    private const float NameHeight = 0.65f;

    /// <summary>In degrees. Whoever has turned the view this far from a target no longer watches it.</summary>
    private const float TurnAway = 40;

    /// <summary>Whoever has gone this far from beside a board, in metres, looks at themselves again.</summary>
    private const float LeaveBoard = 0.5f;
    private const float AsideRate = 3;

    private readonly SerialDisposable _targetView = new();

    /// <summary>By the pivots of the views that show them.</summary>
    private readonly ConditionalWeakTable<WorldCameraLookAtPositionOrigin, ViewTarget> _wholeTargets = [];

    /// <summary>How far beside the user the middle of the view is, so that a narrow window also shows the board beside which they stand.</summary>
    private Vector3 _aside;
    private Vector3 _asideGoal;

    /// <summary>Where they stand there, and the direction in which they read it.</summary>
    private Vector3 _besideBoard;
    private float _boardYaw;

    /// <summary>Whether the user has come to see a board or a film, and nothing else.</summary>
    public bool IsWatching => _watched != null;

    /// <summary>Looks at the board or screen before which the user stands, until they move. Does nothing elsewhere.</summary>
    /// <param name="stepsAside">Whether they are being led out of a friend's way, which isn't their own wish.</param>
    public void LookAtTargetBefore(SceneObject user, Func<bool> stepsAside)
    {
        var place = user.Position;
        var target = App
            .Scene.GetAll<ViewTarget>()
            .Where(target => target.IsBefore(place) && (target.IsAheadOf(user) || target.IsAheadOf(Camera.Owner)))
            .MinBy(target => Vector3.Distance(target.Owner.Position, place));
        if (target == null)
            return;
        LookAtWhole(target);
        var pivot = Parameter.LookAtPositionOrigin;
        _targetView.Disposable = App
            .Frame.Each(Stage.Update)
            .Where(_ => Parameter.LookAtPositionOrigin == pivot)
            .Subscribe(_ =>
            {
                if (user != null && stepsAside())
                    place = user.Position;
                else if (user == null || Vector3.Distance(user.Position, place) > StepAway)
                    ResetLookAtPositionOrigin();
            });
    }

    /// <summary>In first person, looks from where all of it is in the picture, until the mode is set again.</summary>
    public void LookAtWhole(ViewTarget target)
    {
        _targetView.Disposable = null;
        _headTurn = 0;
        Parameter = DefaultFps with { Angle = new(0, target.Owner.Angles.Y + 180), LookAtPositionOrigin = PivotBefore(target) };
    }

    /// <summary>
    /// The same view as this window needs it: a view of a whole target was chosen in a window that had another shape, or in a friend's. Whoever turns away
    /// from the target looks with their own eyes again, and at the friends beside them.
    /// </summary>
    public WorldCameraParameter FitToWindow(WorldCameraParameter view, WorldPlayer player)
    {
        var target = FindWhole(view);
        if (target == null && (view is not { Mode: WorldCameraMode.Fps, LookAtPositionOrigin: null } || player.RidableItem == null))
            return view;
        var eyes = player.RidableItem != null ? PivotOf(EyeOf(player, view.Angle.Y)) : new(player.Owner.Up, player.Owner.Position);
        if (target != null)
            eyes = eyes with { Position = Vector3.Lerp(PivotBefore(target).Position, eyes.Position, PartTurnedAway(view, target)) };
        return view with { LookAtPositionOrigin = eyes };
    }

    /// <summary>In third person, looks straight at a board and the user beside it, until they leave or turn the view away.</summary>
    public void LookBeside(SceneObject user, ViewTarget board)
    {
        _boardYaw = board.Owner.Angles.Y;
        LookTo(_boardYaw);
        _besideBoard = user.Position;
        var aside = Vector3.Dot(board.Owner.Position - user.Position, board.Owner.Right);
        _asideGoal = (aside - Math.Clamp(aside, -BodyRadius, BodyRadius)) * board.Owner.Right;
    }

    private void MoveAside(WorldPlayer player)
    {
        if (!player.IsMyAvatar)
            return;
        if (
            Chosen != null
            || FramedViews > 0
            || player.RidableItem != null
            || Vector3.Distance(player.Owner.Position, _besideBoard) > LeaveBoard
            || MathF.Abs(Rotations.Difference(_boardYaw, Parameter.Angle.Y)) > TurnAway
        )
            _asideGoal = default;
        _aside = Vector3.Lerp(_aside, _asideGoal, Math.Min(1, App.Time.Delta * AsideRate));
    }

    /// <returns>1 for whoever no longer looks at the target.</returns>
    private static float PartTurnedAway(WorldCameraParameter view, ViewTarget target) =>
        Math.Min(1, MathF.Abs(Rotations.Difference(target.Owner.Angles.Y + 180, view.Angle.Y)) / TurnAway);

    /// <summary>What this view showed whole when it was chosen.</summary>
    private ViewTarget? FindWhole(WorldCameraParameter view)
    {
        if (view is not { Mode: WorldCameraMode.Fps, LookAtPositionOrigin: { } origin })
            return null;
        if (_wholeTargets.TryGetValue(origin, out var known) && known is { Alive: true, Owner.ActiveInScene: true })
            return known;
        var eye = origin.Position + HeadHeight * origin.Up;
        var target = App
            .Scene.GetAll<ViewTarget>()
            .Where(target =>
                DistanceTo(target) is var distance
                && distance > 0
                && Vector3.Distance(eye + distance * target.Owner.Forward, target.Owner.Position) < OffAxis
            )
            .MinBy(DistanceTo);
        if (target != null)
            _wholeTargets.AddOrUpdate(origin, target);
        return target;

        float DistanceTo(ViewTarget target) => Vector3.Dot(target.Owner.Position - eye, target.Owner.Forward);
    }

    private WorldCameraLookAtPositionOrigin PivotBefore(ViewTarget target)
    {
        var height = MathF.Tan(float.DegreesToRadians(Camera.FieldOfView / 2));
        var width = height * Camera.PixelSize.X / Camera.PixelSize.Y;
        var distance = Math.Max(target.Size.X / (2 * width * TargetWidth), target.Size.Y / (2 * height * TargetHeight));
        // The camera is before the point around which it turns.
        return PivotOf(target.Owner.Position - (distance + MinFpsRadius) * target.Owner.Forward);
    }

    /// <summary>Whether this player, or the name above them, hides a part of it from the camera.</summary>
    private bool Covers(WorldPlayer player, ViewTarget target)
    {
        var eye = Camera.Owner.Position;
        var way = player.FeetBelowHead - eye;
        var distance = Vector3.Dot(target.Owner.Position - eye, target.Owner.Forward);
        var playerDistance = Vector3.Dot(way, target.Owner.Forward);
        if (playerDistance <= 0 || playerDistance >= distance)
            return false;
        // Where the lines of sight past them meet the target.
        var scale = distance / playerDistance;
        var side = scale * (MathF.Abs(Vector3.Dot(way, target.Owner.Right)) - BodyRadius);
        var top = scale * (HeadOf(player).Y + NameHeight - eye.Y);
        return side < target.Size.X / 2 && top > -target.Size.Y / 2;
    }
}
