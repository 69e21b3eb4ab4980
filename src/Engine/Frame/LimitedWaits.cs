namespace Engine;

/// <summary>Waits for tasks that may take too long.</summary>
public static class LimitedWaits
{
    /// <summary>
    /// Waits until the task has ended, for at most this many seconds. Returns whether it has; a failure stays with the task. A task that is late
    /// goes on: cancel, await or <see cref="UnawaitedTasks.Forget(Task)"/> it.
    /// </summary>
    public static async Task<bool> Within(this Task task, float seconds, CancellationToken cancel = default)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        var limit = App.Frame.Delay(seconds, end.Token);
        if (await Task.WhenAny(task, limit) == task)
        {
            end.Cancel();
            return true;
        }
        await limit; // throws if it was cancelled
        return false;
    }
}
