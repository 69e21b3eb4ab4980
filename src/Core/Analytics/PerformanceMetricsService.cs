/*
 * Feeds the cost of each frame to a FrameTimingUpdater, whose statistics it exposes, and logs a
 * PerformanceKpi at intervals. Tick must run once per frame: it updates the statistics, then
 * advances the clock that leads to Report.
 */
namespace Tesmira.Core;

/// <summary>Measures every frame, and reports once a minute while the remote configuration enables that.</summary>
public sealed class PerformanceMetricsService(
    EventLogger eventLogger,
    AppDataHolder appDataHolder,
    WebSocketServiceListService webSockets,
    IDeviceUtil deviceUtil
) : ITick
{
    private const float SendIntervalSecond = 60;

    private readonly FrameTimingUpdater _frameTimingUpdater = new();
    private (long Sent, long Received) _reportedTraffic;
    private float _time;

    public FrameTimeSample SampleAverage => _frameTimingUpdater.SampleAverage;
    public FrameTimeSample SampleMin => _frameTimingUpdater.SampleMin;
    public FrameTimeSample SampleMax => _frameTimingUpdater.SampleMax;
    public BottleneckHistogram Histogram => _frameTimingUpdater.Histogram;

    /// <summary>
    /// Clears the frame history only; the time and traffic counted towards the next report go on.
    /// </summary>
    public void Reset() => _frameTimingUpdater.Reset();

    public void Tick()
    {
        // Runs before the configuration check, so the statistics stay current while reporting is
        // disabled.
        _frameTimingUpdater.UpdateFrameTiming(App.Time.LastCost);
        if (!appDataHolder.RemoteConfig.CurrentValue.AvailablePerformanceMonitoringLog)
            return;
        _time += App.Time.Delta;
        if (_time >= SendIntervalSecond)
            Report();
    }

    private void Report()
    {
        var traffic = webSockets.GetTotalTraffic();
        // The totals only grow into a rate by subtracting the last reported ones: 600,000 new
        // bytes in 60 seconds give 10,000 per second. The divisor is never 0, as Tick calls this
        // only from 60 seconds on.
        var sent = (traffic.Sent - _reportedTraffic.Sent) / _time;
        var received = (traffic.Received - _reportedTraffic.Received) / _time;
        // Passing false reads the heap size without waiting for a garbage collection.
        var kpi = new PerformanceKpi(SampleAverage, GC.GetTotalMemory(false), Environment.WorkingSet, sent, received, deviceUtil.GetThermalState());
        eventLogger.Log(EventLogs.PerformanceKpi, kpi);
        _reportedTraffic = traffic;
        _time = 0;
    }
}
