using System.Collections.Concurrent;

namespace Engine;

/// <summary>
/// Brings work of other threads to the main one, at the Begin stage. While it is the thread's context, awaiting code
/// resumes inside the call that completes the task.
/// </summary>
internal sealed class MainThread(Log log) : SynchronizationContext
{
    private readonly ConcurrentQueue<(SendOrPostCallback Run, object? State)> _posted = new();
    private readonly int _id = Environment.CurrentManagedThreadId;

    public bool IsCurrent => Environment.CurrentManagedThreadId == _id;

    public override SynchronizationContext CreateCopy() => this;

    public override void Post(SendOrPostCallback callback, object? state) => _posted.Enqueue((callback, state));

    public override void Send(SendOrPostCallback callback, object? state)
    {
        if (IsCurrent)
        {
            callback(state);
            return;
        }
        var done = new TaskCompletionSource();
        Post(
            _ =>
            {
                try
                {
                    callback(state);
                    done.SetResult();
                }
                catch (Exception error)
                {
                    done.SetException(error);
                }
            },
            null
        );
        done.Task.GetAwaiter().GetResult();
    }

    /// <summary>Runs what was posted before this call; what that posts waits for the next one.</summary>
    public void RunPosted()
    {
        for (var left = _posted.Count; left > 0 && _posted.TryDequeue(out var work); left--)
        {
            try
            {
                work.Run(work.State);
            }
            catch (Exception error)
            {
                log.Error(error);
            }
        }
    }
}
