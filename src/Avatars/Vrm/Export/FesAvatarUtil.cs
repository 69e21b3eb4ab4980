namespace Tesmira.Avatars;

/// <summary>Small fixes to a character that is exported for other programs.</summary>
public static class FesAvatarUtil
{
    /// <summary>Lifts and tilts the feet as the shoes require, for a character that no pose controller moves.</summary>
    public static void AdjustHeelSole(SceneObject avatar)
    {
        if (
            avatar.Find(Bone.LeftFoot) is not { } leftFoot
            || avatar.Find(Bone.RightFoot) is not { } rightFoot
            || avatar.Find(Bone.Root) is not { } root
        )
            return;
        var lift = Math.Max(0, HeelSoleParameter.GetSoleThicknessOffset(leftFoot));
        var angle = HeelSoleParameter.GetHeelAngle(leftFoot);
        if (angle > 0 && avatar.Find(Bone.LeftToeBase) is { } leftToes && avatar.Find(Bone.RightToeBase) is { } rightToes)
        {
            var toeHeight = leftToes.Position.Y;
            foreach (var (bone, turn) in new[] { (leftFoot, angle), (rightFoot, angle), (leftToes, -angle), (rightToes, -angle) })
                bone.LocalRotation = Rotations.FromAngles(0, 0, turn) * bone.LocalRotation;
            // The toes stay on the floor.
            lift += toeHeight - leftToes.Position.Y;
        }
        root.LocalPosition += new Vector3(0, lift, 0);
    }

    public static void SetHairSpecularOff(SceneObject root)
    {
        foreach (var material in HairMaterials(root).Where(material => material.Has("_HairSpecularColor")))
            material.Set("_HairSpecularColor", Color.Black);
    }

    private static IEnumerable<Material> HairMaterials(SceneObject root) =>
        root.GetAllBelow<SkinnedRenderer>(inactiveToo: true)
            .Where(renderer => renderer.Owner.Name.Contains("Hair"))
            .SelectMany(renderer => renderer.Materials);
}
