using System.Diagnostics;

namespace Engine;

/// <summary>The scaled clock for stream operators that take time. Its timers fire in the Update stage, like everything that awaits it.</summary>
internal sealed class FrameClock(AppHost host, StageWaits updates) : TimeProvider
{
    private static readonly long TicksPerMicrosecond = Stopwatch.Frequency / 1_000_000;
    private readonly DateTimeOffset _start = System.GetUtcNow();

    public override DateTimeOffset GetUtcNow() => _start.AddSeconds(host.Time.Now);

    public override long GetTimestamp() => host.Time.Read(Clock.Scaled) * TicksPerMicrosecond;

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var timer = new FrameTimer(host, updates, () => callback(state));
        timer.Change(dueTime, period);
        return timer;
    }
}
