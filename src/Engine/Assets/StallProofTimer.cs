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
    private readonly Timer _timer;
    private readonly Lock _counting = new();
    private int _passedParts;
    private bool _isOver;

    public StallProofTimer(TimeSpan time, Action end)
    {
        _part = time / Parts;
        _end = end;
        _timer = new Timer(_ => _counter.Post(_ => Count(), null));
        _timer.Change(_part, Timeout.InfiniteTimeSpan);
    }

    public void Restart() => _passedParts = 0;

    public void Dispose()
    {
        lock (_counting)
            _isOver = true;
        _timer.Dispose();
    }

    private void Count()
    {
        lock (_counting)
        {
            if (_isOver)
                return;
            _passedParts++;
            if (_passedParts >= Parts)
                _end();
            else
                _timer.Change(_part, Timeout.InfiniteTimeSpan);
        }
    }
}
