namespace Tesmira.Avatars;

/// <summary>Creates the springs and colliders that a VRM file describes.</summary>
internal static class VrmSpringMaker
{
    /// <summary>How far beyond the last bone of a chain its end is taken to be.</summary>
    private const float TipLength = 0.07f;

    /// <summary>The format gives its forces for this many steps a second.</summary>
    private const float Steps = 60;

    public static void Build(SpringManager manager, ModelFile model, VrmSprings springs)
    {
        var colliders = springs.ColliderGroups.Select(group => CollidersOf(group, model)).ToArray();
        foreach (var group in springs.BoneGroups)
        {
            SpringCollider[] groupColliders = [.. group.ColliderGroups.SelectMany(index => colliders.ElementAtOrDefault(index) ?? [])];
            foreach (var chain in group.Bones)
                if (model.Nodes.ElementAtOrDefault(chain) is { } root)
                    foreach (var bone in root.SelfAndBelow())
                        manager.Add(MakeBone(bone, group, groupColliders));
        }
    }

    private static SpringBone MakeBone(SceneObject bone, VrmSpringGroup group, SpringCollider[] colliders)
    {
        var tip = bone.Children.Count > 0 ? bone.Children[0].LocalPosition : EndOf(bone);
        var length = Math.Max(0.001f, (tip * bone.Scale).Length());
        return new SpringBone(bone, tip)
        {
            StiffnessForce = group.Stiffness * Steps / length,
            DragForce = Math.Clamp(group.DragForce, 0, 1),
            SpringForce = group.GravityPower * Steps * new Vector3(group.GravityDir.X, group.GravityDir.Y, group.GravityDir.Z),
            IsVrm = true,
            Radius = group.HitRadius,
            Colliders = colliders,
        };
    }

    /// <summary>The tip of a chain's last bone, in the direction from the bone before it to this bone.</summary>
    private static Vector3 EndOf(SceneObject bone) =>
        bone.LocalPosition == Vector3.Zero ? new Vector3(0, -TipLength, 0) : Vector3.Normalize(bone.LocalPosition) * TipLength;

    private static SpringCollider[] CollidersOf(VrmColliderGroup group, ModelFile model) =>
        model.Nodes.ElementAtOrDefault(group.Node) is { } bone
            ?
            [
                .. (group.Colliders ?? []).Select(collider => new SpringCollider(
                    bone,
                    // The format counts depth backwards here, and models are mirrored when they are read.
                    new Vector3(-collider.Offset.X, collider.Offset.Y, -collider.Offset.Z),
                    collider.Radius,
                    0
                )),
            ]
            : [];
}
