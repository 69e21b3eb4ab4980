namespace Tesmira.Worlds;

/// <summary>An input of a script's component. In templates, "3" is a constant, "@Score" a variable or expression, "$count" a parameter.</summary>
public abstract class WorldPropertyCore<T, TReference> : IWorldValueSourceProvider
    where TReference : class
{
    [Authored(Prefix = "@")]
    public TReference? ReferenceValue { get; set; }

    /// <summary>The name of an action parameter.</summary>
    [Authored(Prefix = "$")]
    public string? Key
    {
        get => ParameterValue?.Key;
        set => ParameterValue = value is null ? null : new(value);
    }

    protected WorldPropertyActionParameterValue<T>? ParameterValue { get; private set; }

    public abstract IWorldValueSource? GetValueSource();
}

public abstract class WorldProperty<T> : WorldPropertyCore<T, IWorldValueSourceGetterProvider<T>>, IWorldValueSourceGetterProvider<T>
{
    private readonly WorldPropertyEmbeddedValue<T> _embedded = new();

    [Authored(Prefix = "")]
    public T? EmbeddedValue
    {
        get => _embedded.Box.Value;
        set => _embedded.Box.Value = value;
    }

    public IWorldValueSourceGetter<T>? GetValueSourceGetter() =>
        ParameterValue ?? (ReferenceValue is { } provider ? provider.GetValueSourceGetter() : _embedded);

    public override IWorldValueSource? GetValueSource() => GetValueSourceGetter();
}

/// <summary>An output: a variable or an action parameter, never a constant. It may be left unbound.</summary>
public abstract class WorldAssignableProperty<T> : WorldPropertyCore<T, IWorldValueSourceProvider<T>>, IWorldValueSourceProvider<T>
{
    public IWorldValueSource<T>? GetValueSourceSetter() => ParameterValue ?? ReferenceValue?.GetValueSourceSetter();

    public IWorldValueSourceGetter<T>? GetValueSourceGetter() => GetValueSourceSetter();

    public override IWorldValueSource? GetValueSource() => GetValueSourceSetter();
}

/// <summary>A variable, an expression or an action parameter of any type.</summary>
public sealed class WorldAnyProperty : WorldPropertyCore<object, WorldValueSourceProvider>
{
    public override IWorldValueSource? GetValueSource() => ParameterValue ?? (ReferenceValue != null ? ReferenceValue.GetValueSource() : null);
}
