/*
 * Caches by class what reflection finds out for injection. Of returns the shared entry, Parameters
 * tells which arguments the constructor wants, and Construct calls it with values in that same
 * order. Members are found when the entry is created, but the constructor only on the first use of
 * Parameters or Construct.
 */
using System.Collections.Concurrent;
using System.Reflection;

namespace Engine;

/// <summary>
/// What a class asks a container for: the parameters of its constructor and its marked members. Found once; the runtime
/// compiles the accessors after their first uses.
/// </summary>
internal sealed class InjectedType
{
    private const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
    private static readonly ConcurrentDictionary<Type, InjectedType> Known = new();

    /// <summary>
    /// Lazy, so that an abstract class or one with several constructors can still have its Members
    /// read. The exception comes when the constructor is asked for, and again on later uses.
    /// </summary>
    private readonly Lazy<(Dependency[] Parameters, ConstructorInvoker Invoker)> _constructor;

    private InjectedType(Type type)
    {
        _constructor = new(() => ConstructorOf(type));
        // Ancestry runs from the class to its bases, so it is reversed. Each class gives only what
        // it declares itself, which includes the private members of base classes and lists none of
        // them twice.
        Members =
        [
            .. Ancestry(type).Reverse().SelectMany(ancestor => ancestor.GetMembers(Declared)).Select(InjectedMember.Of).OfType<InjectedMember>(),
        ];
    }

    /// <summary>Those of the base classes first.</summary>
    public InjectedMember[] Members { get; }

    public Dependency[] Parameters => _constructor.Value.Parameters;

    public static InjectedType Of(Type type) => Known.GetOrAdd(type, static type => new InjectedType(type));

    public object Construct(Span<object?> arguments) => _constructor.Value.Invoker.Invoke(arguments);

    private static (Dependency[], ConstructorInvoker) ConstructorOf(Type type)
    {
        if (type.IsAbstract)
            throw new InvalidOperationException($"{Names.Of(type)} is abstract; To<...>() names the class that answers for it.");
        var all = type.GetConstructors(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic);
        ConstructorInfo[] open = [.. all.Where(constructor => constructor.IsPublic)];
        ConstructorInfo[] candidates = open.Length > 0 ? open : all;
        // Searches all constructors, so a marked private one wins over public ones. Without a
        // mark, one public and one private give the public one, while two public ones throw.
        ConstructorInfo[] marked = [.. all.Where(constructor => constructor.IsDefined(typeof(InjectAttribute)))];
        if ((marked.Length > 0 ? marked : candidates) is not [var chosen])
            throw new InvalidOperationException($"{Names.Of(type)} has several constructors; [Inject] marks the one to use.");
        return ([.. chosen.GetParameters().Select(Dependency.Of)], ConstructorInvoker.Create(chosen));
    }

    private static IEnumerable<Type> Ancestry(Type type)
    {
        for (var ancestor = type; ancestor != null && ancestor != typeof(object); ancestor = ancestor.BaseType)
            yield return ancestor;
    }
}
