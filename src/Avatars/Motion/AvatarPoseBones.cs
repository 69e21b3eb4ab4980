/*
 * Looks up a skeleton's bones by name in the constructor and wraps them in AvatarPoseBone objects.
 * Each wrapper can be reached in two ways: through its property, for code that bends one certain
 * bone, and through All, for loops that back up, restore or blend the whole set. A bone missing
 * from the skeleton gets an empty object under the root, so no property is null and callers need
 * no check.
 */
namespace Tesmira.Avatars;

/// <summary>The bones that follow the tracked face, found once.</summary>
internal sealed class AvatarPoseBones
{
    public AvatarPoseBones(ICharacterSkeleton skeleton)
    {
        var root = skeleton.RootBone;
        Avatar = Add(Bone.Root, root);
        Head = Find(Bone.Head);
        Neck = Find(Bone.Neck);
        Spine1 = Find(Bone.Spine1);
        Spine = Find(Bone.Spine);
        Hips = Find(Bone.Hips);
        LeftUpLeg = Find(Bone.LeftUpLeg);
        LeftLeg = Find(Bone.LeftLeg);
        LeftFoot = Find(Bone.LeftFoot);
        LeftToeBase = Find(Bone.LeftToeBase);
        RightUpLeg = Find(Bone.RightUpLeg);
        RightLeg = Find(Bone.RightLeg);
        RightFoot = Find(Bone.RightFoot);
        RightToeBase = Find(Bone.RightToeBase);
        // The shoulders have no property, but must be in All, so that they are restored and
        // blended along with the rest.
        Find(Bone.LeftShoulder);
        LeftArm = Find(Bone.LeftArm);
        LeftForeArm = Find(Bone.LeftForeArm);
        Find(Bone.RightShoulder);
        RightArm = Find(Bone.RightArm);
        RightForeArm = Find(Bone.RightForeArm);

        // In place of a bone that the skeleton lacks, an empty object is turned.
        AvatarPoseBone Find(string name) =>
            Add(name, skeleton.GetBone(name) ?? new CharacterBone(root.Transform, new SceneObject(name, root.Transform), isRoot: false));

        // Adding to All happens here and nowhere else, so a bone wrapped without this method would
        // miss every reset and transition. The list already exists, because property initializers
        // run before the constructor's body.
        AvatarPoseBone Add(string name, ICharacterBone bone)
        {
            var added = new AvatarPoseBone(name, bone);
            All.Add(added);
            return added;
        }
    }

    public List<AvatarPoseBone> All { get; } = [];

    /// <summary>The root, which turns and places the whole avatar.</summary>
    public AvatarPoseBone Avatar { get; }
    public AvatarPoseBone Head { get; }
    public AvatarPoseBone Neck { get; }
    public AvatarPoseBone Spine1 { get; }
    public AvatarPoseBone Spine { get; }
    public AvatarPoseBone Hips { get; }
    public AvatarPoseBone LeftUpLeg { get; }
    public AvatarPoseBone LeftLeg { get; }
    public AvatarPoseBone LeftFoot { get; }
    public AvatarPoseBone LeftToeBase { get; }
    public AvatarPoseBone RightUpLeg { get; }
    public AvatarPoseBone RightLeg { get; }
    public AvatarPoseBone RightFoot { get; }
    public AvatarPoseBone RightToeBase { get; }
    public AvatarPoseBone LeftArm { get; }
    public AvatarPoseBone LeftForeArm { get; }
    public AvatarPoseBone RightArm { get; }
    public AvatarPoseBone RightForeArm { get; }
}
