using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// A container for dependency injection: knows how to make each service, and fills the fields that ask for one. What it does not know, it
/// requests from its parent; a binding always builds from the container that holds it.
/// </summary>
public sealed partial class Container : IDisposable
{
    private readonly List<Binding> _bindings = [];
    private readonly Dictionary<Type, List<Binding>> _byContract = [];
    private readonly List<Container> _children = [];

    public Container(Container? parent = null)
    {
        Parent = parent;
        Chain = parent?.Chain ?? new MakingChain();
        if (parent == null)
            return;
        parent._children.Add(this);
        foreach (var binding in parent._bindings.Where(binding => binding.IsForEveryChild))
            Add(binding.CopyFor(this));
    }

    public Container? Parent { get; }

    internal MakingChain Chain { get; }

    /// <summary>The container that serves the object: its own, or the nearest above it.</summary>
    public static Container Of(SceneObject sceneObject) =>
        sceneObject.GetAbove<Installer>()?.OwnContainer
        ?? throw new InvalidOperationException($"No container serves '{sceneObject.Name}': it and all above it carry no installer.");

    // Binding

    /// <summary>Starts a binding that answers for the contract.</summary>
    public Binding Bind<T>([CallerFilePath] string file = "", [CallerLineNumber] int line = 0) => Bind([typeof(T)], file, line);

    /// <summary>Starts one binding that answers for several contracts with the same instance.</summary>
    public Binding Bind<T1, T2>([CallerFilePath] string file = "", [CallerLineNumber] int line = 0) => Bind([typeof(T1), typeof(T2)], file, line);

    /// <inheritdoc cref="Bind{T1,T2}"/>
    public Binding Bind<T1, T2, T3>([CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Bind([typeof(T1), typeof(T2), typeof(T3)], file, line);

    /// <summary>Binds a factory class as a single instance; the rest of the statement says where its products come from.</summary>
    public Binding BindFactory<TFactory>([CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
        where TFactory : FactoryBase => Add(new Binding(this, [typeof(TFactory)], PlaceOf(file, line), FactoryBase.ProductOf(typeof(TFactory))));

    /// <summary>Removes this container's bindings of the contract.</summary>
    public void Unbind<T>(object? id = null)
    {
        foreach (var binding in Answering(typeof(T)).FindAll(binding => Equals(binding.Id, id)))
            Remove(binding, typeof(T));
    }

    // Resolving

    /// <summary>Returns the service; throws with the chain of requests when nothing is bound.</summary>
    public T Resolve<T>(object? id = null)
        where T : class => TryResolve<T>(out var service, id) ? service : throw Missing(typeof(T), id);

    public bool TryResolve<T>([NotNullWhen(true)] out T? service, object? id = null)
        where T : class
    {
        service = (T?)Get(typeof(T), id);
        return service is not null;
    }

    /// <summary>Resolves every service, so that a missing one is noticed now and not when a user gets there.</summary>
    public void ResolveEverything()
    {
        foreach (var binding in _bindings.ToArray())
            binding.Get();
    }

    // Making things that are not bound

    /// <summary>Fills the marked members of an object that exists already.</summary>
    public void Inject(object target)
    {
        if (InjectedType.Of(target.GetType()).Members.Length == 0)
            return;
        using var making = Chain.Begin(target.GetType(), null, new Arguments([]));
        Fill(target, making);
    }

    /// <summary>Constructs an object; the arguments go to the parameters and marked members of their types.</summary>
    public T Construct<T>(params ReadOnlySpan<object> arguments)
        where T : class
    {
        using var making = Chain.Begin(typeof(T), null, new Arguments(Argument.Of(arguments)));
        return (T)Construct(making);
    }

    // Living and ending

    /// <summary>Makes a container below this one, runs the bindings and creates the eager ones.</summary>
    public Container CreateChild(Action<Container>? install = null)
    {
        var child = new Container(this) { _installing = true };
        install?.Invoke(child);
        child.Complete();
        return child;
    }

    internal Binding Bind(Type[] contracts, string file, int line) => Add(new Binding(this, contracts, PlaceOf(file, line)));

    private Binding Add(Binding binding)
    {
        ObjectDisposedException.ThrowIf(_disposed, this);
        _bindings.Add(binding);
        _unstarted.Add(binding);
        foreach (var contract in binding.Contracts)
            Answering(contract).Add(binding);
        return binding;
    }

    /// <summary>Stops a binding from answering for the contract, and forgets it if no other contract is left.</summary>
    private void Remove(Binding binding, Type contract)
    {
        Answering(contract).Remove(binding);
        if (binding.Contracts.Any(other => Answering(other).Contains(binding)))
            return;
        _bindings.Remove(binding);
        _unstarted.Remove(binding);
    }

    private List<Binding> Answering(Type contract)
    {
        if (!_byContract.TryGetValue(contract, out var bindings))
        {
            bindings = [];
            _byContract[contract] = bindings;
        }
        return bindings;
    }

    private static string PlaceOf(string file, int line) => $"{Path.GetFileName(file)}:{line}";
}
