namespace Tesmira.Worlds;

/// <summary>Turns a swipe across the room into the direction in which the build camera moves.</summary>
public sealed class RoomSwipeController : Component
{
    private readonly Subject<Vector2> _onDirection = new();

    /// <summary>How long a swipe must be, as a share of the screen's width.</summary>
    [Authored]
    private readonly float _swipeChangeLimit = 0.18f;

    private Vector2? _start;

    /// <summary>Called in every frame of a touch. Once it returns false, that touch is no swipe.</summary>
    public Func<bool> IsSwipeAble { get; set; } = static () => false;

    /// <summary>A swipe to the left or downwards is positive.</summary>
    public Observable<Vector2> OnSwipeEndDirection => _onDirection;

    protected override void OnUpdate()
    {
        if (App.Input.Touches is not [{ TakenByUi: false } touch] || !IsSwipeAble())
            _start = null;
        else if (touch.Phase == TouchPhase.Began)
            _start = touch.Position;
        else if (
            touch.Phase == TouchPhase.Ended
            && _start - touch.Position is { } swipe
            && Math.Max(MathF.Abs(swipe.X), MathF.Abs(swipe.Y)) > _swipeChangeLimit * App.Screen.ColumnWidth
        )
            _onDirection.OnNext(MathF.Abs(swipe.X) >= MathF.Abs(swipe.Y) ? new(MathF.Sign(swipe.X), 0) : new(0, MathF.Sign(swipe.Y)));
    }
}
