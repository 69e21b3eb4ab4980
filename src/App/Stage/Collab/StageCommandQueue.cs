namespace Tesmira.Features;

/// <summary>Runs the commands that change the stage, one after another. A command that fails is reported, and the next one runs.</summary>
public sealed class StageCommandQueue
{
    private readonly List<(Func<CancellationToken, Task> Run, bool IsLayout)> _waiting = [];
    private CancellationTokenSource? _running;
    private bool _isClosed;

    public bool IsIdle => _running is null;

    /// <param name="isLayout">Whether the command sets who is on stage. Of several such commands in a row only the newest runs.</param>
    public void Enqueue(Func<CancellationToken, Task> command, bool isLayout = false)
    {
        if (_isClosed)
            return;
        if (isLayout && _waiting is [.., { IsLayout: true }])
            _waiting.RemoveAt(_waiting.Count - 1);
        _waiting.Add((command, isLayout));
        if (_running is not null)
            return;
        _running = new CancellationTokenSource();
        RunAsync(_running).Forget();
    }

    /// <summary>Completes when it is the caller's turn; nothing else runs until the result is disposed.</summary>
    public async Task<IDisposable> LockAsync(CancellationToken cancellationToken)
    {
        var turn = new TaskCompletionSource<IDisposable>();
        var unlocked = new TaskCompletionSource();
        using var giveUp = cancellationToken.Register(() => turn.TrySetCanceled(cancellationToken));
        Enqueue(reset => turn.TrySetResult(Disposable.Create(unlocked.SetResult)) ? unlocked.Task.WaitAsync(reset) : Task.CompletedTask);
        using var dropped = _running?.Token.Register(() => turn.TrySetCanceled());
        return await turn.Task;
    }

    /// <summary>Cancels the running command and whoever waits for a lock, and drops the rest.</summary>
    public void Reset()
    {
        var running = _running;
        _running = null;
        _waiting.Clear();
        running?.Cancel();
    }

    /// <summary>As <see cref="Reset"/>, and ignores all later commands.</summary>
    public void Close()
    {
        _isClosed = true;
        Reset();
    }

    private async Task RunAsync(CancellationTokenSource run)
    {
        while (_running == run && _waiting is [var next, ..])
        {
            _waiting.RemoveAt(0);
            var command = next.Run(run.Token);
            // Forget reports a failure, and WhenAny waits without throwing it here again.
            command.Forget();
            await Task.WhenAny(command);
        }
        if (_running == run)
            _running = null;
    }
}
