namespace Tesmira.Fishing;

/// <summary>Reads drags over its object, and over everything below it, as swipes. Taps still reach the buttons in it.</summary>
public class SwipeController : Component
{
    [Authored]
    private readonly float _flickSpeedThreshold = 10;

    private readonly Subject<SwipeData> _start = new();
    private readonly Subject<SwipeData> _moving = new();
    private readonly Subject<SwipeData> _end = new();
    private readonly Subject<FlickDirection> _flicked = new();
    private SwipeData _current;
    private Vector2 _startPosition;

    /// <summary>The object that a subscriber moves with the finger.</summary>
    [Authored]
    public SceneObject? SwipeContents { get; set; }

    public Observable<SwipeData> OnSwipeStartAsObservable => _start;
    public Observable<SwipeData> OnSwipeMovingAsObservable => _moving;
    public Observable<SwipeData> OnSwipeEndAsObservable => _end;
    public Observable<FlickDirection> OnFlickedAsObservable => _flicked;
    public Observable<Unit> OnTouchDownAsObservable => Owner.Watch(PointerAction.Press).AsUnitObservable();
    public Observable<Unit> OnTouchUpAsObservable => Owner.Watch(PointerAction.Release).AsUnitObservable();

    protected override void OnCreate()
    {
        Owner.On(PointerAction.BeginDrag).Subscribe(Begin).AddTo(this);
        Owner.On(PointerAction.Drag).Subscribe(pointer => _moving.OnNext(Sample(pointer.Position))).AddTo(this);
        Owner.On(PointerAction.EndDrag).Subscribe(_ => End()).AddTo(this);
    }

    private void Begin(PointerEvent pointer)
    {
        _startPosition = Sample(pointer.PressPosition).Position;
        _start.OnNext(_current with { Delta = default, Speed = 0, DeltaAngle = 0 });
    }

    private void End()
    {
        if (_current.Speed >= _flickSpeedThreshold)
            _flicked.OnNext(MultiGameSwipeController.GetFlickDirection(_current.Position - _startPosition));
        _end.OnNext(_current);
    }

    private SwipeData Sample(Vector2 screenPoint)
    {
        var position = Owner.Rect.FromScreen(screenPoint);
        var center = Owner.Rect.Area.Center;
        var delta = position - _current.Position;
        var angle = float.RadiansToDegrees(MathF.Atan2(position.Y - center.Y, position.X - center.X));
        var speed = delta.Length() / Math.Max(App.Time.Delta, 0.001f);
        _current = new SwipeData(position, delta, center, speed, angle, Rotations.Difference(_current.Angle, angle));
        return _current;
    }
}

/// <summary>The surface of a pile of cards: the top one follows the finger, and springs back unless it was swiped far enough.</summary>
public sealed class VodoSwipeHandler : SwipeController
{
    private const float StepDistance = 50;

    public bool IsSpringingBack { get; private set; }

    /// <param name="step">Receives 1 for the next card or -1 for the previous one, and the distance of the swipe.</param>
    public void TurnCards(Func<bool> canSwipe, Action<int, float> step)
    {
        var card = SwipeContents!.Rect;
        var start = 0f;
        var isSwiping = false;
        OnSwipeStartAsObservable
            .Subscribe(swipe =>
            {
                start = swipe.Position.X;
                isSwiping = canSwipe();
            })
            .AddTo(this);
        OnSwipeMovingAsObservable.Where(_ => isSwiping).Subscribe(swipe => card.Position += swipe.Delta with { Y = 0 }).AddTo(this);
        OnSwipeEndAsObservable.Where(_ => isSwiping).Subscribe(swipe => Release(start - swipe.Position.X)).AddTo(this);

        void Release(float distance)
        {
            // A card that was hidden during the swipe isn't turned.
            if (Math.Abs(distance) > StepDistance && Owner.ActiveInScene)
            {
                step(Math.Sign(distance), Math.Abs(distance));
                return;
            }
            IsSpringingBack = true;
            card.MoveTo(card.Position with { X = 0 }, 0.1f).With(Ease.OutCubic).Then(() => IsSpringingBack = false);
        }
    }
}
