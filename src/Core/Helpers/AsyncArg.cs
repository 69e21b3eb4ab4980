namespace Tesmira.Core;

/// <summary>A question put on a stream: whoever handles it answers, and the asker awaits the answer.</summary>
public readonly struct AsyncArg<T>(CancellationToken cancellationToken)
{
    private readonly TaskCompletionSource<T> _answer = new();

    public CancellationToken CancellationToken { get; } = cancellationToken;

    public void Answer(T answer) => _answer.TrySetResult(answer);

    public Task<T> WaitAsync() => _answer.Task.WaitAsync(CancellationToken);
}
