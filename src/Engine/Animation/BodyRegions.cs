namespace Engine;

/// <summary>Tells the region of every object of a human body.</summary>
internal sealed class BodyRegions(HumanBody body)
{
    private readonly Dictionary<string, BodyRegion> _byBone = body.Bones.ToDictionary(bone => bone.Name, bone => Of(bone.Bone));

    /// <summary>The region of the nearest bone at or above the object; what stands above all bones is the root.</summary>
    public BodyRegion Of(SceneObject place)
    {
        for (SceneObject? at = place; at != null; at = at.Parent)
            if (_byBone.TryGetValue(at.Name, out var region))
                return region;
        return BodyRegion.Root;
    }

    public static BodyRegion Of(HumanBone bone) =>
        bone switch
        {
            HumanBone.Hips or HumanBone.Spine or HumanBone.Chest or HumanBone.UpperChest => BodyRegion.Body,
            HumanBone.LeftUpperLeg or HumanBone.LeftLowerLeg or HumanBone.LeftFoot or HumanBone.LeftToes => BodyRegion.LeftLeg,
            HumanBone.RightUpperLeg or HumanBone.RightLowerLeg or HumanBone.RightFoot or HumanBone.RightToes => BodyRegion.RightLeg,
            HumanBone.LeftShoulder or HumanBone.LeftUpperArm or HumanBone.LeftLowerArm or HumanBone.LeftHand => BodyRegion.LeftArm,
            HumanBone.RightShoulder or HumanBone.RightUpperArm or HumanBone.RightLowerArm or HumanBone.RightHand => BodyRegion.RightArm,
            >= HumanBone.LeftThumbProximal and <= HumanBone.LeftLittleDistal => BodyRegion.LeftFingers,
            >= HumanBone.RightThumbProximal and <= HumanBone.RightLittleDistal => BodyRegion.RightFingers,
            _ => BodyRegion.Head,
        };
}
