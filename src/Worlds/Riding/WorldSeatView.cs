namespace Tesmira.Worlds;

/// <summary>
/// On a bench or a carousel: whoever sits down there sees what the seat is for. The view turns with the seat, and gestures change it as usual. It ends
/// when the rider gets off, who then still looks the same way.
/// </summary>
public sealed class WorldSeatView : Component
{
    /// <summary>With its curtains, the stage is this much wider than the film.</summary>
    private const float StageWidth = 1.36f;

    /// <summary>The film and the people before it end here, as parts of the way from the picture's middle to its side, where the buttons are.</summary>
    private const float FilmEdge = 0.95f;
    private const float PeopleEdge = 0.6f;

    /// <summary>Whoever turns the view this far from the film, in degrees, looks at the people on the bench, and turns round them.</summary>
    private const float TurnToPeople = 40;

    /// <summary>From the middle of a bench to the shoulder of whoever sits at its end.</summary>
    private const float HalfBench = 0.6f;

    /// <summary>Of the middle of those who sit.</summary>
    private const float PeopleHeight = 1;

    [Authored]
    private readonly float _radius = 4;

    /// <summary>Where the camera looks, from the feet of a rider in the middle of the bench: along the seat's right, up, and the seat's forward.</summary>
    [Authored]
    private readonly Vector3 _lookAt = new(0, 1.3f, 0);

    /// <summary>Pitch and yaw; 0 degrees of yaw look in the rider's direction.</summary>
    [Authored]
    private readonly Vector2 _angle = new(14, 0);

    /// <summary>On a carousel: looks at the user and the friend beside them.</summary>
    [Authored]
    private readonly bool _turnsToFriend;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    private readonly SerialDisposable _framing = new();

    private WorldRidableItem[] _seats = [];

    /// <summary>The seat on which the user sits, or null.</summary>
    private WorldRidableItem? _seat;
    private float _seatYaw;

    /// <summary>The seat of the friend whom the view shows, too. It stays as it is when they leave.</summary>
    private WorldRidableItem? _friendSeat;

    /// <summary>How far the seat has turned while the closet, for example, showed a view of its own.</summary>
    private float _missedTurn;
    private WorldCameraMode _seatMode;

    /// <summary>The window's, for which the film was framed.</summary>
    private float _aspect;

    /// <summary>From what the camera looks at, so that the film is in the picture, to the people on the bench; and the part of it that has been gone.</summary>
    private Vector3 _toPeople;
    private float _partToPeople;

    /// <summary>The screen that is watched from this bench: it is seen straight and whole, with all who sit here.</summary>
    [Authored]
    public ViewTarget? Screen { get; private set; }

    /// <summary>Whether the closet, for example, shows a view of its own over the seat's.</summary>
    private bool IsCovered => _cameraManager.FramedViews > (_framing.Disposable is null ? 0 : 1);

    private float Aspect => _cameraManager.Camera.PixelSize.X / _cameraManager.Camera.PixelSize.Y;

    /// <summary>The film that is watched from this seat, or from the bench to which the thing belongs.</summary>
    public static ViewTarget? FindFilm(SceneObject? seat) => seat?.GetAbove<WorldSeatView>()?.Screen;

    protected override void OnStart()
    {
        _framing.AddTo(this);
        _seats = [.. Owner.GetAllBelow<WorldRidableItem>(inactiveToo: true)];
        foreach (var seat in _seats)
            seat.Rider.Subscribe(rider => Follow(seat, rider is { IsMyAvatar: true })).AddTo(this);
    }

    protected override void OnLate()
    {
        if (_seat == null)
            return;
        var mode = _cameraManager.Parameter.Mode;
        var isCovered = IsCovered;
        if (!isCovered && mode != _seatMode)
            ShowView(_seat);
        else if (!isCovered && Screen != null && mode == WorldCameraMode.Tps && Aspect != _aspect)
            Refit(_seat);
        var yaw = _seat.TargetPoint.Angles.Y;
        var turn = yaw - _seatYaw + (isCovered ? 0 : _missedTurn);
        _missedTurn = isCovered ? _missedTurn + turn : 0;
        if (turn != 0 && mode == WorldCameraMode.Tps)
            _cameraManager.TurnWithSeat(turn);
        _seatYaw = yaw;
        if (Screen != null && !isCovered && mode == WorldCameraMode.Tps)
            TurnRoundPeople(Screen);
    }

    /// <summary>By steps, so that the view stays where the user has moved it.</summary>
    private void TurnRoundPeople(ViewTarget screen)
    {
        var view = _cameraManager.Parameter;
        var part = Math.Min(1, MathF.Abs(Rotations.Difference(screen.Owner.Angles.Y, view.Angle.Y)) / TurnToPeople);
        _cameraManager.SetTpsParameter(view.Radius, view.LookAtOffset + (part - _partToPeople) * _toPeople, view.Angle);
        _partToPeople = part;
    }

    private void Follow(WorldRidableItem seat, bool isMine)
    {
        if (isMine || _seat == seat)
            _cameraManager.PassesThroughThings = isMine && _turnsToFriend;
        if (isMine)
        {
            _seat = seat;
            _friendSeat = null;
            ShowView(seat);
        }
        else if (_seat == seat)
        {
            _seat = null;
            var seen = _cameraManager.Parameter;
            var isCovered = IsCovered;
            _framing.Disposable = null;
            if (seen.Mode == WorldCameraMode.Fps)
                _cameraManager.SetCameraMode(WorldCameraMode.Fps);
            if (!isCovered)
                _cameraManager.SetAngle(_cameraManager.Parameter.Angle with { Y = seen.Angle.Y });
        }
        else if (_seat != null && !IsCovered && _cameraManager.Parameter.Mode == WorldCameraMode.Tps && FindFriendSeat(_seat) != _friendSeat)
            Frame(_seat);
    }

    /// <summary>In first person only a film needs a view of its own.</summary>
    private void ShowView(WorldRidableItem seat)
    {
        _seatMode = _cameraManager.Parameter.Mode;
        if (_seatMode == WorldCameraMode.Tps)
            Frame(seat);
        else if (Screen != null)
            _cameraManager.LookAtWhole(Screen);
    }

    /// <summary>The user still looks where they have turned the view.</summary>
    private void Refit(WorldRidableItem seat)
    {
        var angle = _cameraManager.Parameter.Angle;
        Frame(seat);
        _cameraManager.SetAngle(angle);
    }

    private void Frame(WorldRidableItem seat)
    {
        // Ends the last framing first, since a framing restores the view before it.
        _framing.Disposable = null;
        _missedTurn = 0;
        _seatYaw = seat.TargetPoint.Angles.Y;
        if (Screen != null)
        {
            FrameScreen(Screen, seat);
            return;
        }
        _friendSeat = FindFriendSeat(seat);
        if (_friendSeat != null)
        {
            FrameWith(_friendSeat, seat);
            return;
        }
        var toMiddle = AsideOf(seat, Owner.Position) * Vector3.UnitX;
        var lookAt = Vector3.Transform(toMiddle + _lookAt, Rotations.FromAngles(0, _seatYaw, 0));
        _framing.Disposable = _cameraManager.Frame(_radius, lookAt, new(_angle.X, _angle.Y + _seatYaw), zoomsToFace: true);
    }

    private void FrameWith(WorldRidableItem friend, WorldRidableItem seat)
    {
        var (lookAt, direction) = _cameraManager.FrameBoth(BodyOn(seat), BodyOn(friend), _seatYaw, _radius);
        var offset = lookAt - seat.TargetPoint.Position + _lookAt.Y * Vector3.UnitY;
        _framing.Disposable = _cameraManager.Frame(_radius, offset, new(_angle.X, direction), zoomsToFace: true);
    }

    /// <summary>The last one stays while somebody sits there, or nobody anywhere. A friend behind the user's back is beyond a pillar.</summary>
    private WorldRidableItem? FindFriendSeat(WorldRidableItem own)
    {
        if (!_turnsToFriend || (_friendSeat != null && _friendSeat.IsLocking.CurrentValue))
            return _friendSeat;
        var nearest = _seats
            .Where(seat => seat != own && seat.IsLocking.CurrentValue && MathF.Round(AsideOf(own, seat.TargetPoint.Position)) != 0)
            .MinBy(seat => Vector3.Distance(seat.TargetPoint.Position, own.TargetPoint.Position));
        return nearest != null ? nearest : _friendSeat;
    }

    /// <summary>Below the head of whoever sits there, which is behind their feet.</summary>
    private static Vector3 BodyOn(WorldRidableItem seat) => seat.TargetPoint.Position - WorldPlayer.SeatDepth * seat.TargetPoint.Forward;

    /// <summary>How many metres to the seat's right the point is.</summary>
    private static float AsideOf(WorldRidableItem seat, Vector3 point) => Vector3.Dot(point - seat.TargetPoint.Position, seat.TargetPoint.Right);

    /// <summary>In a narrow window the camera stands further back, and to the bench's side of the screen's middle.</summary>
    private void FrameScreen(ViewTarget target, WorldRidableItem seat)
    {
        var screen = target.Owner;
        _aspect = Aspect;
        var width = MathF.Tan(float.DegreesToRadians(_cameraManager.FieldOfView / 2)) * _aspect;
        var toBench = Owner.Position - screen.Position;
        var depth = -Vector3.Dot(toBench, screen.Forward);
        var benchSide = Vector3.Dot(toBench, screen.Right);
        var peopleSide = MathF.Abs(benchSide) + HalfBench;
        // From here, the stage's far side and the people on the bench both just fit.
        var stageSide = StageWidth * target.Size.X / 2;
        var narrowest = (stageSide + peopleSide + PeopleEdge * width * depth) / (width * (FilmEdge + PeopleEdge));
        var radius = Math.Max(_radius, narrowest - depth);
        var cameraSide = MathF.CopySign(Math.Max(peopleSide - PeopleEdge * width * radius, 0), benchSide);

        var lookAt = screen.Position - depth * screen.Forward + cameraSide * screen.Right;
        lookAt.Y = Owner.Position.Y + _lookAt.Y;
        _toPeople = Owner.Position + PeopleHeight * Vector3.UnitY - lookAt;
        _partToPeople = 0;
        _framing.Disposable = _cameraManager.Frame(radius, lookAt - seat.TargetPoint.Position, new(_angle.X, screen.Angles.Y));
    }
}
