namespace Engine;

/// <summary>Tells the region of every object of a human body.</summary>
internal sealed class BodyRegions(HumanBody body)
{
    private readonly Dictionary<string, BodyRegion> _byBone = body.Bones.ToDictionary(
        bone => bone.Name,
        bone => bone.Bone.Region() ?? BodyRegion.Head
    );

    /// <summary>The region of the nearest bone at or above the object; the root's if there is none.</summary>
    public BodyRegion Of(SceneObject sceneObject)
    {
        for (SceneObject? current = sceneObject; current != null; current = current.Parent)
            if (_byBone.TryGetValue(current.Name, out var region))
                return region;
        return BodyRegion.Root;
    }
}
