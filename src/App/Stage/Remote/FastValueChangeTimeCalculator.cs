namespace Tesmira.Features;

/// <summary>Measures how far apart samples arrive. Times are seconds on one clock.</summary>
public sealed class FastValueChangeTimeCalculator
{
    private const int WindowSize = 10;

    /// <summary>Whole numbers, whose running sum has no rounding errors.</summary>
    private readonly Queue<int> _milliseconds = new(WindowSize + 1);
    private long _sum;
    private double? _lastArrival;

    /// <summary>The mean of the last intervals; 0 before the second sample.</summary>
    public float ValueChangeAverageTime => _milliseconds.Count == 0 ? 0 : _sum / 1000f / _milliseconds.Count;

    /// <summary>Call it when a sample has arrived.</summary>
    public void CalculateValueChangeAverageTime(double valueTimestamp)
    {
        if (_lastArrival is { } previous)
        {
            var interval = (int)((valueTimestamp - previous) * 1000);
            _milliseconds.Enqueue(interval);
            _sum += interval - (_milliseconds.Count > WindowSize ? _milliseconds.Dequeue() : 0);
        }
        _lastArrival = valueTimestamp;
    }

    /// <summary>How much of a usual interval has passed since the last sample, up to 1.</summary>
    public float GetTimeRatioFromValueChange(double now) =>
        _lastArrival is { } arrival && _sum > 0 ? (float)Math.Clamp((now - arrival) / ValueChangeAverageTime, 0, 1) : 1;

    public void Clear()
    {
        _milliseconds.Clear();
        _sum = 0;
        _lastArrival = null;
    }
}
