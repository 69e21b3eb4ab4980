namespace Tesmira.Worlds;

/// <summary>A constant that is written directly into a property.</summary>
public sealed class WorldPropertyEmbeddedValue<T> : WorldVariableCore<T>
{
    public override bool IsObservable(IWorldVariableContext context) => false;

    public override bool IsReadOnly(IWorldVariableContext context) => true;

    public override Observable<Unit> OnUpdated(IWorldVariableContext context) => Observable.Empty<Unit>();
}

/// <summary>A value that travels with the running chain under a name. One that is missing or of another type reads as the default.</summary>
public sealed class WorldPropertyActionParameterValue<T>(string key) : IWorldValueSource<T>
{
    public string Key => key;

    public T? GetValue(IWorldVariableContext context) => GetBoxedValue(context) is { } box && box.TryGetValue<T>(out var value) ? value : default;

    public bool SetValue(IWorldVariableContext context, T? newValue) =>
        context.TrySetTypedActionParameter(key, newValue, out var modified) && modified;

    public bool IsObservable(IWorldVariableContext context) => false;

    public bool IsReadOnly(IWorldVariableContext context) => false;

    public WorldPrimitiveType GetPrimitiveType(IWorldVariableContext context) => WorldValueTypeHelper<T>.Instance.GetPrimitiveType();

    public IWorldBoxedValue? GetBoxedValue(IWorldVariableContext context) => context.TryGetActionParameter(key, out var value) ? value : null;

    public bool TrySetBoxedValue(IWorldVariableContext context, IWorldBoxedValue newValue, out bool modified) =>
        context.TrySetActionParameter(key, newValue, out modified);

    public Observable<Unit> OnUpdated(IWorldVariableContext context) => Observable.Empty<Unit>();
}
