namespace Engine;

// Finds the binding for a request, and creates the service that it describes.
public sealed partial class Container
{
    private readonly List<Binding> _unstarted = [];
    private bool _installing;

    /// <summary>The service; null when nothing is bound.</summary>
    internal object? Get(Type type, object? id)
    {
        if (type == typeof(Container))
            return this;
        if (Find(type, id) is { } binding)
            return binding.Get();
        return AuthoredList.ItemOf(type) is { } item ? GetList(type, item) : null;
    }

    /// <summary>The service from a binding of this very container.</summary>
    internal object GetFromThisContainer(Type type) =>
        FindHere(type, null)?.Get() ?? throw Chain.Fault($"Nothing is bound for {Names.Of(type)} inside the child container.");

    /// <summary>Another binding of this container that constructs the only instance of the class.</summary>
    internal Binding? OtherSingle(Binding binding, Type type) => _bindings.Find(other => other != binding && other.IsSingleOf(type, binding.Id));

    /// <summary>Constructs and fills a plain object.</summary>
    internal object Construct(Making making)
    {
        if (making.Type.IsAssignableTo(typeof(Component)))
            throw Chain.Fault($"{Names.Of(making.Type)} is a component; FromNewObject, FromTemplate or FromObject says on which object it is.");
        var type = InjectedType.Of(making.Type);
        var values = new object?[type.Parameters.Length];
        for (var i = 0; i < values.Length; i++)
            values[i] = TryGetDependency(type.Parameters[i], making, out var value) ? value : type.Parameters[i].Default;
        making.Asking = null;
        var instance = type.Construct(values);
        making.Tell(instance);
        Fill(instance, making);
        return instance;
    }

    private void Fill(object target, Making making)
    {
        foreach (var member in InjectedType.Of(target.GetType()).Members)
            if (TryGetDependency(member.Dependency, making, out var value))
                member.Set(target, value);
        making.Asking = null;
    }

    /// <summary>False for an optional dependency that has no binding.</summary>
    private bool TryGetDependency(Dependency dependency, Making making, out object? value)
    {
        making.Asking = dependency;
        if (dependency.Id == null && making.Arguments.TryTake(dependency.Type, out value))
            return true;
        value = Get(dependency.Type, dependency.Id);
        if (value == null && !dependency.Optional)
            throw Missing(dependency.Type, dependency.Id);
        return value != null;
    }

    private InvalidOperationException Missing(Type type, object? id) => Chain.Fault($"Nothing is bound for {Names.Of(type, id)}.");

    private Binding? Find(Type type, object? id)
    {
        for (var container = this; container != null; container = container.Parent)
            if (container.FindHere(type, id) is { } binding)
                return binding;
        return null;
    }

    private Binding? FindHere(Type type, object? id)
    {
        StartPending();
        if (!_byContract.TryGetValue(type, out var candidates))
            return null;
        Binding? found = null;
        foreach (var binding in candidates)
        {
            if (binding == found || !Equals(binding.Id, id))
                continue;
            if (found != null)
                throw Chain.Fault($"{Names.Of(type, id)} is bound in {found.Place} and in {binding.Place}; ask for a list of them.");
            found = binding;
        }
        return found;
    }

    private object GetList(Type type, Type item)
    {
        for (var container = this; container != null; container = container.Parent)
        {
            container.StartPending();
            if (container._byContract.TryGetValue(item, out var candidates) && candidates.Exists(binding => binding.Id == null))
                return AuthoredList.Make(type, item, [.. candidates.Where(binding => binding.Id == null).ToArray().Select(binding => binding.Get())]);
        }
        return AuthoredList.Make(type, item, []);
    }

    /// <summary>Called when all bindings are written. Checks them, then makes what starts with the container.</summary>
    private void Complete()
    {
        _installing = false;
        Start(_unstarted.Count);
    }

    /// <summary>
    /// In a container that is filled without an installer, the first request starts all bindings that are written by then. The last statement
    /// may be unfinished, if this request comes from one of its arguments.
    /// </summary>
    private void StartPending()
    {
        ObjectDisposedException.ThrowIf(_disposed, this);
        if (!_installing && _unstarted.Count > 0)
            Start(_unstarted[^1].IsFinished ? _unstarted.Count : _unstarted.Count - 1);
    }

    private void Start(int count)
    {
        Binding[] written = [.. _unstarted.Take(count)];
        _unstarted.RemoveRange(0, count);
        foreach (var binding in written)
            binding.Check();
        foreach (var binding in written)
            if (binding.StartsWithContainer)
                binding.Get();
    }
}
