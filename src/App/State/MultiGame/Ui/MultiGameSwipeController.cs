/*
 * Pointer events note where the followed finger is, and OnUpdate turns those notes into swipe data
 * once a frame. Press picks the finger and resets the state, Drag stores its latest position, and
 * OnUpdate derives speed and angles and reports a start or a movement. Release then reports a
 * flick and the end, or that there was no swipe. All of them share _pointer, which is null when no
 * touch is followed or the current one was cancelled. MultiGameSwipeHandler passes the same
 * streams on.
 */
namespace Tesmira.Features;

public enum FlickDirection
{
    Left,
    Right,
    Up,
    Down,
}

/// <summary>In the units of the swiped element; the angles are in degrees around its centre.</summary>
public readonly record struct SwipeData(Vector2 Position, Vector2 Delta, Vector2 Center, float Speed, float Angle, float DeltaAngle);

/// <summary>Turns one finger on this element into swipes and flicks. A second finger cancels.</summary>
public sealed class MultiGameSwipeController : Component
{
    /// <summary>
    /// Lower bound for the time between two updates, which can be zero when Release calls OnUpdate
    /// itself; without it the speed would be divided by zero.
    /// </summary>
    private const float MinFrameSeconds = 0.001f;

    [Authored]
    private readonly float _swipeThreshold = 10;

    [Authored]
    private readonly float _flickSpeedThreshold = 10;

    private readonly Subject<SwipeData> _onStart = new();
    private readonly Subject<SwipeData> _onMoving = new();
    private readonly Subject<SwipeData> _onEnd = new();
    private readonly Subject<FlickDirection> _onFlick = new();
    private readonly Subject<Unit> _onNoSwipe = new();
    private int? _pointer;
    private Vector2 _start;
    private Vector2 _current;
    private double _lastTime;
    private bool _wasDrag;
    private SwipeData _data;

    /// <summary>
    /// The longer axis wins and a tie goes to the horizontal one: (3, -5) gives Down, (4, 4) gives
    /// Right, and so does a zero delta.
    /// </summary>
    public static FlickDirection GetFlickDirection(Vector2 delta) =>
        MathF.Abs(delta.X) >= MathF.Abs(delta.Y) ? (delta.X >= 0 ? FlickDirection.Right : FlickDirection.Left)
        : delta.Y >= 0 ? FlickDirection.Up
        : FlickDirection.Down;

    public Observable<SwipeData> OnSwipeStartAsObservable() => _onStart;

    public Observable<SwipeData> OnSwipeMovingAsObservable() => _onMoving;

    public Observable<SwipeData> OnSwipeEndAsObservable() => _onEnd;

    public Observable<FlickDirection> OnFlickedAsObservable() => _onFlick;

    /// <summary>A touch has ended that never became a swipe.</summary>
    public Observable<Unit> DidNotSwipe() => _onNoSwipe;

    protected override void OnCreate()
    {
        Owner.On(PointerAction.Press).Subscribe(Press).AddTo(this);
        Owner.On(PointerAction.BeginDrag).Merge(Owner.On(PointerAction.Drag)).Subscribe(Drag).AddTo(this);
        Owner.On(PointerAction.Release).Subscribe(Release).AddTo(this);
        Owner.On(PointerAction.Cancel).Subscribe(_ => _pointer = null).AddTo(this);
    }

    protected override void OnUpdate()
    {
        if (_pointer is null)
            return;
        var delta = _current - _data.Position;
        var direction = _current - _data.Center;
        var speed = delta.Length() / MathF.Max((float)(App.Time.Now - _lastTime), MinFrameSeconds);
        var angle = float.RadiansToDegrees(MathF.Atan2(direction.Y, direction.X));
        // Together with the next line this keeps the turn above -180 and at most 180, so that
        // crossing the seam isn't taken for almost a full circle: 170 to -170 gives (-340 + 360) %
        // 360 = 20, and -170 to 170 gives 340, which becomes -20.
        var turn = (angle - _data.Angle + 360) % 360;
        _data = new(_current, delta, _data.Center, speed, angle, turn > 180 ? turn - 360 : turn);
        _lastTime = App.Time.Now;
        if (_wasDrag)
        {
            _onMoving.OnNext(_data);
            return;
        }

        // The update that reaches the threshold reports the start, at the pressed position;
        // movements follow from the next update on.
        _wasDrag = Vector2.Distance(_start, _current) >= _swipeThreshold;
        if (_wasDrag)
            _onStart.OnNext(_data with { Position = _start });
    }

    private void Press(PointerEvent pointer)
    {
        // A second finger sets this to null, which drops the first one too. A swipe that had begun
        // then gets no end event, and the releases report no swipe.
        _pointer = _pointer is null && App.Input.Touches.Count <= 1 ? pointer.PointerId : null;
        _start = Owner.Rect.FromScreen(pointer.Position);
        _current = _start;
        _data = _data with { Position = _start, Center = Owner.Rect.Area.Center, Speed = 0 };
        _lastTime = App.Time.Now;
        _wasDrag = false;
    }

    private void Drag(PointerEvent pointer)
    {
        if (pointer.PointerId == _pointer)
            _current = Owner.Rect.FromScreen(pointer.Position);
        else
            _pointer = null;
    }

    private void Release(PointerEvent pointer)
    {
        // A quick swipe may lie within one frame.
        if (_pointer is not null && _current != _data.Position)
            OnUpdate();
        var isSwipe = pointer.PointerId == _pointer && _wasDrag;
        _pointer = null;
        if (!isSwipe)
        {
            _onNoSwipe.OnNext(default);
            return;
        }
        // The speed comes from the last update, so a finger that rested during it has speed 0 and
        // gives no flick while the threshold is positive. A flick is reported before the end of
        // its swipe.
        if (_data.Speed >= _flickSpeedThreshold)
            _onFlick.OnNext(GetFlickDirection(_data.Delta));
        _onEnd.OnNext(_data);
    }
}

/// <summary>Gives a game's view access to a <see cref="MultiGameSwipeController"/> elsewhere in the scene.</summary>
public sealed class MultiGameSwipeHandler : Component
{
    [Authored]
    private readonly MultiGameSwipeController _swipeController;

    [Authored]
    public float SwipeChangeLimitPixel { get; private set; } = 100;

    public Observable<SwipeData> OnSwipeStartAsObservable() => _swipeController.OnSwipeStartAsObservable();

    public Observable<SwipeData> OnSwipeMovingAsObservable() => _swipeController.OnSwipeMovingAsObservable();

    public Observable<SwipeData> OnSwipeEndAsObservable() => _swipeController.OnSwipeEndAsObservable();

    public Observable<Unit> DidNotSwipe() => _swipeController.DidNotSwipe();
}
