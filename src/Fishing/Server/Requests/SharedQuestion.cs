namespace Tesmira.Fishing;

/// <summary>One question for all who want its answer at the same time. It is taken back when nobody waits for it any more.</summary>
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
