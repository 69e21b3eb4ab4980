namespace Tesmira.Avatars;

/// <summary>The materials of a part that shares its model with others.</summary>
public sealed class SharedFbxParameter : DataAsset
{
    [Authored]
    public ObjectTemplate? SourceFbx { get; init; }

    [Authored]
    public List<Material> ActualMaterials { get; init; } = [];

    /// <summary>Assigns the materials to the renderers in order. Renderers for which none is left keep their own.</summary>
    public void SetupMaterils(SceneObject model)
    {
        var next = 0;
        foreach (var renderer in model.GetAllBelow<Renderer>(inactiveToo: true))
        {
            Material[] materials = [.. ActualMaterials.Skip(next).Take(renderer.SharedMaterials.Count)];
            next += materials.Length;
            if (materials.Length > 0)
                renderer.SharedMaterials = materials;
        }
    }
}
