namespace Tesmira.Avatars;

/// <summary>
/// What can be seen of a character, in its rest pose, as a hidden tree of bare objects and renderers that an export may change at will.
/// Meshes are still the shared ones at first: steps replace them and never write into them.
/// </summary>
internal sealed class AvatarCopy : IDisposable
{
    private static readonly string[] Palms = ["ACC_LeftPalm", Bone.AccRightPalm];

    private readonly Dictionary<SceneObject, SceneObject> _copies = [];

    public AvatarCopy(CharacterView character, string name, bool keepHandAccessories)
    {
        var source = character.Owner;
        Body = character.Animator.Body!;
        Springs = source.Require<SpringManager>();
        RootScale = source.Require<BodySizeChanger>().RootScale.CurrentValue;
        Face = source.GetBelow<FaceShapeChanger>(inactiveToo: true);

        var shown = Shown(source, keepHandAccessories).ToHashSet();
        var renderers = source
            .GetAllBelow<Renderer>(inactiveToo: true)
            .Where(renderer => renderer.Enabled && shown.Contains(renderer.Owner) && renderer.GetMesh() != null)
            .ToList();
        // Copies bones in use even if they are hidden: headgear hides the accessory points that it replaces, and may hang on one itself.
        foreach (var bone in renderers.OfType<SkinnedRenderer>().SelectMany(renderer => renderer.Bones.Append(renderer.RootBone)))
        {
            var above = bone;
            while (above != null && above.IsBelow(source) && shown.Add(above))
                above = above.Parent;
        }

        Root = new SceneObject(name) { Active = false };
        _copies[source] = Root;
        foreach (var part in source.SelfAndBelow().Skip(1).Where(shown.Contains))
            CopyObject(part, character.RestPoseOf(part));
        foreach (var renderer in renderers)
            CopyRenderer(renderer);
    }

    public SceneObject Root { get; }
    public HumanBody Body { get; }
    public FaceShapeChanger? Face { get; }
    public float RootScale { get; }

    /// <summary>The character's own; <see cref="CopyOf"/> finds their bones here.</summary>
    public SpringManager Springs { get; }

    /// <summary>Objects whose renderers were worn on the head.</summary>
    public HashSet<SceneObject> OnHead { get; } = [];

    public List<Renderer> Renderers => [.. Root.GetAllBelow<Renderer>(inactiveToo: true)];
    public List<SkinnedRenderer> Skinned => [.. Root.GetAllBelow<SkinnedRenderer>(inactiveToo: true)];

    /// <summary>How each of the materials that the baking has made is to be drawn.</summary>
    public Dictionary<Material, MToon> Surfaces { get; } = [];

    public SceneObject? CopyOf(SceneObject? original) => original is null ? null : _copies.GetValueOrDefault(original);

    /// <summary>Its own meshes and textures never reach the graphics card, so nothing else has to be freed.</summary>
    public void Dispose() => Root.DestroyNow();

    private static IEnumerable<SceneObject> Shown(SceneObject part, bool keepHandAccessories) =>
        part
            .Children.Where(child => child.Active && (keepHandAccessories || !Palms.Contains(child.Name)))
            .SelectMany(child => Shown(child, keepHandAccessories))
            .Prepend(part);

    private void CopyObject(SceneObject part, (Vector3 Position, Quaternion Rotation) rest)
    {
        var copy = new SceneObject(part.Name, _copies[part.Parent!]);
        _copies[part] = copy;
        copy.LocalPosition = rest.Position;
        copy.LocalRotation = rest.Rotation;
        copy.LocalScale = part.LocalScale;
        if (part.Get<HeelSole>() is { } shoe)
            HeelSoleParameter.SetupHeelSole(
                copy,
                new HeelSoleParameter { HeelAngle = shoe.HeelAngle, SoleThicknessOffset = shoe.SoleThicknessOffset }
            );
    }

    private void CopyRenderer(Renderer source)
    {
        var owner = _copies[source.Owner];
        Renderer copy = source is SkinnedRenderer skinned ? CopySkin(skinned, owner.Add<SkinnedRenderer>()) : owner.Add<MeshRenderer>();
        copy.SetMesh(MeshOf(source));
        copy.SharedMaterials = [.. source.Materials.Select(material => material.Copy())];
        copy.Overrides = source.Overrides;
        if (Root.Find(Bone.Head) is { } head && owner.IsBelow(head))
            OnHead.Add(owner);
    }

    /// <summary>Only our own program knows when to give a skirt the shape that it has on a seat.</summary>
    private Mesh MeshOf(Renderer source)
    {
        var mesh = source.GetMesh()!;
        if (source != Springs.Skirt?.Cloth)
            return mesh;
        mesh = mesh.Copy();
        mesh.BlendShapes.Clear();
        mesh.Apply();
        return mesh;
    }

    /// <summary>The form of mouth and chin belongs to the look; the expression of the moment does not.</summary>
    private SkinnedRenderer CopySkin(SkinnedRenderer source, SkinnedRenderer copy)
    {
        copy.Mesh = source.Mesh;
        copy.RootBone = CopyOf(source.RootBone);
        copy.Bones = [.. source.Bones.Select(CopyOf)];
        foreach (var shape in source.Mesh!.BlendShapes.Where(shape => shape.Name.Contains(".form_") || shape.Name.Contains(".chin")))
            copy.SetBlendShape(shape.Name, source.GetBlendShape(shape.Name));
        return copy;
    }
}
