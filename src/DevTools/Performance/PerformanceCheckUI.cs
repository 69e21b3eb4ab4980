/*
 * Prints frame timing as text columns whose rows line up, so that one row compares the same figure
 * across average, minimum and maximum. ChangeViewState decides which texts are active and whether
 * the object runs. Enabling it resets the metrics, prints empty samples and sets two due times.
 * Each update then polls the thermal state and rewrites the figures, on separate intervals.
 */
using System.Globalization;

namespace Tesmira.DevTools;

/// <summary>An overlay with the timing of the last frames: the averages alone, or with extremes, bottlenecks and thermal state.</summary>
public sealed class PerformanceCheckUI : Component
{
    private const float RefreshRate = 0.2f;
    private const float ThermalInterval = 5;

    [Authored]
    private readonly TextGraphic _avgText;

    [Authored]
    private readonly TextGraphic _minText;

    [Authored]
    private readonly TextGraphic _maxText;

    [Authored]
    private readonly TextGraphic _bottlenecks;

    [Authored]
    private readonly TextGraphic _thermalStateText;

    [Authored]
    private readonly TextGraphic _gpuFrameWarning;

    [Inject]
    private readonly PerformanceMetricsService _metrics;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    private double _refreshDue;
    private double _thermalDue;

    public enum ViewState
    {
        Hide,
        Light,
        Full,
    }

    public void ChangeViewState(ViewState state)
    {
        // Light and Hide both switch these five off. The average text is not in the list, so only
        // the line after the loop affects it.
        foreach (var text in (TextGraphic[])[_minText, _maxText, _bottlenecks, _thermalStateText, _gpuFrameWarning])
            text.Owner.Active = state == ViewState.Full;
        Owner.Active = state != ViewState.Hide;
    }

    protected override void OnEnable()
    {
        _metrics.Reset();
        // Empty samples overwrite the figures of an earlier showing, which would otherwise stay
        // until the first refresh.
        Write(default, default, default, default);
        _gpuFrameWarning.Text = DebugViewLocalizer.GetString("gpu_frame_warning_for_android");
        _refreshDue = App.Time.Now + RefreshRate;
        _thermalDue = App.Time.Now + ThermalInterval;
    }

    protected override void OnUpdate()
    {
        if (App.Time.Now >= _thermalDue)
        {
            _thermalStateText.Text = _deviceUtil.GetThermalState();
            _thermalDue = App.Time.Now + ThermalInterval;
        }
        // The thermal check stands before this return, so it does not depend on the faster
        // refresh. The next due time counts from now, so a long frame causes one refresh and no
        // catching up: due at 10.2 but reached at 10.5, the next is due at 10.7.
        if (App.Time.Now <= _refreshDue)
            return;
        Write(_metrics.SampleAverage, _metrics.SampleMin, _metrics.SampleMax, _metrics.Histogram);
        _refreshDue = App.Time.Now + RefreshRate;
    }

    private static string Column(string title, FrameTimeSample sample) =>
        string.Create(
            CultureInfo.InvariantCulture,
            $"""
            {title}
            {sample.FramesPerSecond:F1}
            {sample.FullFrameTime:F2}ms
            {sample.MainThreadCPUFrameTime:F2}ms
            {sample.RenderThreadCPUFrameTime:F2}ms
            {sample.MainThreadCPUPresentWaitTime:F2}ms
            {sample.GPUFrameTime:F2}ms
            """
        );

    private void Write(FrameTimeSample average, FrameTimeSample min, FrameTimeSample max, BottleneckHistogram shares)
    {
        _avgText.Text = Column("Avg", average);
        _minText.Text = Column("Min", min);
        _maxText.Text = Column("Max", max);
        // Trailing zeros are dropped, so 0.5 prints as 0.5 and 0.333 as 0.33, with a decimal point
        // in any culture.
        _bottlenecks.Text = FormattableString.Invariant(
            $"CPU {shares.CPU:0.##}  GPU {shares.GPU:0.##}  Present {shares.PresentLimited:0.##}  Full {shares.FullUtilization:0.##}"
        );
    }
}
