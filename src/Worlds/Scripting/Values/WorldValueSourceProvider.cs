namespace Tesmira.Worlds;

/// <summary>A component or a property that hands out a value source, or none.</summary>
public interface IWorldValueSourceProvider
{
    IWorldValueSource? GetValueSource();
}

/// <summary>Covariant: a provider of players can be used where one of components or of any objects is expected.</summary>
public interface IWorldValueSourceGetterProvider<out T> : IWorldValueSourceProvider
{
    IWorldValueSourceGetter<T>? GetValueSourceGetter();
}

public interface IWorldValueSourceProvider<T> : IWorldValueSourceGetterProvider<T>
{
    IWorldValueSource<T>? GetValueSourceSetter();
}

/// <summary>A variable or an expression in a world's scene.</summary>
public abstract class WorldValueSourceProvider : Component, IWorldValueSourceProvider
{
    /// <summary>The author's note.</summary>
    [Authored]
    public string Memo { get; set; } = "";

    public abstract IWorldValueSource GetValueSource();
}

/// <summary>Reads and writes through providers. Without a source, a read returns the type's default and a write does nothing.</summary>
public static class WorldValueSourceProviderExtensions
{
    public static T? GetValue<T>(this IWorldValueSourceGetterProvider<T> provider, IWorldVariableContext context) =>
        provider.GetValueSourceGetter() is { } source ? source.GetValue(context) : default;

    public static bool SetValue<T>(this IWorldValueSourceProvider<T> provider, IWorldVariableContext context, T? value) =>
        provider.GetValueSourceSetter()?.SetValue(context, value) ?? false;

    public static bool SetValueIfAssignable<T>(this IWorldValueSourceProvider<T> provider, IWorldVariableContext context, T? value) =>
        !provider.IsReadOnly(context) && provider.SetValue(context, value);

    extension(IWorldValueSourceProvider provider)
    {
        public bool IsReadOnly(IWorldVariableContext context) => provider.GetValueSource()?.IsReadOnly(context) ?? true;

        public bool IsObservable(IWorldVariableContext context) => provider.GetValueSource()?.IsObservable(context) ?? false;

        public IWorldBoxedValue? GetBoxedValue(IWorldVariableContext context) => provider.GetValueSource()?.GetBoxedValue(context);

        public bool TrySetBoxedValue(IWorldVariableContext context, IWorldBoxedValue value, out bool modified) =>
            provider.GetValueSource() is { } source ? source.TrySetBoxedValue(context, value, out modified) : modified = false;

        public Observable<Unit> OnValueChanged(IWorldVariableContext context) =>
            provider.GetValueSource()?.OnUpdated(context) ?? Observable.Empty<Unit>();
    }

    /// <summary>The changes of all providers that are observable.</summary>
    public static Observable<Unit> MergeOnValueChanged(this IEnumerable<IWorldValueSourceProvider> providers, IWorldVariableContext context) =>
        Observable.Merge([.. providers.Where(provider => provider.IsObservable(context)).Select(provider => provider.OnValueChanged(context))]);
}
