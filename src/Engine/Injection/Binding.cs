namespace Engine;

/// <summary>One binding statement: the types that can be asked for (contracts), then what answers for them, then how long that lives.</summary>
public sealed class Binding
{
    private readonly Container _container;
    private Type _type;
    private Func<Binding, Making, object>? _source;
    private Argument[] _arguments = [];
    private bool? _single;
    private object? _instance;

    /// <param name="product">What a bound factory makes; null for everything else.</param>
    internal Binding(Container container, Type[] contracts, string place, Type? product = null)
    {
        _container = container;
        Contracts = contracts;
        Place = place;
        IsFactory = product != null;
        _type = product ?? contracts[0];
        if (IsFactory)
            _single = true;
    }

    internal Type[] Contracts { get; }

    /// <summary>File and line of the statement, for messages.</summary>
    internal string Place { get; }

    /// <summary>Whether it answers with a factory. Its other settings are then about the products.</summary>
    internal bool IsFactory { get; }

    internal object? Id { get; private set; }

    internal bool IsForEveryChild { get; private set; }

    /// <summary>Whether its instance exists from the container's start: if it is eager, was given as an object, or ticks.</summary>
    internal bool StartsWithContainer { get; private set; }

    /// <summary>Whether the statement is finished. Before that, one of its own arguments may resolve something from the container.</summary>
    internal bool IsFinished => _single != null;

    internal bool IsSingle => _single == true && !IsFactory;

    // What answers; without any of these, the first contract itself is constructed

    /// <summary>Names the class that answers; it must fit every contract.</summary>
    public Binding To<T>()
        where T : class => To(typeof(T));

    /// <summary>Answers with an object that exists already.</summary>
    public Binding ToInstance(object instance)
    {
        StartsWithContainer = true;
        return To(instance.GetType()).Single().From((_, _) => instance);
    }

    /// <summary>Finds the component on the root of a new copy of the template at the path.</summary>
    public Binding FromTemplate(string path) =>
        From(
            (binding, making) =>
                binding._container.MakeFromTemplate(App.Assets.Load<ObjectTemplate>(path) ?? throw Fault($"There is no template '{path}'"), making)
        );

    /// <inheritdoc cref="FromTemplate(string)"/>
    public Binding FromTemplate(ObjectTemplate template) => From((binding, making) => binding._container.MakeFromTemplate(template, making));

    /// <summary>Adds the component to a new, empty scene object.</summary>
    public Binding FromNewObject() => From((binding, making) => binding._container.MakeOnNewObject(making));

    /// <summary>Finds the component on the object or below it, inactive ones included.</summary>
    public Binding FromObject(SceneObject root) => From((binding, making) => binding._container.FindOn(root, making.Type));

    /// <summary>Resolves it in a child container that the method fills and that keeps its other bindings private.</summary>
    public Binding FromChild(Action<Container> install) =>
        From((binding, making) => binding._container.CreateChild(install).GetFromThisContainer(making.Type));

    /// <summary>Extra arguments for the constructor and the marked members.</summary>
    public Binding WithArguments(params ReadOnlySpan<object> arguments)
    {
        _arguments = Argument.Of(arguments);
        return this;
    }

    /// <summary>Answers only requests with this identifier.</summary>
    public Binding WithId(object id)
    {
        Id = id;
        return this;
    }

    // How long it lives; every binding says it, except instances and factories

    /// <summary>One instance for this binding. A second single binding of the same class is refused.</summary>
    public Binding Single()
    {
        _single = true;
        return this;
    }

    /// <summary>A new instance for every request.</summary>
    public Binding Transient()
    {
        _single = false;
        return this;
    }

    /// <summary>Creates the single instance as soon as the container is complete, in binding order.</summary>
    public Binding Eager()
    {
        StartsWithContainer = true;
        return this;
    }

    /// <summary>Repeats the binding in every container below, each with an instance of its own.</summary>
    public Binding InEveryChild()
    {
        IsForEveryChild = true;
        return this;
    }

    /// <summary>The service, or the bound factory.</summary>
    internal object Get()
    {
        if (_instance != null)
            return _instance;
        Check();
        if (!IsFactory)
            return Make();
        using var making = _container.Chain.Begin(Contracts[0], null, new Arguments([]));
        var factory = (FactoryBase)_container.Construct(making);
        factory.Binding = this;
        _instance = factory;
        return factory;
    }

    /// <summary>Makes a new instance; for a factory, a new product.</summary>
    internal object Make(params Argument[] arguments)
    {
        using var making = _container.Chain.Begin(_type, this, new Arguments([.. arguments, .. _arguments]));
        try
        {
            var instance = _source == null ? _container.Construct(making) : _source(this, making);
            if (making.Arguments.Left is { } left)
                throw _container.Chain.Fault($"{Names.Of(_type)} has no use for the given {Names.Of(left.Type)}.");
            Keep(instance);
            return instance;
        }
        catch
        {
            // A single instance is stored before its members are filled. After a failure there, it must not answer the next request.
            if (IsSingle)
                _instance = null;
            throw;
        }
    }

    /// <summary>Remembers a single instance.</summary>
    internal void Keep(object instance)
    {
        if (!IsSingle || _instance != null)
            return;
        _instance = instance;
        _container.Remember(this, instance);
    }

    /// <summary>Throws when the statement lacks something or contradicts another one.</summary>
    internal void Check()
    {
        if (_single == null)
            throw Fault($"The binding of {Names.Of(Contracts[0])} says neither Single nor Transient");
        To(_type);
        if (IsSingle && _source == null && _container.OtherSingle(this, _type) is { } other)
            throw Fault($"{Names.Of(_type)} is single already, bound in {other.Place}; bind all its contracts in one statement");
        StartsWithContainer |= IsSingle && Contracts.Contains(typeof(ITick));
    }

    /// <summary>Whether it is the single binding that constructs this class.</summary>
    internal bool IsSingleOf(Type type, object? id) => IsSingle && _source == null && _type == type && Equals(Id, id);

    /// <summary>The same statement for a container below.</summary>
    internal Binding CopyFor(Container child) =>
        new(child, Contracts, Place, IsFactory ? _type : null)
        {
            _type = _type,
            _source = _source,
            _arguments = _arguments,
            _single = _single,
            Id = Id,
            IsForEveryChild = true,
            StartsWithContainer = StartsWithContainer,
        };

    private Binding To(Type type)
    {
        foreach (var contract in IsFactory ? [FactoryBase.ProductOf(Contracts[0])] : Contracts)
            if (!type.IsAssignableTo(contract))
                throw Fault($"{Names.Of(type)} is no {Names.Of(contract)}");
        _type = type;
        return this;
    }

    private Binding From(Func<Binding, Making, object> source)
    {
        _source = source;
        return this;
    }

    private InvalidOperationException Fault(string message) => new($"{message}, bound in {Place}.");
}
