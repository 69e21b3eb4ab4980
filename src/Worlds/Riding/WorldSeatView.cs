namespace Tesmira.Worlds;

/// <summary>
/// On a bench or a carousel: whoever sits down there sees what the seat is for. The view turns with the seat, and gestures change it as usual. It ends
/// when the rider gets off, who then still looks the same way.
/// </summary>
public sealed class WorldSeatView : Component
{
    [Authored]
    private readonly float _radius = 4;

    /// <summary>So many metres to the left and right of the middle are seen in a narrow window too, from further away.</summary>
    [Authored]
    private readonly float _reach;

    /// <summary>Where the camera looks, from the rider's feet: along the seat's right, up, and the seat's forward.</summary>
    [Authored]
    private readonly Vector3 _lookAt = new(0, 1.3f, 0);

    /// <summary>Pitch and yaw; 0 degrees of yaw look in the rider's direction.</summary>
    [Authored]
    private readonly Vector2 _angle = new(14, 0);

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    private readonly SerialDisposable _framing = new();

    /// <summary>The seat on which the user sits, or null.</summary>
    private WorldRidableItem? _seat;
    private float _seatYaw;

    /// <summary>How far the seat has turned while the closet, for example, showed a view of its own.</summary>
    private float _missedTurn;
    private WorldCameraMode _seatMode;

    protected override void OnStart()
    {
        _framing.AddTo(this);
        foreach (var seat in Owner.GetAllBelow<WorldRidableItem>(inactiveToo: true))
            seat.Rider.Subscribe(rider => Follow(seat, rider is { IsMyAvatar: true })).AddTo(this);
    }

    protected override void OnLate()
    {
        if (_seat == null)
            return;
        var mode = _cameraManager.Parameter.Mode;
        var isCovered = _cameraManager.FramedViews > 1;
        if (!isCovered)
        {
            if (mode == WorldCameraMode.Tps && _seatMode == WorldCameraMode.Fps)
                Frame(_seat);
            _seatMode = mode;
        }
        var yaw = _seat.TargetPoint.Angles.Y;
        var turn = yaw - _seatYaw + (isCovered ? 0 : _missedTurn);
        _missedTurn = isCovered ? _missedTurn + turn : 0;
        if (turn != 0 && mode == WorldCameraMode.Tps)
            _cameraManager.SetAngle(_cameraManager.Parameter.Angle + new Vector2(0, turn));
        _seatYaw = yaw;
    }

    private void Follow(WorldRidableItem seat, bool isMine)
    {
        if (isMine && _cameraManager.Parameter.Mode == WorldCameraMode.Tps)
        {
            _seat = seat;
            _seatMode = WorldCameraMode.Tps;
            Frame(seat);
        }
        else if (_seat == seat)
        {
            _seat = null;
            var seen = _cameraManager.Parameter;
            var isCovered = _cameraManager.FramedViews > 1;
            _framing.Disposable = null;
            if (seen.Mode == WorldCameraMode.Fps)
                _cameraManager.SetCameraMode(WorldCameraMode.Fps);
            else if (!isCovered)
                _cameraManager.SetAngle(_cameraManager.Parameter.Angle with { Y = seen.Angle.Y });
        }
    }

    private void Frame(WorldRidableItem seat)
    {
        // Ends the last framing first, since a framing restores the view before it.
        _framing.Disposable = null;
        _missedTurn = 0;
        _seatYaw = seat.TargetPoint.Angles.Y;
        var lookAt = Vector3.Transform(_lookAt, Rotations.FromAngles(0, _seatYaw, 0));
        _framing.Disposable = _cameraManager.Frame(Math.Max(_radius, DistanceToSee(_reach)), lookAt, _angle + new Vector2(0, _seatYaw));
    }

    private float DistanceToSee(float reach)
    {
        var camera = _cameraManager.Camera;
        var aspect = camera.PixelSize.X / camera.PixelSize.Y;
        return reach / (MathF.Tan(float.DegreesToRadians(camera.FieldOfView / 2)) * aspect);
    }
}
