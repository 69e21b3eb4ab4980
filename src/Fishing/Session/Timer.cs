/*
 * Adds up the frame times while enabled, reports the sum each frame, and completes once it exceeds
 * the target. Pausing keeps the time already counted; StartTimer sets it back to zero.
 */
namespace Tesmira.Fishing;

/// <summary>Counts up to a time frame by frame, and calls out the last seconds.</summary>
public sealed class Timer : Component
{
    private float _timer;
    private float _target;

    /// <summary>With the seconds that have passed.</summary>
    public event Action<float>? OnUpdateEvent;
    public event Action<int>? CountDownEvent;
    public event Action? CompleteEvent;

    public int CountDownStartTime { get; set; }
    public bool IsEnabled { get; private set; }

    public void StartTimer(float time)
    {
        _timer = 0;
        _target = time;
        IsEnabled = true;
    }

    public void Pause() => IsEnabled = false;

    public void Resume() => IsEnabled = true;

    public void OnComplete()
    {
        // Disabled before the event, so that a handler may start the timer again.
        IsEnabled = false;
        CompleteEvent?.Invoke();
    }

    protected override void OnUpdate()
    {
        if (!IsEnabled)
            return;
        var before = _timer;
        _timer += App.Time.Delta;
        OnUpdateEvent?.Invoke(_timer);
        // Fires when the whole seconds left change, and names the second just finished. With a
        // start time of 5, going from 4.02 to 3.98 seconds left calls out 4.
        if (_target - _timer < CountDownStartTime && (int)(_target - before) != (int)(_target - _timer))
            CountDownEvent?.Invoke((int)(_target - before));
        if (_timer > _target)
            OnComplete();
    }
}
