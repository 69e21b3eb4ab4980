namespace Tesmira.Features;

/// <summary>Measures the mean interval at which a value arrives, and how much of it has passed since the last value.</summary>
public sealed class ValueChangeTimeCalculator
{
    private const int ValueChangeIntervalCount = 5;
    private readonly Queue<long> _intervals = new();
    private double? _lastChange;

    /// <summary>In milliseconds; 0 until it is known.</summary>
    public long ValueChangeAverageTime { get; private set; }

    /// <summary>In seconds; the owner adds each frame's time.</summary>
    public float ElapseTimeFromDataChange { get; set; }

    /// <summary>Call it when a new value has arrived.</summary>
    public void CalculateValueChangeAverageTime()
    {
        var now = App.Time.Real;
        _intervals.Enqueue((long)((now - (_lastChange ?? now)) * 1000));
        if (_intervals.Count > ValueChangeIntervalCount)
            _intervals.Dequeue();
        ValueChangeAverageTime = _intervals.Sum() / _intervals.Count;
        ElapseTimeFromDataChange = 0;
        _lastChange = now;
    }

    public float GetTimeRatioFromValueChange() =>
        ValueChangeAverageTime == 0 ? 0 : Math.Min(ElapseTimeFromDataChange * 1000 / ValueChangeAverageTime, 1);
}
