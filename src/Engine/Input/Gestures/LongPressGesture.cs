namespace Engine;

/// <summary>A touch that stays.</summary>
public sealed class LongPressGesture : Gesture
{
    private readonly Listeners<Vector2> _pressed = new();
    private bool _possible;

    [Authored]
    public float Seconds { get; set; } = 0.8f;

    public Observable<Vector2> Pressed => _pressed;

    private protected override void OnBegin(in Touch touch) => _possible = true;

    private protected override void OnFollow(in Touch touch, Vector2 way, float seconds)
    {
        _possible &= way.Length() <= Tremble && touch.Phase is not (TouchPhase.Ended or TouchPhase.Cancelled);
        if (!_possible || seconds < Seconds)
            return;
        _possible = false;
        _pressed.Emit(touch.Position);
    }

    private protected override void OnMore() => _possible = false;
}
