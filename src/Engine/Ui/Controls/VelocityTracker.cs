namespace Engine;

/// <summary>Measures a finger's speed in its last tenth of a second, so that content isn't flung when the finger rested before it left.</summary>
internal sealed class VelocityTracker
{
    private const double SampleSeconds = 0.1;

    /// <summary>In seconds. A finger that hasn't moved for this long is resting.</summary>
    private const double RestSeconds = 0.05;

    private readonly (double Time, Vector2 Point)[] _samples = new (double, Vector2)[32];
    private int _count;

    private (double Time, Vector2 Point) Last => _samples[(_count - 1) % _samples.Length];

    public void Start() => _count = 0;

    public void Add(double time, Vector2 point)
    {
        if (_count == 0 || point != Last.Point)
            _samples[_count++ % _samples.Length] = (time, point);
    }

    /// <summary>In units per second.</summary>
    public Vector2 VelocityAt(double time)
    {
        if (_count == 0 || time - Last.Time > RestSeconds)
            return default;
        var first = Last;
        for (var i = _count - 1; i >= Math.Max(0, _count - _samples.Length) && Last.Time - _samples[i % _samples.Length].Time <= SampleSeconds; i--)
            first = _samples[i % _samples.Length];
        var seconds = (float)(Last.Time - first.Time);
        return seconds > 0 ? (Last.Point - first.Point) / seconds : default;
    }
}
