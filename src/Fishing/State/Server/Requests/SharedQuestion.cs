namespace Tesmira.Fishing;

/// <summary>Asks one question for all callers that need its answer at the same time, and cancels it when none waits any more.</summary>
internal sealed class SharedQuestion(Func<CancellationToken, Task<bool>> ask)
{
    private CancellationTokenSource _cancellation = new();
    private Task<bool>? _answer;
    private int _waitingCount;

    public async Task<bool> Ask(CancellationToken cancel)
    {
        if (_waitingCount == 0)
        {
            _cancellation = new();
            _answer = ask(_cancellation.Token);
        }
        _waitingCount++;
        try
        {
            return await _answer!.WaitAsync(cancel);
        }
        finally
        {
            _waitingCount--;
            if (_waitingCount == 0)
                _cancellation.Cancel();
        }
    }
}
