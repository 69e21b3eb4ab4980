namespace Engine;

/// <summary>Copies of live objects, templates and data assets: one rule for all.</summary>
public static class Copying
{
    /// <summary>
    /// Copies a scene object with all below it, or the object that carries a component (and gives the copy's
    /// component), or a single asset. Authored members are copied, references inside the tree lead to the copy,
    /// references to the outside stay, everything else starts fresh. Materials, meshes, textures, clips and controllers
    /// are copied whole. The copy is named "name(Clone)" and is not injected.
    /// </summary>
    public static T Copy<T>(this T original, SceneObject? parent = null)
        where T : EngineObject => throw null!;
}
