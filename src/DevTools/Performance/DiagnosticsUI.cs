/*
 * Writes performance figures to an overlay while it is enabled. OnEnable sets up three intervals,
 * OnUpdate steps each of them on every frame, and an interval that is due calls its update method
 * with the frames and seconds since its last call. Rates are computed from those measured values,
 * not from the nominal interval.
 */
using System.Diagnostics;
using static System.FormattableString;

namespace Tesmira.DevTools;

/// <summary>An overlay with the frame rate, memory, websocket traffic and thermal state, each written at its own interval.</summary>
public sealed class DiagnosticsUI : Component
{
    [Authored]
    private readonly TextGraphic _fpsLabel;

    [Authored]
    private readonly TextGraphic _ramUsageLabel;

    [Authored]
    private readonly TextGraphic _monoRamUsageLabel;

    [Authored]
    private readonly TextGraphic _networkInLabel;

    [Authored]
    private readonly TextGraphic _networkOutLabel;

    [Authored]
    private readonly TextGraphic _thermalStateLabel;

    [Inject]
    private readonly WebSocketServiceListService _webSockets;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    private Interval[] _intervals = [];
    /// <summary>
    /// Totals at the last network update, from which the next one takes its difference.
    /// </summary>
    private (long Sent, long Received) _traffic;

    /// <summary>
    /// Units are decimal: 1500 gives 1.5KB/s and 2500000 gives 2.5MB/s.
    /// </summary>
    internal static string RateText(float bytesPerSecond) =>
        bytesPerSecond switch
        {
            >= 1e6f => Invariant($"{bytesPerSecond / 1e6f:F1}MB/s"),
            >= 1e3f => Invariant($"{bytesPerSecond / 1e3f:F1}KB/s"),
            _ => Invariant($"{bytesPerSecond:F1}B/s"),
        };

    protected override void OnEnable()
    {
        // Baseline and intervals start afresh at each enabling, so traffic and time from while the
        // overlay was off do not distort the first figures.
        _traffic = _webSockets.GetTotalTraffic();
        _intervals =
        [
            new(0.5f, UpdateFpsAndMemory),
            new(1, UpdateNetworkInOut),
            new(5, (_, _) => _thermalStateLabel.Text = _deviceUtil.GetThermalState()),
        ];
    }

    protected override void OnUpdate()
    {
        foreach (var interval in _intervals)
            interval.Step();
    }

    private void UpdateFpsAndMemory(int frames, float seconds)
    {
        // A new object each time, because a Process keeps the memory values it has read until it
        // is refreshed.
        using var process = Process.GetCurrentProcess();
        _fpsLabel.Text = Invariant($"{frames / seconds:0.0}");
        // Shifting by 20 turns bytes into whole mebibytes, current before peak: 209715200 shows as
        // 200.
        _ramUsageLabel.Text = $"{process.WorkingSet64 >> 20}/{process.PeakWorkingSet64 >> 20}";
        _monoRamUsageLabel.Text = $"{GC.GetTotalMemory(false) >> 20}/{GC.GetGCMemoryInfo().TotalCommittedBytes >> 20}";
    }

    private void UpdateNetworkInOut(int frames, float seconds)
    {
        var before = _traffic;
        _traffic = _webSockets.GetTotalTraffic();
        _networkInLabel.Text = RateText((_traffic.Received - before.Received) / seconds);
        _networkOutLabel.Text = RateText((_traffic.Sent - before.Sent) / seconds);
    }

    /// <summary>Calls the action at an interval, with the frames and the real seconds that have passed.</summary>
    private sealed class Interval(float seconds, Action<int, float> action)
    {
        private double _start = App.Time.Real;
        private int _frames;

        public void Step()
        {
            // Counted before the check, so the frame that completes the interval is included: 30
            // frames in 0.5 seconds show as 60.0.
            _frames++;
            var frames = _frames;
            var elapsed = (float)(App.Time.Real - _start);
            if (elapsed < seconds)
                return;
            _frames = 0;
            // Starts again from now instead of adding the interval, so one long frame causes one
            // call and no burst to catch up.
            _start = App.Time.Real;
            action(frames, elapsed);
        }
    }
}
