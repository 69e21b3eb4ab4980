namespace Engine;

/// <summary>A short touch that hardly moves. One that ends the typing in a field only does that.</summary>
public sealed class TapGesture : Gesture
{
    private const float MaxSeconds = 0.5f;

    private readonly Listeners<Vector2> _tapped = new();
    private bool _possible;

    public Observable<Vector2> Tapped => _tapped;

    private protected override void OnBegin(in Touch touch) => _possible = !App.Ui.HasPressEndedTyping;

    private protected override void OnFollow(in Touch touch, Vector2 movement, float seconds)
    {
        _possible &= movement.Length() <= DragThreshold && seconds <= MaxSeconds;
        if (_possible && touch.Phase == TouchPhase.Ended)
            _tapped.Emit(touch.Position);
    }

    private protected override void CancelSingleFinger() => _possible = false;
}
