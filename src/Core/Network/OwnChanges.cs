namespace Tesmira.Core;

/// <summary>
/// Keeps a late response from overwriting what the user has changed since the request. For a state that is read from the
/// servers and changed from here, such as looks, rooms or a balance.
/// </summary>
public sealed class OwnChanges
{
    private int _made;
    private int _running;

    /// <summary>Registers a change that wasn't made by <see cref="MakeAsync{T}"/>, so that reads that are under way are repeated.</summary>
    public void Note() => _made++;

    /// <summary>Makes a change with a server call. A state that is read in the meantime may be outdated.</summary>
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

    /// <summary>Reads the state, and reads it again if it was changed in the meantime.</summary>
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
