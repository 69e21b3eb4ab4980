namespace Engine;

/// <summary>Base of the gestures. They interpret the touches that the user interface hasn't taken, and all of them see the same touches.</summary>
public abstract class Gesture : Component
{
    private Touch? _first;
    private double _began;

    private protected Gesture() { }

    /// <summary>Number of fingers that take part now.</summary>
    public int TouchCount { get; private set; }

    /// <summary>How far a finger may move and still tap or press, in pixels.</summary>
    internal static float DragThreshold => 0.02f * Math.Min(App.Screen.Width, App.Screen.Height);

    protected override void OnUpdate()
    {
        TouchCount = 0;
        var hasAnotherFinger = false;
        foreach (var touch in App.Input.TouchList)
            if (!touch.TakenByUi)
            {
                if (touch.Phase is not (TouchPhase.Ended or TouchPhase.Cancelled))
                    TouchCount++;
                if (_first is null && touch.Phase == TouchPhase.Began)
                {
                    _first = touch;
                    _began = App.Time.UnscaledNow;
                    OnBegin(touch);
                }
                else if (_first is { } first && touch.Id == first.Id)
                {
                    OnFollow(touch, touch.Position - first.Position, (float)(App.Time.UnscaledNow - _began));
                    if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled)
                        _first = null;
                }
                else
                    hasAnotherFinger = true;
            }
            else if (_first?.Id == touch.Id)
            {
                _first = null;
                CancelSingleFinger();
            }
        if (hasAnotherFinger)
            CancelSingleFinger();
    }

    protected override void OnDisable()
    {
        _first = null;
        TouchCount = 0;
        CancelSingleFinger();
    }

    /// <summary>A finger came down alone.</summary>
    private protected virtual void OnBegin(in Touch touch) { }

    /// <summary>Called every frame for that finger, with its whole movement since it came down, and the seconds since then.</summary>
    private protected virtual void OnFollow(in Touch touch, Vector2 movement, float seconds) { }

    /// <summary>Cancels gestures of one finger, because another finger is down or the component was disabled.</summary>
    private protected virtual void CancelSingleFinger() { }
}
