/*
 * Judges a stroke only when the finger is lifted, by its duration and the straight way from start
 * to end.
 */
namespace Engine;

/// <summary>A quick stroke; gives its direction with length 1.</summary>
public sealed class SwipeGesture : Gesture
{
    private const float Longest = 0.4f;

    private readonly Listeners<Vector2> _swiped = new();
    private bool _possible;

    public Observable<Vector2> Swiped => _swiped;

    private protected override void OnBegin(in Touch touch) => _possible = true;

    private protected override void OnFollow(in Touch touch, Vector2 way, float seconds)
    {
        // A way of (30, 40) would give (0.6, 0.8). The minimum length also keeps Normalize from
        // dividing by zero.
        if (_possible && touch.Phase == TouchPhase.Ended && seconds <= Longest && way.Length() > 4 * Tremble)
            _swiped.Emit(Vector2.Normalize(way));
    }

    private protected override void OnMore() => _possible = false;
}
