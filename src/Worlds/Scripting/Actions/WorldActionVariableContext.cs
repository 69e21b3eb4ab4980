/*
 * Keeps action parameters in a stack of dictionaries, where reads and writes touch only the top
 * one. StartInvoke pushes a set; FinishInvoke pops it, returns its boxes to the pool and keeps the
 * emptied dictionary for a later Empty call. Disposing the scope struct calls FinishInvoke, so
 * every scope needs one StartInvoke before it, and nested scopes must end in reverse order.
 */
namespace Tesmira.Worlds;

/// <summary>The action parameters of one dispatch, by name.</summary>
public sealed class WorldActionParameterStorage : Dictionary<string, IWorldBoxedValue>;

public struct WorldVariableContextScope(WorldActionVariableContext context) : IDisposable
{
    /// <summary>
    /// Belongs to this copy of the struct. Dispose only one copy, since another would pop a second
    /// set.
    /// </summary>
    private bool _isDisposed;

    public readonly IWorldVariableContext Context => context;

    public void Dispose()
    {
        if (!_isDisposed)
            context.FinishInvoke();
        _isDisposed = true;
    }
}

/// <summary>A stack of parameter sets, one for each dispatch that is running. A parameter's first write fixes its type.</summary>
public sealed class WorldActionVariableContext(WorldActionContext actionContext) : IWorldVariableContext
{
    private readonly Stack<WorldActionParameterStorage> _scopes = new();
    private readonly Stack<WorldActionParameterStorage> _idle = new();
    private readonly WorldBoxedValuePool _boxes = new();

    public bool VerifyMethodCall() => actionContext.VerifyMethodCall();

    public bool TryGetActionParameter(string key, out IWorldBoxedValue? value) => _scopes.Peek().TryGetValue(key, out value);

    public bool TrySetActionParameter(string key, IWorldBoxedValue newValue, out bool modified)
    {
        if (_scopes.Peek().TryGetValue(key, out var existing))
            return existing.TrySetBoxedValue(newValue, out modified);
        // Stores a clone because the caller keeps its own box: TrySetTypedActionParameter returns
        // it to the pool right after this call.
        _scopes.Peek()[key] = newValue.Clone(_boxes);
        modified = true;
        return true;
    }

    public bool TrySetTypedActionParameter<T>(string key, T? newValue, out bool modified)
    {
        var box = _boxes.Create(newValue);
        var isSet = TrySetActionParameter(key, box, out modified);
        _boxes.Return(box);
        return isSet;
    }

    /// <summary>
    /// The stack takes over a captured set, and FinishInvoke empties it, so one capture can serve
    /// only one invocation.
    /// </summary>
    internal void StartInvoke(WorldActionParameterStorage? captured) => _scopes.Push(captured ?? Empty());

    internal void FinishInvoke()
    {
        var parameters = _scopes.Pop();
        foreach (var (_, box) in parameters)
            box.ReturnTo(_boxes);
        parameters.Clear();
        _idle.Push(parameters);
    }

    internal WorldActionParameterStorage Capture()
    {
        var copy = Empty();
        foreach (var (key, box) in _scopes.Peek())
            copy[key] = box.Clone(_boxes);
        return copy;
    }

    private WorldActionParameterStorage Empty() => _idle.TryPop(out var idle) ? idle : [];
}
