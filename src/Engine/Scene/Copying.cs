namespace Engine;

/// <summary>Copies of live objects, templates and data assets: one rule for all.</summary>
public static class Copying
{
    /// <summary>
    /// Copies a scene object with all below it, or the object that carries a component (and returns the copy's
    /// component), or a single asset. Authored members are copied, references inside the tree lead to the copy,
    /// references to the outside stay, everything else starts fresh. Materials, meshes, textures, clips and controllers
    /// are copied whole. The copy is named "name(Clone)" and is not injected.
    /// </summary>
    public static T Copy<T>(this T original, SceneObject? parent = null)
        where T : EngineObject
    {
        if (original == null)
            throw new ArgumentNullException(nameof(original), "What is destroyed cannot be copied.");
        if (original is not (SceneObject or Component))
            return WithCloneName((T)original.CopyAsset());
        var copy = CopyOutsideScene(original);
        Attach(RootOf(copy), parent);
        return copy;
    }

    /// <summary>The same, but the copy stays outside the scene until it gets a parent, so that it can be filled before it wakes.</summary>
    internal static T CopyOutsideScene<T>(T original)
        where T : EngineObject
    {
        var root = RootOf(original);
        var copies = new Dictionary<EngineObject, EngineObject>();
        var copy = MakeTree(root, null, copies);
        foreach (var (from, to) in copies)
            if (from is Component)
                AuthoredType.Of(from.GetType()).Copy(from, to, copies);
        WithCloneName(copy);
        return (T)copies[original];
    }

    /// <summary>Gives a copy its parent; without one, it becomes a root of the scene. Below a UI element, the copy becomes one too.</summary>
    internal static void Attach(SceneObject copy, SceneObject? parent)
    {
        if (parent is { HasRect: true })
            copy.MakeRect();
        copy.SetParent(parent, Keep.Local);
    }

    /// <summary>The object to which the copied thing belongs.</summary>
    internal static SceneObject RootOf(EngineObject original) => original as SceneObject ?? ((Component)original).Owner;

    private static SceneObject MakeTree(SceneObject original, SceneObject? parent, Dictionary<EngineObject, EngineObject> copies)
    {
        var copy = original.CopyNode(parent);
        copies.Add(original, copy);
        foreach (var component in original.Components)
            if (component is not StageStream)
                copies.Add(component, copy.Put((Component)AuthoredType.Of(component.GetType()).Make()));
        foreach (var child in original.Children)
            MakeTree(child, copy, copies);
        return copy;
    }

    private static T WithCloneName<T>(T copy)
        where T : EngineObject
    {
        copy.Name += "(Clone)";
        return copy;
    }
}
