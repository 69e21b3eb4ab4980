/*
 * Time here is the system's time plus counters that Move changes: one offset for the date, and one
 * for timestamps that never goes down. Each armed timer is in a shared set and wraps a one-shot
 * system timer. Move changes the counters, then has the armed timers work out their remaining wait
 * anew. The counters, the set and the timers' due times change under one lock, which a thread may
 * enter again while it holds it, as Fire does when it calls Change.
 */
using System.Globalization;

namespace Tesmira.LocalServers;

/// <summary>
/// The servers' only clock, which they get as a <see cref="TimeProvider"/>. It runs like the system's, and "clock +1d" or
/// "clock 2030-01-01T12:00Z" moves it. Timers and delays made with it come due when it is moved past them.
/// </summary>
internal sealed class ServerClock : TimeProvider, IFeature
{
    private readonly Lock _lock = new();
    /// <summary>
    /// Holds just the armed timers: being in the set is what allows a timer to fire.
    /// </summary>
    private readonly HashSet<ClockTimer> _timers = [];
    private long _offsetTicks;

    /// <summary>Only moves into the future count here, since a stopwatch never runs backwards.</summary>
    private long _skippedTicks;

    /// <summary>
    /// One timestamp unit is one TimeSpan tick, so due times can be added and subtracted without
    /// conversion.
    /// </summary>
    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public void Map(Routes routes) => routes.Commands.Add("clock", (string time) => Move(ReadMove(time)));

    public override DateTimeOffset GetUtcNow() => System.GetUtcNow().AddTicks(Volatile.Read(ref _offsetTicks));

    public override long GetTimestamp() => System.GetElapsedTime(0).Ticks + Volatile.Read(ref _skippedTicks);

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var timer = new ClockTimer(this, callback, state);
        timer.Change(dueTime, period);
        return timer;
    }

    public void Move(TimeSpan by)
    {
        lock (_lock)
        {
            // "+1d" adds 864,000,000,000 ticks to both counters. "-2h" lowers the date alone, so
            // the waits of timers stay as they were.
            Interlocked.Add(ref _offsetTicks, by.Ticks);
            Interlocked.Add(ref _skippedTicks, Math.Max(0, by.Ticks));
            foreach (var timer in _timers)
                timer.Schedule();
        }
    }

    private TimeSpan ReadMove(string text)
    {
        var unit = text[^1] switch
        {
            's' => TimeSpan.FromSeconds(1),
            'm' => TimeSpan.FromMinutes(1),
            'h' => TimeSpan.FromHours(1),
            'd' => TimeSpan.FromDays(1),
            _ => TimeSpan.Zero,
        };
        // "+1d" gives 1 times a day. A count beyond the range of a short, such as "+40000s", is
        // not taken as a move.
        if (text[0] is '+' or '-' && unit > TimeSpan.Zero && short.TryParse(text[..^1], out var count))
            return count * unit;
        // A moment without an offset is read as UTC; one in the past gives a negative move.
        if (DateTimeOffset.TryParse(text, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal, out var moment))
            return moment - GetUtcNow();
        throw new RefusedException(ErrorCode.NotUnderstood, $"The clock takes +30s, +5m, -2h, +1d or 2030-01-01T12:00Z, not {text}.");
    }

    private sealed class ClockTimer : ITimer
    {
        private readonly ServerClock _clock;
        private readonly ITimer _timer;
        private long _due;
        private TimeSpan _period;
        private bool _isDisposed;

        public ClockTimer(ServerClock clock, TimerCallback callback, object? state)
        {
            _clock = clock;
            // The period stays out of the system timer, which would not follow moves; Fire arms
            // the next round instead.
            _timer = System.CreateTimer(_ => Fire(callback, state), null, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        }

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            lock (_clock._lock)
            {
                _clock._timers.Remove(this);
                if (_isDisposed || dueTime == Timeout.InfiniteTimeSpan)
                    return !_isDisposed;
                _due = _clock.GetTimestamp() + dueTime.Ticks;
                _period = period;
                _clock._timers.Add(this);
                Schedule();
                return true;
            }
        }

        /// <summary>
        /// A timer due in 1 h has -23 h left after "+1d", which becomes 0, so it fires at once.
        /// </summary>
        public void Schedule() => _timer.Change(TimeSpan.FromTicks(Math.Max(0, _due - _clock.GetTimestamp())), Timeout.InfiniteTimeSpan);

        public void Dispose()
        {
            lock (_clock._lock)
            {
                _isDisposed = true;
                _clock._timers.Remove(this);
                _timer.Dispose();
            }
        }

        public ValueTask DisposeAsync()
        {
            Dispose();
            return default;
        }

        private void Fire(TimerCallback callback, object? state)
        {
            lock (_clock._lock)
            {
                // The system timer may already have fired when Change or Dispose took this one out
                // of the set.
                if (!_clock._timers.Contains(this))
                    return;
                // The next round counts from now, so a timer of one minute fires once after a move
                // of a day, not 1440 times.
                Change(_period > TimeSpan.Zero ? _period : Timeout.InfiniteTimeSpan, _period);
            }
            // Runs outside the lock, so a slow callback does not hold up the clock or other
            // timers.
            callback(state);
        }
    }
}
