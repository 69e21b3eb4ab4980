/*
 * Lets a caller that has a factory only as an object, and its class as a Type, ask it for a
 * product. For looks through the interfaces and returns the matching kind of call, and Make then
 * runs Create through it. The casts see the product as object, which works by covariance and so
 * only for products of reference types.
 */
namespace Engine;

/// <summary>Calls any <see cref="IFactory{T}"/> without knowing its types.</summary>
internal abstract class FactoryCall
{
    /// <summary>How to call factories of the class, or null when it is none.</summary>
    public static FactoryCall? For(Type factory)
    {
        // GetInterfaces leaves out the type itself, so it is put in front in case it is the
        // interface. Non-generic types are dropped because GetGenericTypeDefinition throws on
        // them.
        foreach (var contract in factory.GetInterfaces().Prepend(factory).Where(contract => contract.IsGenericType))
        {
            if (contract.GetGenericTypeDefinition() == typeof(IFactory<>))
                return new Plain();
            if (contract.GetGenericTypeDefinition() == typeof(IFactory<,>))
                return (FactoryCall)Activator.CreateInstance(typeof(WithArgument<>).MakeGenericType(contract.GetGenericArguments()[0]))!;
        }
        return null;
    }

    public abstract object Make(object factory, Arguments arguments);

    private sealed class Plain : FactoryCall
    {
        public override object Make(object factory, Arguments arguments) => ((IFactory<object>)factory).Create();
    }

    private sealed class WithArgument<TArgument> : FactoryCall
    {
        public override object Make(object factory, Arguments arguments) =>
            arguments.TryTake(typeof(TArgument), out var argument)
                ? ((IFactory<TArgument, object>)factory).Create((TArgument)argument!)
                : throw new InvalidOperationException(
                    $"{Names.Of(factory.GetType())} makes its products from a {Names.Of(typeof(TArgument))}, and none was given."
                );
    }
}
