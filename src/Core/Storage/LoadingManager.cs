namespace Tesmira.Core;

/// <summary>Whether something runs for which windows should wait: as long as anybody holds it.</summary>
public sealed class LoadingManager
{
    private readonly HashSet<object> _holds = [];
    private readonly ReactiveProperty<bool> _loading = new();

    public ReadOnlyReactiveProperty<bool> Loading => _loading;

    /// <summary>Until the result is disposed.</summary>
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

    /// <summary>Nothing runs any more, whoever has not let go yet.</summary>
    public void Clear()
    {
        _holds.Clear();
        _loading.Value = false;
    }
}
