/*
 * Turns touches on one object into either scrolling of its web page or movement of the world
 * camera. Presses, drags and releases keep a table of fingers; the first drags after a press
 * settle what the gesture is, and that choice holds until the next press. The page does its own
 * touch scrolling, which is switched off for camera gestures and on again when the last finger
 * lifts.
 */
namespace Tesmira.Worlds;

/// <summary>
/// Interprets touches for the holder on the same object: a tap starts the page, a drag up or down scrolls it, and one sideways or with two
/// fingers moves the camera. After a long press the page scrolls sideways too.
/// </summary>
public sealed class WorldWebViewCanvasGestureComponent : Component
{
    private const float LongPressSeconds = 0.5f;

    private readonly Dictionary<int, Vector2> _fingers = [];

    [Authored]
    private readonly Button? _webViewInstanceButton;

    /// <summary>The distance, in hundreds of pixels, after which it is decided what a drag does.</summary>
    [Authored]
    private readonly float _limitGestureMovingX = 0.3f;

    [Authored]
    private readonly float _limitGestureMovingY = 0.3f;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    /// <summary>
    /// Total movement on each axis in hundreds of pixels, cleared when the last finger lifts.
    /// </summary>
    private Vector2 _gestureMoving;
    private ViewGestureType _viewGestureType;
    private bool _isHorizontalScrollViewEnabled;
    private double _pressTime;

    private enum ViewGestureType
    {
        None,
        ViewScroll,
        Camera,
    }

    private WorldWebViewCanvasInstanceHolder Holder => Owner.Require<WorldWebViewCanvasInstanceHolder>();

    protected override void OnCreate()
    {
        Owner.Watch(PointerAction.Press).Subscribe(OnPress).AddTo(this);
        // Drags are only reported if something handles them, so this handles them where there is no page.
        Owner.On(PointerAction.BeginDrag).Subscribe().AddTo(this);
        Owner.Watch(PointerAction.BeginDrag).Merge(Owner.Watch(PointerAction.Drag)).Subscribe(OnDrag).AddTo(this);
        Owner.Watch(PointerAction.Release).Merge(Owner.Watch(PointerAction.Cancel)).Subscribe(OnRelease).AddTo(this);
        // Until a long press allows sideways scrolling, that part is undone: a scroll by (12, 40)
        // is answered with (-12, 0).
        Holder
            .OnScrolled.Where(_ => !_isHorizontalScrollViewEnabled)
            .Subscribe(scroll => Holder.SetScroll(scroll with { Delta = new(-scroll.Delta.X, 0) }))
            .AddTo(this);
        // The gesture type outlives the release, so a click that ends a camera drag doesn't start
        // the page.
        if (_webViewInstanceButton != null)
            _webViewInstanceButton
                .Clicked.Where(_ => _viewGestureType != ViewGestureType.Camera)
                .Subscribe(_ => Holder.StartInstanceWebView())
                .AddTo(this);
    }

    protected override void OnDisable() => _fingers.Clear();

    private void OnPress(PointerEvent press)
    {
        _fingers[press.PointerId] = press.Position;
        _viewGestureType = ViewGestureType.None;
        _pressTime = App.Time.UnscaledNow;
        if (_fingers.Count != 2)
            return;
        Holder.SetScrollViewEnabled(false);
        _isHorizontalScrollViewEnabled = false;
    }

    private void OnDrag(PointerEvent drag)
    {
        if (drag.Action == PointerAction.BeginDrag && _fingers.Count == 1)
            _isHorizontalScrollViewEnabled = Holder.IsAvailable && App.Time.UnscaledNow - _pressTime >= LongPressSeconds;
        // Measured before the new position is stored, so the ratio below covers just this event:
        // fingers 100 pixels apart that move to 120 give 1.2.
        var spreadBefore = Spread();
        _fingers[drag.PointerId] = drag.Position;
        if (_viewGestureType == ViewGestureType.None)
            _viewGestureType = Decide(drag.Delta);
        // Fingers report their drags separately, hence the division: two that both move 10 pixels
        // shift the camera by 10 in total, not 20.
        if (_viewGestureType == ViewGestureType.Camera)
            _cameraManager.UpdateCameraParameterByGesture(
                new(_fingers.Count, drag.Position, drag.Delta / _fingers.Count, Spread() / spreadBefore, 0)
            );
    }

    private void OnRelease(PointerEvent release)
    {
        _fingers.Remove(release.PointerId);
        if (_fingers.Count > 0)
            return;
        _gestureMoving = default;
        _isHorizontalScrollViewEnabled = false;
        Holder.SetScrollViewEnabled(true);
    }

    /// <summary>
    /// The minimum of 1 keeps OnDrag from dividing by zero when both fingers meet.
    /// </summary>
    private float Spread() => _fingers.Count == 2 ? Math.Max(1, Vector2.Distance(_fingers.Values.First(), _fingers.Values.Last())) : 1;

    private ViewGestureType Decide(Vector2 movement)
    {
        if (_fingers.Count > 1)
            return _fingers.Count == 2 ? ViewGestureType.Camera : ViewGestureType.None;
        if (_isHorizontalScrollViewEnabled)
            return ViewGestureType.ViewScroll;
        // With a limit of 0.3, vertical drags of 20 and 15 pixels add up to 0.35 and decide. Y is
        // tested first, so it wins if both limits are passed.
        _gestureMoving += Vector2.Abs(movement) * 0.01f;
        if (_gestureMoving.Y > _limitGestureMovingY)
            return Holder.IsAvailable ? ViewGestureType.ViewScroll : ViewGestureType.Camera;
        if (_gestureMoving.X <= _limitGestureMovingX)
            return ViewGestureType.None;
        // Otherwise the page would scroll under the same finger that moves the camera.
        Holder.SetScrollViewEnabled(false);
        return ViewGestureType.Camera;
    }
}
