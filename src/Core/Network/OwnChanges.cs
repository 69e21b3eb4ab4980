namespace Tesmira.Core;

/// <summary>
/// Keeps a late answer from taking back what the user has changed since it was asked for. For a state that is read from the servers and
/// changed from here, such as looks, rooms or a balance.
/// </summary>
public sealed class OwnChanges
{
    private int _made;
    private int _running;

    /// <summary>Notes a change that was made here without a call of its own.</summary>
    public void Note() => _made++;

    /// <summary>Makes a change by a call. What is read meanwhile may be from before it.</summary>
    public async Task<T> MakeAsync<T>(Func<CancellationToken, Task<T>> change, CancellationToken cancellationToken)
    {
        _running++;
        try
        {
            return await change(cancellationToken);
        }
        finally
        {
            _running--;
            _made++;
        }
    }

    /// <summary>Reads the state, and asks again when a change has overtaken the answer.</summary>
    public async Task<T> ReadAsync<T>(Func<CancellationToken, Task<T>> read, CancellationToken cancellationToken)
    {
        while (true)
        {
            var madeBefore = _made;
            var answer = await read(cancellationToken);
            if (_running > 0)
                await App.Frame.Until(() => _running == 0, cancellationToken);
            if (_made == madeBefore)
                return answer;
        }
    }
}
