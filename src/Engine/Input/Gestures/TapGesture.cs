namespace Engine;

/// <summary>A short touch that hardly moves.</summary>
public sealed class TapGesture : Gesture
{
    private const float MaxSeconds = 0.5f;

    private readonly Listeners<Vector2> _tapped = new();
    private bool _possible;

    public Observable<Vector2> Tapped => _tapped;

    /// <summary>Whether the last tap has also ended the typing in a field.</summary>
    public bool HasEndedTyping { get; private set; }

    private protected override void OnBegin(in Touch touch)
    {
        _possible = true;
        HasEndedTyping = App.Ui.HasPressEndedTyping;
    }

    private protected override void OnFollow(in Touch touch, Vector2 movement, float seconds)
    {
        _possible &= movement.Length() <= DragThreshold && seconds <= MaxSeconds;
        if (_possible && touch.Phase == TouchPhase.Ended)
            _tapped.Emit(touch.Position);
    }

    private protected override void CancelSingleFinger() => _possible = false;
}
