using System.Diagnostics;

namespace Engine;

/// <summary>The scaled clock for stream operators that take time. Its timers run at the Update stage, among the waits.</summary>
internal sealed class FrameClock(AppHost host, StageWaits updates) : TimeProvider
{
    private static readonly long TicksOfMicrosecond = Stopwatch.Frequency / 1_000_000;
    private readonly DateTimeOffset _start = System.GetUtcNow();

    public override DateTimeOffset GetUtcNow() => _start.AddSeconds(host.Time.Now);

    public override long GetTimestamp() => Now * TicksOfMicrosecond;

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var timer = new FrameTimer(this, callback, state);
        timer.Change(dueTime, period);
        return timer;
    }

    private long Now => host.Time.Read(Clock.Scaled);

    private sealed class FrameTimer(FrameClock clock, TimerCallback callback, object? state) : ITimer, IStageWait
    {
        private const long Never = long.MaxValue;
        private long _due = Never;
        private long _period = Never;
        private bool _queued;

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            if (!clock.OnMainThread)
            {
                clock.Post(() => Change(dueTime, period));
                return true;
            }
            _due = dueTime < TimeSpan.Zero ? Never : clock.Now + (long)dueTime.TotalMicroseconds;
            _period = period <= TimeSpan.Zero ? Never : (long)period.TotalMicroseconds;
            if (_due != Never && !_queued)
                clock.Queue(this);
            _queued |= _due != Never;
            return true;
        }

        public bool TryResume()
        {
            if (_due != Never && clock.Now < _due)
                return false;
            if (_due != Never)
            {
                // A period shorter than a frame does not pile up.
                _due = _period == Never ? Never : Math.Max(_due + _period, clock.Now);
                callback(state);
            }
            _queued = _due != Never;
            return !_queued;
        }

        public void Cancel() => Dispose();

        public void Dispose() => _due = Never;

        public ValueTask DisposeAsync()
        {
            Dispose();
            return default;
        }
    }

    private bool OnMainThread => host.OnMainThread;

    private void Post(Action action) => host.Frame.Post(action);

    private void Queue(IStageWait timer) => updates.Add(timer);
}
