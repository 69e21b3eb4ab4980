namespace Engine;

/// <summary>Values given for one product. Each goes to the first parameter or marked member of its type.</summary>
internal sealed class Arguments(IEnumerable<Argument> values)
{
    private readonly List<Argument> _left = [.. values];

    /// <summary>The first that nobody took.</summary>
    public Argument? Left => _left.Count > 0 ? _left[0] : null;

    public bool TryTake(Type type, out object? value)
    {
        var index = _left.FindIndex(argument => argument.Type.IsAssignableTo(type));
        value = index < 0 ? null : _left[index].Value;
        if (index >= 0)
            _left.RemoveAt(index);
        return index >= 0;
    }
}

/// <summary>A value, with the type by which it is matched, since null has none.</summary>
internal readonly record struct Argument(Type Type, object? Value)
{
    public static Argument[] Of(ReadOnlySpan<object> values)
    {
        var arguments = new Argument[values.Length];
        for (var i = 0; i < values.Length; i++)
            arguments[i] = new Argument(values[i].GetType(), values[i]);
        return arguments;
    }
}
