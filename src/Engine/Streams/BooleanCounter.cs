namespace Engine;

/// <summary>A flag that several callers can raise at once. It stays up until all of them have released it.</summary>
public sealed class BooleanCounter
{
    private readonly ReactiveProperty<bool> _value = new();
    private int _count;

    /// <summary>Grows with every reset, so that disposing a result from before the reset changes nothing.</summary>
    private int _version;

    public ReadOnlyReactiveProperty<bool> Value => _value;

    /// <summary>Raises the flag; disposing the result releases it.</summary>
    public IDisposable Increment()
    {
        var version = _version;
        _count++;
        _value.Value = true;
        return Disposable.Create(() =>
        {
            if (version != _version)
                return;
            _count--;
            _value.Value = _count > 0;
        });
    }

    /// <summary>Lowers the flag, whoever holds it.</summary>
    public void Reset()
    {
        _version++;
        _count = 0;
        _value.Value = false;
    }

    /// <summary>Waits until the flag is down. Of several waiting callers, the first may raise it again.</summary>
    public Task WaitOffAsync(CancellationToken cancellationToken) => App.Frame.Until(() => !_value.Value, cancellationToken);
}
