namespace Tesmira.Worlds;

/// <summary>Where a script's value comes from: a variable, a constant, an action parameter, an expression or a list.</summary>
public interface IWorldValueSource
{
    /// <summary>Whether <see cref="OnUpdated"/> reports its changes.</summary>
    bool IsObservable(IWorldVariableContext context);

    bool IsReadOnly(IWorldVariableContext context);

    WorldPrimitiveType GetPrimitiveType(IWorldVariableContext context);

    /// <summary>The source's own box or one that the next read overwrites: take the value out at once.</summary>
    IWorldBoxedValue? GetBoxedValue(IWorldVariableContext context);

    bool TrySetBoxedValue(IWorldVariableContext context, IWorldBoxedValue newValue, out bool modified);

    Observable<Unit> OnUpdated(IWorldVariableContext context);
}

public interface IWorldValueSourceGetter<out T> : IWorldValueSource
{
    T? GetValue(IWorldVariableContext context);
}

public interface IWorldValueSource<T> : IWorldValueSourceGetter<T>
{
    /// <returns>Whether the value has changed.</returns>
    bool SetValue(IWorldVariableContext context, T? newValue);
}

/// <summary>What evaluating a value may use: the parameters of the running chain, and the frame's budget of calls.</summary>
public interface IWorldVariableContext
{
    /// <summary>Spends one call; false once the budget is spent.</summary>
    bool VerifyMethodCall();

    bool TryGetActionParameter(string key, out IWorldBoxedValue? value);

    bool TrySetActionParameter(string key, IWorldBoxedValue newValue, out bool modified);

    bool TrySetTypedActionParameter<T>(string key, T? newValue, out bool modified);
}

/// <summary>For evaluating values outside a running world. It has no action parameters.</summary>
public sealed class EditorWorldVariableContext : IWorldVariableContext
{
    private int _count;

    public void Clear() => _count = 0;

    public bool VerifyMethodCall()
    {
        _count++;
        return _count < WorldActionContext.HardLimitCallCount && WorldActionContext.HasStackLeft;
    }

    public bool TryGetActionParameter(string key, out IWorldBoxedValue? value)
    {
        value = null;
        return false;
    }

    public bool TrySetActionParameter(string key, IWorldBoxedValue newValue, out bool modified) => modified = false;

    public bool TrySetTypedActionParameter<T>(string key, T? newValue, out bool modified) => modified = false;
}
