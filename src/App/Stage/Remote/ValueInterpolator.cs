/*
 * Keeps the last two samples and their timing, so that frames between arrivals can be filled in.
 */
namespace Tesmira.Features;

/// <summary>Interpolates from the previous sample to the latest, over the mean interval between samples.</summary>
public sealed class ValueInterpolator<T>
    where T : struct
{
    private readonly FastValueChangeTimeCalculator _timing = new();
    private T? _previous;
    private T? _latest;

    public bool HasLatestData => _latest is not null;
    public T LatestData => _latest ?? default;

    /// <param name="now">In seconds.</param>
    public void SetLatestData(double now, T data)
    {
        _timing.CalculateValueChangeAverageTime(now);
        // Must precede the overwrite, or both ends would be the new sample.
        _previous = _latest;
        _latest = data;
    }

    /// <summary>
    /// With a mean interval of 0.2 s, 0.05 s after the latest sample gives ratio 0.25.
    /// </summary>
    public T GetLerpData(double now, Func<T, T, float, T> lerp) =>
        _previous is { } previous ? lerp(previous, LatestData, _timing.GetTimeRatioFromValueChange(now)) : LatestData;

    public void Clear()
    {
        _previous = null;
        _latest = null;
        _timing.Clear();
    }
}
