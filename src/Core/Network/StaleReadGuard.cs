namespace Tesmira.Core;

/// <summary>
/// Keeps a late response from overwriting what the user has changed since the request. For a state that this program both
/// reads from the servers and changes there, such as looks, rooms or a balance.
/// </summary>
public sealed class StaleReadGuard
{
    private readonly BooleanCounter _changing = new();
    private int _changeCount;

    /// <summary>Registers a change that wasn't made by <see cref="ChangeAsync{T}"/>, so that reads that are under way are repeated.</summary>
    public void MarkChanged() => _changeCount++;

    /// <summary>Makes a change with a server call. A state that is read in the meantime may be outdated.</summary>
    public async Task<T> ChangeAsync<T>(Func<CancellationToken, Task<T>> change, CancellationToken cancellationToken)
    {
        using var saving = App.UnsavedWork.HoldSaving();
        using var changing = _changing.Increment();
        try
        {
            return await change(cancellationToken);
        }
        finally
        {
            _changeCount++;
        }
    }

    /// <summary>Reads the state, and reads it again if it was changed in the meantime.</summary>
    public async Task<T> ReadAsync<T>(Func<CancellationToken, Task<T>> read, CancellationToken cancellationToken)
    {
        while (true)
        {
            var countBefore = _changeCount;
            var response = await read(cancellationToken);
            if (_changing.Value.CurrentValue)
                await _changing.WaitOffAsync(cancellationToken);
            if (_changeCount == countBefore)
                return response;
        }
    }
}
