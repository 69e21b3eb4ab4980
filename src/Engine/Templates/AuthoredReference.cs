namespace Engine;

/// <summary>How members find what they refer to: an object or component of the tree, or an asset.</summary>
internal static class AuthoredReference
{
    /// <summary>Whether members of the type refer to something in the tree. Interfaces count as components.</summary>
    public static bool IsObjectReference(Type type) => type == typeof(SceneObject) || type.IsAssignableTo(typeof(Component)) || type.IsInterface;

    public static bool IsAssetReference(Type type) => type.IsAssignableTo(typeof(EngineObject)) && !IsObjectReference(type);

    /// <summary>The object itself or its component, whichever the type asks for.</summary>
    public static EngineObject? FindOn(SceneObject target, Type type)
    {
        if (type == typeof(SceneObject))
            return target;
        foreach (var component in target.GetAll<Component>())
            if (type.IsInstanceOfType(component))
                return component;
        return null;
    }

    /// <summary>The nearest match below: an object of this name, or its component of the type. Of equally near ones, the first.</summary>
    public static EngineObject? Nearest(SceneObject root, string name, Type type) => Nearest(root, name, target => FindOn(target, type));

    /// <summary>The same for anything that the function finds on an object. Objects for which it returns null are skipped.</summary>
    public static T? Nearest<T>(SceneObject root, string name, Func<SceneObject, T?> find)
        where T : class
    {
        var waiting = new Queue<SceneObject>([root]);
        while (waiting.TryDequeue(out var parent))
            foreach (var child in parent.Children)
            {
                if (child.Name == name && find(child) is { } found)
                    return found;
                waiting.Enqueue(child);
            }
        return null;
    }

    /// <summary>All such matches below, in tree order.</summary>
    public static IEnumerable<EngineObject> All(SceneObject root, string name, Type type) =>
        from target in root.SelfAndBelow()
        where target != root && target.Name == name
        let found = FindOn(target, type)
        where found != null
        select found;

    /// <summary>Follows a path of names; each leads to the nearest object below. The root answers to its own name too.</summary>
    public static EngineObject? Follow(SceneObject root, string path, Type type)
    {
        var names = path.Split('/');
        SceneObject? parent = root;
        foreach (var name in names[..^1])
            parent = parent is null ? null : (SceneObject?)Nearest(parent, name, typeof(SceneObject));
        return parent is null ? null : Nearest(parent, names[^1], type) ?? (path == root.Name ? FindOn(root, type) : null);
    }
}
