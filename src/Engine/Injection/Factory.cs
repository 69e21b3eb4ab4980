namespace Engine;

/// <summary>What all bound factories share; derive from one of the two below.</summary>
public abstract class FactoryBase
{
    private protected FactoryBase() { }

    /// <summary>Says where the products come from.</summary>
    internal Binding? Binding { get; set; }

    /// <summary>What factories of the class make.</summary>
    internal static Type ProductOf(Type factory)
    {
        while (factory.BaseType != typeof(FactoryBase))
            factory = factory.BaseType!;
        return factory.GetGenericArguments()[^1];
    }

    private protected object CreateProduct(params Argument[] arguments) =>
        (Binding ?? throw new InvalidOperationException($"{Names.Of(GetType())} makes nothing by itself; ask a container for it.")).Make(arguments);
}

/// <summary>
/// A factory told apart by its own type: <c>class ConfirmDialog { public sealed class Factory : Factory&lt;ConfirmDialog&gt;; }</c>.
/// Its binding says where the product comes from.
/// </summary>
public abstract class Factory<T> : FactoryBase
    where T : class
{
    public T Create() => (T)CreateProduct();
}

/// <summary>A factory with an argument, which goes to the product's constructor parameter or injected member of that type.</summary>
public abstract class Factory<TArgument, T> : FactoryBase
    where T : class
{
    public T Create(TArgument argument) => (T)CreateProduct(new Argument(argument?.GetType() ?? typeof(TArgument), argument));
}
