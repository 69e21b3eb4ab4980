namespace Engine;

/// <summary>A timer of the <see cref="FrameClock"/>.</summary>
internal sealed class FrameTimer(AppHost host, StageWaits updates, Action run) : ITimer, IStageWait
{
    private const long Never = long.MaxValue;
    private long _due = Never;
    private long _period = Never;
    private bool _queued;

    private long Now => host.Time.Read(Clock.Scaled);

    public bool Change(TimeSpan dueTime, TimeSpan period)
    {
        var due = dueTime < TimeSpan.Zero ? Never : Now + (long)dueTime.TotalMicroseconds;
        host.Frame.RunOrPost(() =>
        {
            _due = due;
            _period = period <= TimeSpan.Zero ? Never : (long)period.TotalMicroseconds;
            if (_due != Never && !_queued)
                updates.Add(this);
            _queued |= _due != Never;
        });
        return true;
    }

    public bool TryResume()
    {
        if (_due != Never && Now < _due)
            return false;
        if (_due != Never)
        {
            // With a period shorter than a frame, it runs once a frame and does not make up for the rest.
            _due = _period == Never ? Never : Math.Max(_due + _period, Now);
            run();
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
