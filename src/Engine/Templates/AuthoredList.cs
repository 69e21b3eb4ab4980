namespace Engine;

/// <summary>The kinds of list that a member may be: an array, a <see cref="List{T}"/> or one of their interfaces.</summary>
internal static class AuthoredList
{
    /// <summary>The type of the items, or null for anything that isn't a list.</summary>
    public static Type? ItemOf(Type type)
    {
        if (type.IsArray)
            return type.GetElementType();
        if (!type.IsGenericType)
            return null;
        var kind = type.GetGenericTypeDefinition();
        return kind == typeof(List<>) || (kind.IsInterface && typeof(List<>).GetInterfaces().Any(listInterface => listInterface.Name == kind.Name))
            ? type.GetGenericArguments()[0]
            : null;
    }

    /// <summary>Makes a list of the type with these items.</summary>
    public static object Make(Type type, Type item, IReadOnlyList<object?> items)
    {
        var array = Array.CreateInstance(item, items.Count);
        for (var i = 0; i < items.Count; i++)
            array.SetValue(items[i], i);
        return type.IsArray || type.IsInterface ? array : Activator.CreateInstance(type, array)!;
    }
}
