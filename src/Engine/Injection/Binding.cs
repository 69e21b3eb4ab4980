namespace Engine;

/// <summary>One binding statement: contracts, then what answers for them, then how long it lives.</summary>
public sealed class Binding
{
    // What answers; without any of these, the first contract itself is constructed

    /// <summary>Names the class that answers; it must fit every contract.</summary>
    public Binding To<T>()
        where T : class => throw null!;

    /// <summary>Answers with an object that exists already.</summary>
    public Binding ToInstance(object instance) => throw null!;

    /// <summary>Asks a factory at every request.</summary>
    public Binding FromFactory<TFactory>()
        where TFactory : class => throw null!;

    /// <summary>Finds the component on the root of a new copy of the template at the path.</summary>
    public Binding FromTemplate(string path) => throw null!;

    /// <inheritdoc cref="FromTemplate(string)"/>
    public Binding FromTemplate(ObjectTemplate template) => throw null!;

    /// <summary>Adds the component to a new, empty scene object.</summary>
    public Binding FromNewObject() => throw null!;

    /// <summary>Finds the component on the object or below it, inactive ones included.</summary>
    public Binding FromObject(SceneObject root) => throw null!;

    /// <summary>Resolves it in a child container that the method fills and that keeps its other bindings private.</summary>
    public Binding FromChild(Action<Container> install) => throw null!;

    /// <summary>Extra arguments for the constructor and the marked members.</summary>
    public Binding WithArguments(params ReadOnlySpan<object> arguments) => throw null!;

    /// <summary>Answers only requests with this identifier.</summary>
    public Binding WithId(object id) => throw null!;

    // How long it lives; every binding says it, except instances and factories

    /// <summary>One instance for this binding. A second single binding of the same class is refused.</summary>
    public Binding Single() => throw null!;

    /// <summary>A new instance for every request.</summary>
    public Binding Transient() => throw null!;

    /// <summary>Creates the single instance as soon as the container is complete, in binding order.</summary>
    public Binding Eager() => throw null!;

    /// <summary>Repeats the binding in every container below, each with an instance of its own.</summary>
    public Binding InEveryChild() => throw null!;
}
