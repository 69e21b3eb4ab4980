namespace Tesmira.Fishing;

/// <summary>Asks one question for all callers that need its answer at the same time, and cancels it when none waits any more.</summary>
internal sealed class SharedQuestion(Func<CancellationToken, Task<bool>> ask)
{
    private CancellationTokenSource _withdrawal = new();
    private Task<bool>? _answer;
    private int _waiting;

    public async Task<bool> Ask(CancellationToken cancel)
    {
        if (_waiting == 0)
        {
            _withdrawal = new();
            _answer = ask(_withdrawal.Token);
        }
        _waiting++;
        try
        {
            return await _answer!.WaitAsync(cancel);
        }
        finally
        {
            _waiting--;
            if (_waiting == 0)
                _withdrawal.Cancel();
        }
    }
}
