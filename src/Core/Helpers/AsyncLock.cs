namespace Tesmira.Core;

/// <summary>
/// Lets one piece of work run at a time. The lock is released however the work ends, and at the latest when its token is
/// cancelled, so that work which never ends doesn't block others after its window has closed.
/// </summary>
/// <param name="timeoutSeconds">After this time work is cancelled with a <see cref="TimeoutException"/>, for queues that must not get stuck.</param>
public sealed class AsyncLock(float timeoutSeconds = float.PositiveInfinity)
{
    private readonly SemaphoreSlim _semaphore = new(1);

    public bool IsTaken => _semaphore.CurrentCount == 0;

    /// <summary>Runs the work unless other work holds the lock, such as after a second tap. Returns whether it ran.</summary>
    public async Task<bool> TryRunAsync(Func<CancellationToken, Task> work, CancellationToken cancellationToken)
    {
        if (!_semaphore.Wait(0, CancellationToken.None))
            return false;
        await FinishAsync(work, cancellationToken);
        return true;
    }

    /// <summary>The same for work with a result. Returns the default if other work holds the lock.</summary>
    public async Task<T?> TryGetAsync<T>(Func<CancellationToken, Task<T>> work, CancellationToken cancellationToken)
    {
        T? result = default;
        await TryRunAsync(
            async cancel =>
            {
                result = await work(cancel);
            },
            cancellationToken
        );
        return result;
    }

    /// <summary>Runs the work after all earlier work has ended.</summary>
    public async Task RunAsync(Func<CancellationToken, Task> work, CancellationToken cancellationToken)
    {
        await _semaphore.WaitAsync(cancellationToken);
        await FinishAsync(work, cancellationToken);
    }

    private async Task FinishAsync(Func<CancellationToken, Task> work, CancellationToken cancellationToken)
    {
        try
        {
            // The token may have been cancelled just as the lock became free.
            cancellationToken.ThrowIfCancellationRequested();
            if (float.IsInfinity(timeoutSeconds))
                await work(cancellationToken).WaitAsync(cancellationToken);
            else
                await Timeouts.WaitAsync(work, timeoutSeconds, cancellationToken);
        }
        finally
        {
            _semaphore.Release();
        }
    }
}
