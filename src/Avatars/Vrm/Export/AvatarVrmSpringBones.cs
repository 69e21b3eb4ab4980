/*
 * Turns the spring settings of a character into the chains and sphere colliders of a VRM file. The
 * constructor does the conversion: it records which bones of the copy swing, puts a capsule on the
 * head, then makes chains from the topmost swinging bones. Chains share colliders through a
 * dictionary keyed by bone. Offsets and radii are read from the copy's current transforms, so this
 * has to run before the bones are normalised.
 */
namespace Tesmira.Avatars;

/// <summary>One chain as VRM files describe it. Its root bone and everything below swing.</summary>
internal sealed class AvatarVrmSpringBone(SceneObject rootBone)
{
    public SceneObject RootBone { get; set; } = rootBone;
    public float StiffnessForce { get; set; }
    public float GravityPower { get; set; }
    public Vector3 GravityDir { get; init; }
    public float DragForce { get; set; } = 0.4f;
    public float HitRadius { get; set; }
    public SceneObject? Center { get; init; }
    public List<VrmSpheres> ColliderGroups { get; init; } = [];
}

/// <summary>The colliders on one object. Offsets go along the axes of a character that faces +Z, as the format requires.</summary>
internal sealed record VrmSpheres(SceneObject Node, IReadOnlyList<Vector3> Offsets, float Radius);

/// <summary>Converts what swings on a character into chains and colliders of a VRM file, while the copy still has its own axes and sizes.</summary>
internal sealed class AvatarVrmSpringBones
{
    private const float HeadCapsuleRadius = 0.04f;
    private const float HeadCapsuleHeight = 0.1f;

    private readonly AvatarCopy _avatar;
    /// <summary>
    /// Keys are bones of the copy, but the colliders inside the values still name bones of the
    /// source character, hence the lookup in ConvertCollider.
    /// </summary>
    private readonly Dictionary<SceneObject, SpringBone> _springs = [];
    private readonly Dictionary<SceneObject, VrmSpheres> _colliders = [];
    private readonly VrmSpheres? _headCapsule;

    public AvatarVrmSpringBones(AvatarCopy avatar, AvatarVrmExporter.SpringBoneStyle style)
    {
        _avatar = avatar;
        // With this style Chains and ColliderGroups stay empty and Secondary stays null.
        if (style == AvatarVrmExporter.SpringBoneStyle.None)
            return;
        var limitsHair = style == AvatarVrmExporter.SpringBoneStyle.HairLimited;
        // With BackHair left out, swinging bones below it can become tops themselves. If it
        // stayed, it would be the top, and LimitRootBone would return null for it because its name
        // does not end in 1.
        foreach (var spring in avatar.Springs.Bones)
            if (avatar.CopyOf(spring.Bone) is { Name: not (Bone.LeftBreast1 or Bone.RightBreast1) } bone && !(limitsHair && bone.Name == "BackHair"))
                _springs[bone] = spring;
        if (avatar.Root.Find(Bone.Head) is { } head)
            _headCapsule = AddCollider(new SceneObject("HeadCapsuleCollider", head), Vector3.Zero, HeadCapsuleRadius, HeadCapsuleHeight);
        Secondary = new SceneObject("secondary", avatar.Root);
        // A chain moves everything below its root, so a swinging bone below another one gets no
        // chain of its own; otherwise two chains would move it.
        foreach (
            var top in avatar.Root.SelfAndBelow().Where(bone => Swings(bone) && !_springs.Keys.Any(other => other != bone && bone.IsBelow(other)))
        )
            if ((limitsHair ? LimitRootBone(top) : top) is { } rootBone)
                Chains.Add(CreateSpringBone(top, rootBone));
    }

    public List<AvatarVrmSpringBone> Chains { get; } = [];
    public IReadOnlyCollection<VrmSpheres> ColliderGroups => _colliders.Values;

    /// <summary>The object on which readers of the file put the chains.</summary>
    public SceneObject? Secondary { get; }

    public bool Swings(SceneObject bone) => _springs.ContainsKey(bone);

    /// <summary>Where a chain begins when hair is limited; null when it is not to swing.</summary>
    internal static SceneObject? LimitRootBone(SceneObject top)
    {
        var name = top.Name;
        if (name.StartsWith("Acc") || !name.Contains("Hair"))
            return top;
        // HairA1 gives HairA2 if HairA3 exists below it as well. A shorter strand, or a name
        // without the final 1, gives null.
        return !name.StartsWith("FrontCenter") && name.EndsWith('1') && top.Find(name[..^1] + "3") is not null ? top.Find(name[..^1] + "2") : null;
    }

    private AvatarVrmSpringBone CreateSpringBone(SceneObject top, SceneObject rootBone)
    {
        // The settings come from the top bone even if the chain begins further down.
        var source = _springs[top];
        var gravity = source.SpringForce + new Vector3(0, -10, 0);
        var direction = gravity.Length() > 0.00001f ? Vector3.Normalize(gravity) : Vector3.Zero;
        // The narrower axis counts, and a missing limit is 360. Limits of -10 and 10 give 20,
        // which halves the power below; from 40 on nothing is taken off.
        var freedom = Math.Min(Range(source.YAngleLimits), Range(source.ZAngleLimits));
        var power = Math.Min(gravity.Length() / 60 * 0.5f, 2) * Math.Min(freedom * 0.025f, 1);
        var stiffness = (power + source.StiffnessForce * 0.5f) * (source.AngularStiffness * 0.01f) + source.DragForce;
        var colliders = top.SelfAndBelow().Where(Swings).SelectMany(bone => _springs[bone].Colliders).Select(ConvertCollider);
        var isOnHead = _headCapsule != null && top.IsBelow(_headCapsule.Node.Parent!);
        // Stiffness above 4 is put on a logarithmic scale: 50 becomes log10(100) = 2. If the
        // spring force cancels gravity, the zero direction becomes straight down.
        return new AvatarVrmSpringBone(rootBone)
        {
            StiffnessForce = stiffness > 4 ? Math.Clamp(MathF.Log10(2 * stiffness), 0, 4) : stiffness,
            GravityDir = direction.Y == 0 ? direction with { Y = -1 } : direction,
            HitRadius = HitRadiusOf(top.Name, source.Radius),
            Center = rootBone.Name.Contains("Skirt") ? _avatar.Root.Find(Bone.Hips) : null,
            ColliderGroups = [.. colliders.Append(isOnHead ? _headCapsule : null).OfType<VrmSpheres>().Distinct()],
        };

        static float Range((float Min, float Max)? limits) => limits is var (min, max) ? max - min : 360;
    }

    private float HitRadiusOf(string name, float radius)
    {
        // At scale 1, a front skirt bone of radius 0.03 gets 0.036, which the minimum raises to
        // 0.05.
        var scale = _avatar.RootScale;
        if (name.Contains("Skirt"))
            radius = Math.Max(radius * scale * 1.2f, name.Contains("Front") ? scale * 0.05f : 0);
        if (name.Contains("AccRightEar") || name.Contains("AccLeftEar"))
            radius = 0.005f;
        return scale < 1 && name.Contains("Tie") ? radius * scale : radius;
    }

    /// <summary>
    /// Chains that touch the same bone get the same instance, which Distinct then reduces to one
    /// entry per chain.
    /// </summary>
    private VrmSpheres? ConvertCollider(SpringCollider collider) =>
        _avatar.CopyOf(collider.Bone) is { } bone
            ? _colliders.GetValueOrDefault(bone) ?? AddCollider(bone, collider.Position, collider.Radius, collider.Length)
            : null;

    /// <summary>The format knows only spheres, so a capsule becomes a row of them along the bone.</summary>
    private VrmSpheres AddCollider(SceneObject node, Vector3 position, float radius, float length)
    {
        // The head's capsule has 0.1 / 0.04 = 2.5, so three spheres at 0, -0.05 and -0.1 along X.
        // A single sphere needs no step, which avoids dividing by zero.
        var count = length > 0 && radius > 0 ? (int)MathF.Ceiling(length / radius) : 1;
        var step = new Vector3(count == 1 ? 0 : -length / (count - 1), 0, 0);
        // TransformNormal applies the node's rotation and scale but not its position, so offsets
        // stay relative to the node.
        var offsets = Enumerable.Range(0, count).Select(i => Vector3.TransformNormal(position + step * i, node.LocalToWorld));
        var spheres = new VrmSpheres(node, [.. offsets], radius * node.Scale.X);
        _colliders[node] = spheres;
        return spheres;
    }
}
