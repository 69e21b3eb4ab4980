namespace Tesmira.Features;

/// <summary>How high people reach when they hold themselves upright: however they nod or bow it stays the same, for all who watch.</summary>
public static class UprightHeight
{
    /// <summary>How far the chin lies below the joint of the head, in metres.</summary>
    private const float Chin = 0.05f;

    /// <summary>From there to the top of hair that is one piece with the body.</summary>
    private const float UsualHair = 0.3f;

    private static readonly string[] Joints = [Bone.Spine, Bone.Spine1, Bone.Neck, Bone.HeadPivot, Bone.Head];

    /// <returns>Where the chin and the top of hair, hats and ears are in the scene. Null without a head.</returns>
    public static (float Chin, float Top)? Measure(ICharacterView? character)
    {
        if (character.GetTransform(Bone.Head) is not { } head)
            return null;
        var bones = Joints.Select(character!.GetSkeleton().GetBone).OfType<ICharacterBone>().ToList();
        var pose = bones.ConvertAll(static bone => bone.Transform.LocalRotation);
        bones.ForEach(static bone => bone.Restore());
        var height = (head.Position.Y - Chin, character.GetTopOfHeadwear() ?? head.Position.Y + UsualHair);
        foreach (var (bone, rotation) in bones.Zip(pose))
            bone.Transform.LocalRotation = rotation;
        return height;
    }
}
