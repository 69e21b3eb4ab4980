namespace Tesmira.Avatars;

/// <summary>The bones that follow the tracked face, found once.</summary>
internal sealed class AvatarPoseBones
{
    public AvatarPoseBones(ICharacterSkeleton skeleton)
    {
        var root = skeleton.RootBone;
        Avatar = Add(Bone.Root, root);
        (Head, Neck, Spine1, Spine, Hips) = (Find(Bone.Head), Find(Bone.Neck), Find(Bone.Spine1), Find(Bone.Spine), Find(Bone.Hips));
        (LeftUpLeg, LeftLeg, LeftFoot, LeftToeBase) = (Find(Bone.LeftUpLeg), Find(Bone.LeftLeg), Find(Bone.LeftFoot), Find(Bone.LeftToeBase));
        (RightUpLeg, RightLeg, RightFoot, RightToeBase) = (Find(Bone.RightUpLeg), Find(Bone.RightLeg), Find(Bone.RightFoot), Find(Bone.RightToeBase));
        Find(Bone.LeftShoulder);
        (LeftArm, LeftForeArm) = (Find(Bone.LeftArm), Find(Bone.LeftForeArm));
        Find(Bone.RightShoulder);
        (RightArm, RightForeArm) = (Find(Bone.RightArm), Find(Bone.RightForeArm));

        // What the skeleton lacks turns unseen.
        AvatarPoseBone Find(string name) =>
            Add(name, skeleton.GetBone(name) ?? new CharacterBone(root.Transform, new SceneObject(name, root.Transform), isRoot: false));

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
