namespace Tesmira.Worlds;

/// <summary>Holds a variable's value. The value is the same for every chain of actions, so the context is ignored.</summary>
public class WorldVariableCore<T> : IWorldValueSource<T>
{
    public WorldBoxedValue<T> Box { get; } = new();

    public T? GetValue(IWorldVariableContext context) => Box.Value;

    public bool SetValue(IWorldVariableContext context, T? newValue) => Box.SetValue(newValue);

    public virtual bool IsObservable(IWorldVariableContext context) => true;

    public virtual bool IsReadOnly(IWorldVariableContext context) => false;

    public WorldPrimitiveType GetPrimitiveType(IWorldVariableContext context) => Box.GetPrimitiveType();

    public IWorldBoxedValue GetBoxedValue(IWorldVariableContext context) => Box;

    public bool TrySetBoxedValue(IWorldVariableContext context, IWorldBoxedValue newValue, out bool modified) =>
        Box.TrySetBoxedValue(newValue, out modified);

    public virtual Observable<Unit> OnUpdated(IWorldVariableContext context) => Box.OnValueChanged;
}
