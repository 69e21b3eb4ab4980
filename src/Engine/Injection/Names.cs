/*
 * Builds readable names recursively from element types, type arguments and declaring types, so a
 * list of integers reads List<Int32>.
 */
namespace Engine;

/// <summary>Class names as code writes them, for messages.</summary>
internal static class Names
{
    public static string Of(Type type)
    {
        if (type.IsArray)
            return Of(type.GetElementType()!) + "[]";
        var name = type.IsGenericType
            ? $"{type.Name.Split('`')[0]}<{string.Join(", ", type.GetGenericArguments().Select(argument => Of(argument)))}>"
            : type.Name;
        // A type parameter also has a declaring type. Writing that out would list the parameter
        // again, and the recursion would never end.
        return type is { IsNested: true, IsGenericParameter: false } ? $"{Of(type.DeclaringType!)}.{name}" : name;
    }

    public static string Of(Type type, object? id) => id is null ? Of(type) : $"{Of(type)} with the identifier {id}";
}
