using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>
/// Knows how to make each service, and fills the fields that ask for one. What it does not know, its parent is asked
/// for; a binding always builds from the container that holds it.
/// </summary>
public sealed class Container : IDisposable
{
    public Container(Container? parent = null) => throw null!;

    public Container? Parent => throw null!;

    /// <summary>The container that serves the object: its own, or the nearest above it.</summary>
    public static Container Of(SceneObject sceneObject) => throw null!;

    // Binding

    /// <summary>Starts a binding that answers for the contract.</summary>
    public Binding Bind<T>() => throw null!;

    /// <summary>Starts one binding that answers for several contracts with the same instance.</summary>
    public Binding Bind<T1, T2>() => throw null!;

    /// <inheritdoc cref="Bind{T1,T2}"/>
    public Binding Bind<T1, T2, T3>() => throw null!;

    /// <inheritdoc cref="Bind{T1,T2}"/>
    public Binding Bind<T1, T2, T3, T4>() => throw null!;

    /// <summary>Binds a factory class, one for all; the rest of the statement says where its products come from.</summary>
    public Binding BindFactory<TFactory>()
        where TFactory : FactoryBase => throw null!;

    /// <summary>Takes back this container's bindings of the contract.</summary>
    public void Unbind<T>(object? id = null) => throw null!;

    // Resolving

    /// <summary>Gives the service; throws with the chain of requests when nothing is bound.</summary>
    public T Resolve<T>(object? id = null)
        where T : class => throw null!;

    public bool TryResolve<T>([NotNullWhen(true)] out T? service, object? id = null)
        where T : class => throw null!;

    /// <summary>All services of the contract in binding order, from the nearest container that has any.</summary>
    public IReadOnlyList<T> ResolveAll<T>()
        where T : class => throw null!;

    // Making things that are not bound

    /// <summary>Fills the marked members of an object that exists already.</summary>
    public void Inject(object target) => throw null!;

    /// <summary>Constructs an object; the arguments go to the parameters and marked members of their types.</summary>
    public T Construct<T>(params ReadOnlySpan<object> arguments)
        where T : class => throw null!;

    /// <summary>Adds a component that is injected before its creation step.</summary>
    public T Add<T>(SceneObject sceneObject)
        where T : Component => throw null!;

    /// <summary>Copies a template, makes the containers it carries, injects all components, then lets them wake.</summary>
    public SceneObject Instantiate(ObjectTemplate template, SceneObject? parent = null) => throw null!;

    /// <summary>The same for a component that was authored as a reference to a template's root.</summary>
    public T Instantiate<T>(T template, SceneObject? parent = null)
        where T : Component => throw null!;

    // Living and ending

    /// <summary>Makes a container below this one, runs the bindings and creates the eager ones.</summary>
    public Container CreateChild(Action<Container>? install = null) => throw null!;

    /// <summary>Disposes the instances whose binding names <see cref="IDisposable"/>, newest first, once each.</summary>
    public void DisposeServices() => throw null!;

    /// <summary>Disposes the services and ends the container and its children.</summary>
    public void Dispose() => throw null!;
}
