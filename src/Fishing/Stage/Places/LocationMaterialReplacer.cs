namespace Tesmira.Fishing;

/// <summary>Gives the sea of one phase the colours of the spot.</summary>
public sealed class LocationMaterialReplacer : Component
{
    [Authored]
    private readonly MeshRenderer _targetMeshRenderer;

    [Authored]
    public List<LocationMaterialSet> LocationMaterialViews { get; private set; } = [];

    public void SetMaterialArray(int index)
    {
        var chosen = LocationMaterialViews.ElementAtOrDefault(index) ?? LocationMaterialViews[0];
        foreach (var set in LocationMaterialViews)
            set.Owner.Active = set == chosen;
        _targetMeshRenderer.SharedMaterials = chosen.LocationMaterials;
    }
}

/// <summary>The materials of one spot. Its object shows only there.</summary>
public sealed class LocationMaterialSet : Component
{
    [Authored]
    public List<Material> LocationMaterials { get; private set; } = [];
}

/// <summary>Marks a spot at which a <see cref="LocationDirecting"/> may happen.</summary>
public sealed class LocationTarget : Component;
