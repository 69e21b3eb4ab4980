namespace Engine;

/// <summary>A touch that stays in place for a while, and the finger's movement after that.</summary>
public sealed class LongPressGesture : Gesture
{
    private readonly Listeners<Vector2> _pressed = new();
    private readonly Listeners<Touch> _held = new();
    private bool _possible;
    private Touch? _finger;

    [Authored]
    public float Seconds { get; set; } = 0.8f;

    public Observable<Vector2> Pressed => _pressed;

    /// <summary>After <see cref="Pressed"/>, emits the finger in every frame until it is lifted. A second finger cancels it.</summary>
    public Observable<Touch> Held => _held;

    private protected override void OnBegin(in Touch touch) => _possible = true;

    private protected override void OnFollow(in Touch touch, Vector2 movement, float seconds)
    {
        var isOver = touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled;
        if (_finger is not null)
        {
            _finger = isOver ? null : touch;
            _held.Emit(touch);
            return;
        }
        _possible &= movement.Length() <= DragThreshold && !isOver;
        if (!_possible || seconds < Seconds)
            return;
        _possible = false;
        _finger = touch;
        _pressed.Emit(touch.Position);
    }

    private protected override void CancelSingleFinger()
    {
        _possible = false;
        if (_finger is not { } finger)
            return;
        _finger = null;
        _held.Emit(finger with { Phase = TouchPhase.Cancelled });
    }
}
