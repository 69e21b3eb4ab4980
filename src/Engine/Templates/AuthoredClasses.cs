using System.Reflection;

namespace Engine;

/// <summary>The classes that files may name: components and data assets of the engine and of the app's assemblies.</summary>
internal sealed class AuthoredClasses
{
    private readonly Dictionary<string, Type?> _classes = [];

    public AuthoredClasses(IEnumerable<Assembly> assemblies)
    {
        foreach (var type in assemblies.Append(typeof(Component).Assembly).Distinct().SelectMany(assembly => assembly.GetTypes()))
        {
            if (type.IsAbstract || type.IsGenericType || !(type.IsAssignableTo(typeof(Component)) || type.IsAssignableTo(typeof(DataAsset))))
                continue;
            _classes[type.FullName!.Replace('+', '.')] = type;
            // A name that two classes share stands for neither.
            if (!_classes.TryAdd(type.Name, type) && _classes[type.Name] != type)
                _classes[type.Name] = null;
        }
    }

    /// <summary>The class of this name that derives from the base, or null with the reason.</summary>
    public Type? Find(string name, Type @base, out string fault)
    {
        fault =
            !_classes.TryGetValue(name, out var type) ? $"There is no class '{name}'."
            : type == null ? $"Several classes are called '{name}'; name it with its namespace."
            : $"'{name}' is no {@base.Name}.";
        return type?.IsAssignableTo(@base) == true ? type : null;
    }
}
