namespace Tesmira.Core;

/// <summary>What limits the frame rate.</summary>
public enum PerformanceBottleneck
{
    Indeterminate,
    PresentLimited,
    CPU,
    GPU,
    FullUtilization,
}

/// <summary>The share of recent frames with each bottleneck, from 0 to 1. Indeterminate frames count for none.</summary>
public readonly record struct BottleneckHistogram(float PresentLimited, float CPU, float GPU, float FullUtilization);

/// <summary>Statistics of the last frames. Runs every frame and allocates nothing.</summary>
public sealed class FrameTimingUpdater
{
    private const int MeasureCount = 6;

    /// <summary>A thread, or the GPU, limits the frame rate if it is busy for more than this share of a frame.</summary>
    private const float BusyShare = 0.8f;

    /// <summary>A frame that waits longer than this for the display, in milliseconds, is limited by it.</summary>
    private const float NoticeableWait = 0.5f;

    private readonly Queue<FrameTimeSample> _samples = new(30);
    private readonly Queue<PerformanceBottleneck> _bottlenecks = new(60);

    public int SampleHistorySize { get; set; } = 30;
    public int BottleneckHistorySize { get; set; } = 60;

    /// <summary>The average of each measure, over the frames in which it was above 0.</summary>
    public FrameTimeSample SampleAverage { get; private set; }
    public FrameTimeSample SampleMin { get; private set; }
    public FrameTimeSample SampleMax { get; private set; }
    public BottleneckHistogram Histogram { get; private set; }

    public static PerformanceBottleneck DetermineBottleneck(FrameTimeSample sample)
    {
        var (_, full, main, wait, render, gpu) = sample;
        var limit = BusyShare * full;
        var areThreadsIdle = main < limit && render < limit;
        return gpu == 0 || main == 0 ? PerformanceBottleneck.Indeterminate
            : gpu > limit && areThreadsIdle ? PerformanceBottleneck.GPU
            : gpu >= limit ? PerformanceBottleneck.FullUtilization
            : main > limit || render > limit ? PerformanceBottleneck.CPU
            : areThreadsIdle && wait > NoticeableWait ? PerformanceBottleneck.PresentLimited
            : PerformanceBottleneck.FullUtilization;
    }

    /// <summary>The engine renders on the main thread, so the render thread's time is always 0.</summary>
    public void UpdateFrameTiming(FrameCost cost)
    {
        var full = (float)cost.Total * 1000;
        var sample = new FrameTimeSample(
            full > 0 ? 1000 / full : 0,
            full,
            (float)cost.Work * 1000,
            (float)cost.Wait * 1000,
            0,
            (float)cost.Graphics * 1000
        );
        Append(_samples, sample, SampleHistorySize);
        ComputeAggregateValues();
        Append(_bottlenecks, DetermineBottleneck(SampleAverage), BottleneckHistorySize);
        Histogram = new(
            ShareOf(PerformanceBottleneck.PresentLimited),
            ShareOf(PerformanceBottleneck.CPU),
            ShareOf(PerformanceBottleneck.GPU),
            ShareOf(PerformanceBottleneck.FullUtilization)
        );
    }

    /// <summary>The aggregates stay until the next frame.</summary>
    public void Reset()
    {
        _samples.Clear();
        _bottlenecks.Clear();
        Histogram = default;
    }

    private static void Append<T>(Queue<T> history, T value, int size)
    {
        while (history.Count >= Math.Max(size, 1))
            history.Dequeue();
        history.Enqueue(value);
    }

    private static FrameTimeSample SampleOf(Span<float> values) => new(values[0], values[1], values[2], values[3], values[4], values[5]);

    private void ComputeAggregateValues()
    {
        Span<float> average = stackalloc float[MeasureCount];
        Span<float> min = stackalloc float[MeasureCount];
        Span<float> max = stackalloc float[MeasureCount];
        Span<int> count = stackalloc int[MeasureCount];
        foreach (var (rate, full, main, wait, render, gpu) in _samples)
        {
            ReadOnlySpan<float> values = [rate, full, main, wait, render, gpu];
            for (var i = 0; i < MeasureCount; i++)
                if (values[i] > 0)
                {
                    min[i] = count[i] == 0 ? values[i] : Math.Min(min[i], values[i]);
                    max[i] = Math.Max(max[i], values[i]);
                    average[i] += (values[i] - average[i]) / ++count[i];
                }
        }
        SampleAverage = SampleOf(average);
        SampleMin = SampleOf(min);
        SampleMax = SampleOf(max);
    }

    private float ShareOf(PerformanceBottleneck kind)
    {
        var count = 0f;
        foreach (var bottleneck in _bottlenecks)
            count += bottleneck == kind ? 1 : 0;
        return count / _bottlenecks.Count;
    }
}
