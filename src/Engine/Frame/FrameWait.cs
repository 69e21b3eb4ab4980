using System.Threading.Tasks.Sources;

namespace Engine;

/// <summary>
/// The wait behind a <see cref="ValueTask"/> of the frame. It goes back to its pool when the awaiting code has taken the
/// result, so that waiting every frame allocates nothing.
/// </summary>
internal sealed class FrameWait(Stack<FrameWait> pool, Time time) : IStageWait, IValueTaskSource
{
    private Action<object?>? _continue;
    private object? _state;
    private CancellationToken _cancel;
    private int _firstFrame;

    /// <summary>Counts the uses, so that a task that was awaited notices when this wait serves another.</summary>
    private short _version;
    private bool _due;

    public ValueTask Start(int firstFrame, CancellationToken cancel)
    {
        _firstFrame = firstFrame;
        _cancel = cancel;
        return new ValueTask(this, _version);
    }

    public bool TryResume()
    {
        if (time.FrameCount < _firstFrame && !_cancel.IsCancellationRequested)
            return false;
        _due = true;
        _continue?.Invoke(_state);
        return true;
    }

    public void Cancel()
    {
        _cancel = new CancellationToken(canceled: true);
        TryResume();
    }

    public ValueTaskSourceStatus GetStatus(short token)
    {
        Check(token);
        return !_due ? ValueTaskSourceStatus.Pending
            : _cancel.IsCancellationRequested ? ValueTaskSourceStatus.Canceled
            : ValueTaskSourceStatus.Succeeded;
    }

    public void OnCompleted(Action<object?> continuation, object? state, short token, ValueTaskSourceOnCompletedFlags flags)
    {
        Check(token);
        _continue = continuation;
        _state = state;
    }

    public void GetResult(short token)
    {
        Check(token);
        if (!_due)
            throw new InvalidOperationException("The stage has not come yet: await the task instead of blocking on it.");
        var cancel = _cancel;
        _continue = null;
        _state = null;
        _cancel = default;
        _due = false;
        _version++;
        pool.Push(this);
        cancel.ThrowIfCancellationRequested();
    }

    private void Check(short token)
    {
        if (token != _version)
            throw new InvalidOperationException("This task was awaited already. Await it once, or keep it as a Task with AsTask().");
    }
}
