namespace Engine;

/// <summary>A wait that checks at every Update stage whether it is over. Cancelling ends it at once.</summary>
internal abstract class PolledWait : TaskCompletionSource, IStageWait
{
    private readonly CancellationToken _cancel;
    private readonly CancellationTokenRegistration _registration;

    protected PolledWait(CancellationToken cancel)
    {
        _cancel = cancel;
        _registration = cancel.UnsafeRegister(static wait => ((PolledWait)wait!).Cancel(), this);
    }

    protected abstract bool IsOver();

    public bool TryResume()
    {
        if (Task.IsCompleted)
            return true;
        try
        {
            if (!IsOver())
                return false;
            _registration.Dispose();
            TrySetResult();
        }
        catch (Exception error)
        {
            _registration.Dispose();
            TrySetException(error);
        }
        return true;
    }

    public void Cancel() => TrySetCanceled(_cancel);
}

/// <summary>Waits until a clock has reached a time, in microseconds.</summary>
internal sealed class DelayWait(Time time, Clock clock, long end, CancellationToken cancel) : PolledWait(cancel)
{
    protected override bool IsOver() => time.Read(clock) >= end;
}

/// <summary>Waits until a condition holds.</summary>
internal sealed class ConditionWait(Func<bool> condition, CancellationToken cancel) : PolledWait(cancel)
{
    protected override bool IsOver() => condition();
}
