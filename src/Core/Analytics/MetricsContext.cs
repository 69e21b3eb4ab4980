namespace Tesmira.Core;

/// <summary>Features write their current state here, so that events logged meanwhile can include it.</summary>
public interface IMetricsContextSetter
{
    /// <summary>False when the key holds a value of another type, which then stays.</summary>
    bool SetValue<T>(string key, T value);

    bool RemoveValue(string key);
}

/// <summary>Holds the values that events read. A key keeps the type with which it was first written.</summary>
public sealed class MetricsContext : IMetricsContextSetter
{
    private readonly Dictionary<string, object> _memory = [];

    public bool SetValue<T>(string key, T value)
    {
        if (!_memory.TryGetValue(key, out var box))
        {
            box = new Box<T>();
            _memory.Add(key, box);
        }
        if (box is not Box<T> typed)
            return false;
        typed.Value = value;
        return true;
    }

    public bool TryGetValue<T>(string key, out T? value)
    {
        var typed = _memory.GetValueOrDefault(key) as Box<T>;
        value = typed is null ? default : typed.Value;
        return typed is not null;
    }

    public bool RemoveValue(string key) => _memory.Remove(key);

    private sealed class Box<T>
    {
        public T? Value;
    }
}

/// <summary>Writes values that are only valid while a state lasts. Disposing the scope removes them.</summary>
public sealed class MetricsContextScope(IMetricsContextSetter context) : IMetricsContextSetter, IDisposable
{
    private readonly HashSet<string> _keys = [];

    public bool SetValue<T>(string key, T value)
    {
        if (!context.SetValue(key, value))
            return false;
        _keys.Add(key);
        return true;
    }

    /// <summary>Only removes values that were written through this scope.</summary>
    public bool RemoveValue(string key)
    {
        if (!_keys.Remove(key))
            return false;
        context.RemoveValue(key);
        return true;
    }

    public void Dispose() => Clear();

    public void Clear()
    {
        foreach (var key in _keys)
            context.RemoveValue(key);
        _keys.Clear();
    }
}

public static class MetricsContextExtensions
{
    public static bool SetValue<T>(this IMetricsContextSetter context, MetricsValueDefinition<T> definition, T value) =>
        context.SetValue(definition.Name, value);

    public static bool SetValue<T>(this IMetricsContextSetter context, FuncMetricsEventValueDefinition<T> definition, Func<T> measure) =>
        context.SetValue(definition.Name, measure);

    public static bool RemoveValue<T>(this IMetricsContextSetter context, MetricsValueDefinition<T> definition) =>
        context.RemoveValue(definition.Name);

    public static MetricsContextScope CreateScope(this IMetricsContextSetter context) => new(context);
}
