namespace Tesmira.Core;

/// <summary>Tells whether something is loading that windows should wait for: true while there is any hold.</summary>
public sealed class LoadingManager
{
    private readonly HashSet<object> _holds = [];
    private readonly ReactiveProperty<bool> _loading = new();

    public ReadOnlyReactiveProperty<bool> Loading => _loading;

    /// <summary>Keeps <see cref="Loading"/> true until the result is disposed.</summary>
    public IDisposable Hold()
    {
        var hold = new object();
        _holds.Add(hold);
        _loading.Value = true;
        return Disposable.Create(() =>
        {
            _holds.Remove(hold);
            _loading.Value = _holds.Count > 0;
        });
    }

    /// <summary>Ends the loading state, even if some holds aren't disposed yet.</summary>
    public void Clear()
    {
        _holds.Clear();
        _loading.Value = false;
    }
}
