namespace Tesmira.Worlds;

/// <summary>How far a build camera may be panned when it has moved forward by <paramref name="OffsetZ"/>.</summary>
public readonly record struct RoomVirtualCameraArea(
    [property: Authored] float OffsetZ,
    [property: Authored] Vector2 Min,
    [property: Authored] Vector2 Max
);

/// <summary>Zoom and pan of one build camera. Viewers see the owner's.</summary>
public sealed class RoomVirtualCamera : Component
{
    private const int SendDataIntervalInMs = 200;

    /// <summary>In metres. If the camera can pan less than this, a drag is a swipe to the next surface.</summary>
    private const float MinPan = 0.15f;

    /// <summary>Width by height of the screen at which the camera leaves its place for that in a wide window, and at which it has reached it.</summary>
    private static readonly Vector2 WideAspects = new(0.8f, 1.33f);

    /// <summary>The limits when zoomed out, and when zoomed in.</summary>
    [Authored(Count = 2)]
    private readonly List<RoomVirtualCameraArea> _cameraAreas = [];

    /// <summary>From the camera at rest to its surface.</summary>
    [Authored]
    private readonly float _distance = 10;

    /// <summary>What stands outside the room, nearer to the camera at rest than this, is not drawn.</summary>
    [Authored]
    private readonly float _clearance;

    /// <summary>Its view in a wide window, for a surface that would fill only the middle of that.</summary>
    [Authored]
    private readonly VirtualCamera? _wideView;

    /// <summary>How far the surface is away in the wide view, as a share of <see cref="_distance"/>.</summary>
    [Authored]
    private readonly float _wideDistance = 1;

    [Authored]
    private readonly TransformGesture _gesture;

    [Authored]
    private readonly RoomFurnitureMoveController _moveController;

    private (Vector3 Position, Quaternion Rotation, float FieldOfView) _narrowView;

    /// <summary>Zoom and pan as they are in a narrow window, so that owner and viewers see the same in windows of different shapes.</summary>
    private Vector3 _offset;

    /// <summary>Whether it follows the owner's camera, and ignores the touches on this device.</summary>
    public bool IsChaiseHost { get; set; } = true;

    /// <summary>Whether a mouse drag pans, since a mouse has no second finger: if no piece is selected, and there is space to pan.</summary>
    public bool IsPannedByMouse =>
        PanLimitsAt(_offset.Z).Max.X > MinPan && App.Input.Touches is [{ IsMouse: true }] && _moveController.SelectedFurniture == null;

    private VirtualCamera Lens => field != null ? field : field = Owner.Require<VirtualCamera>();

    /// <summary>Call it when the room's synchronized values can be sent.</summary>
    public void Connect()
    {
        var shared = new SynchronizedValue<Vector3>($"{Name}_cameraOffset");
        shared.GetReactivePropertyOfHost().Where(_ => IsChaiseHost).Subscribe(Follow).RegisterTo(Lifetime);
        Observable
            .Interval(TimeSpan.FromMilliseconds(SendDataIntervalInMs))
            .Where(_ => !IsChaiseHost && Running)
            .Subscribe(_ => shared.SetValue(_offset))
            .RegisterTo(Lifetime);
    }

    protected override void OnCreate()
    {
        _narrowView = (Owner.Position, Owner.Rotation, Lens.FieldOfView);
        _gesture.Moved.Where(step => Running && !IsChaiseHost && (step.TouchCount == 2 || IsPannedByMouse)).Subscribe(UpdateByGesture).AddTo(this);
    }

    protected override void OnLate()
    {
        Lens.Offset = _offset;
        if (_wideView != null)
            FitWindow(_wideView);
        Lens.Near = Math.Max(0.3f, _clearance - Lens.Offset.Z);
    }

    private void FitWindow(VirtualCamera wide)
    {
        var aspect = (float)App.Screen.Width / App.Screen.Height;
        var part = Math.Clamp((aspect - WideAspects.X) / (WideAspects.Y - WideAspects.X), 0, 1);
        Owner.Position = Vector3.Lerp(_narrowView.Position, wide.Owner.Position, part);
        Owner.Rotation = Quaternion.Slerp(_narrowView.Rotation, wide.Owner.Rotation, part);
        Lens.FieldOfView = float.Lerp(_narrowView.FieldOfView, wide.FieldOfView, part);
        Lens.Offset *= float.Lerp(1, _wideDistance, part);
    }

    private void Follow(Vector3 offset)
    {
        this.KillTweens();
        Tween.To(() => _offset, value => _offset = value, offset, 0.2f).BoundTo(this);
    }

    /// <summary>Zooms and pans so that the point under the fingers, or under the mouse pointer, stays there.</summary>
    private void UpdateByGesture(TransformStep step)
    {
        var offset = _offset;
        var depth = Math.Clamp(_distance - (_distance - offset.Z) / step.Scale, _cameraAreas[0].OffsetZ, _cameraAreas[1].OffsetZ);
        var fieldOfView = App.Scene.Get<CameraBrain>()!.Widened(Lens.FieldOfView);
        var slope = 2 * MathF.Tan(float.DegreesToRadians(fieldOfView / 2)) / App.Screen.Height;
        var pointer = step.Center - new Vector2(App.Screen.Width, App.Screen.Height) / 2;
        var pan = new Vector2(offset.X, offset.Y) + (pointer * (depth - offset.Z) - step.Movement * (_distance - depth)) * slope;
        var (min, max) = PanLimitsAt(depth);
        _offset = new(Vector2.Clamp(pan, min, max), depth);
    }

    private (Vector2 Min, Vector2 Max) PanLimitsAt(float depth)
    {
        var wide = _cameraAreas[0];
        var close = _cameraAreas[1];
        var zoom = (depth - wide.OffsetZ) / (close.OffsetZ - wide.OffsetZ);
        return (Vector2.Lerp(wide.Min, close.Min, zoom), Vector2.Lerp(wide.Max, close.Max, zoom));
    }
}
