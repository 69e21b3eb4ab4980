namespace Engine;

/// <summary>
/// A timeout that does not count time in which this program was frozen. It is counted in equal parts by the thread that created the timer:
/// however long that thread is busy or the computer sleeps, only one part passes.
/// </summary>
public sealed class StallProofTimer : IDisposable
{
    private const int Parts = 8;

    private readonly TimeSpan _part;
    private readonly Action _end;
    private readonly SynchronizationContext _counter = SynchronizationContext.Current ?? new SynchronizationContext();
    private readonly Timer _clock;
    private readonly Lock _counting = new();
    private int _passed;
    private bool _isOver;

    public StallProofTimer(TimeSpan time, Action end)
    {
        _part = time / Parts;
        _end = end;
        _clock = new Timer(_ => _counter.Post(_ => Count(), null));
        _clock.Change(_part, Timeout.InfiniteTimeSpan);
    }

    public void Restart() => _passed = 0;

    public void Dispose()
    {
        lock (_counting)
            _isOver = true;
        _clock.Dispose();
    }

    private void Count()
    {
        lock (_counting)
        {
            if (_isOver)
                return;
            _passed++;
            if (_passed >= Parts)
                _end();
            else
                _clock.Change(_part, Timeout.InfiniteTimeSpan);
        }
    }
}
