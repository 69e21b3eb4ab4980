namespace Tesmira.DevTools;

/// <summary>A blend shape of the face as an animation addresses it.</summary>
/// <param name="Path">Of its renderer, below the avatar's root.</param>
public sealed record AnimBlendShape(string Path, string Name, float Weight)
{
    public const string PrefixBlendShape = "blendShape.";

    private static readonly string[] FaceSlots = [Slot.FaceEyes, Slot.FaceMouth, Slot.Eyebrows];

    /// <summary>By name, without the shapes that make the face what it is.</summary>
    public static Dictionary<string, AnimBlendShape> GetBlendShapeMap(SceneObject root)
    {
        var map = new Dictionary<string, AnimBlendShape>();
        foreach (var skin in root.GetAllBelow<SkinnedRenderer>().Where(static skin => skin.Mesh != null && FaceSlots.Any(skin.Owner.Name.Contains)))
        foreach (var (name, _, _) in skin.Mesh!.BlendShapes.Where(static shape => !shape.Name.Contains(".chin") && !shape.Name.Contains(".form_")))
            map[PrefixBlendShape + name] = new(GetRelativePath(root, skin.Owner), PrefixBlendShape + name, skin.GetBlendShape(name));
        return map;
    }

    public static string GetRelativePath(SceneObject root, SceneObject target) =>
        target.Parent == null || target.Parent == root ? target.Name : $"{GetRelativePath(root, target.Parent)}/{target.Name}";
}
