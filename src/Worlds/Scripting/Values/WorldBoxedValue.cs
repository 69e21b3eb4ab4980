namespace Tesmira.Worlds;

/// <summary>A value of any type. Nothing is converted: a float refuses an integer, and a missing reference is of no type.</summary>
public interface IWorldBoxedValue
{
    WorldPrimitiveType GetPrimitiveType();

    bool TryGetValue<TOther>(out TOther? value);

    bool TrySetValue<TOther>(TOther newValue, out bool modified);

    bool TrySetBoxedValue(IWorldBoxedValue newValue, out bool modified);

    object? GetValueAsObject();

    /// <summary>A box from the pool with the same value.</summary>
    internal IWorldBoxedValue Clone(WorldBoxedValuePool pool);

    internal void ReturnTo(WorldBoxedValuePool pool);
}

/// <summary>Holds one value and reports its changes.</summary>
public sealed class WorldBoxedValue<T> : IWorldBoxedValue
{
    private Subject<Unit>? _onValueChanged;

    /// <summary>Setting it doesn't notify observers; <see cref="SetValue"/> does.</summary>
    public T? Value { get; set; }

    public Observable<Unit> OnValueChanged => _onValueChanged ??= new();

    /// <returns>Whether the value has changed.</returns>
    public bool SetValue(T? newValue)
    {
        if (WorldValueTypeHelper<T>.Instance.Compare(Value, newValue))
            return false;
        Value = newValue;
        _onValueChanged?.OnNext(default);
        return true;
    }

    public WorldPrimitiveType GetPrimitiveType() => WorldValueTypeHelper<T>.Instance.GetPrimitiveType();

    public bool TryGetValue<TOther>(out TOther? value)
    {
        // Testing a number for its type would box it.
        if (typeof(T).IsValueType && this is WorldBoxedValue<TOther> same)
            value = same.Value;
        else if (Value is TOther other)
            value = other;
        else
        {
            value = default;
            return false;
        }
        return true;
    }

    public bool TrySetValue<TOther>(TOther newValue, out bool modified)
    {
        if (typeof(T).IsValueType && this is WorldBoxedValue<TOther> same)
            modified = same.SetValue(newValue);
        else if (newValue is T value)
            modified = SetValue(value);
        else
        {
            modified = false;
            return false;
        }

        return true;
    }

    public bool TrySetBoxedValue(IWorldBoxedValue newValue, out bool modified)
    {
        var fits = newValue.TryGetValue<T>(out var value);
        modified = fits && SetValue(value);
        return fits;
    }

    public object? GetValueAsObject() => Value;

    IWorldBoxedValue IWorldBoxedValue.Clone(WorldBoxedValuePool pool) => pool.Create(Value);

    void IWorldBoxedValue.ReturnTo(WorldBoxedValuePool pool) => pool.Return(this);
}

/// <summary>Keeps the boxes of action parameters, so that a dispatch allocates nothing.</summary>
internal sealed class WorldBoxedValuePool
{
    private readonly Dictionary<Type, Stack<IWorldBoxedValue>> _idle = [];

    public WorldBoxedValue<T> Create<T>(T? value)
    {
        var box = Idle<T>().TryPop(out var idle) ? (WorldBoxedValue<T>)idle : new();
        box.Value = value;
        return box;
    }

    public void Return<T>(WorldBoxedValue<T> box)
    {
        box.Value = default;
        Idle<T>().Push(box);
    }

    private Stack<IWorldBoxedValue> Idle<T>() => _idle.TryGetValue(typeof(T), out var idle) ? idle : _idle[typeof(T)] = new();
}
