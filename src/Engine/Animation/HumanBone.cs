/*
 * Lists the bones and regions of a human body and maps the one to the other. The numbers matter in
 * both enums: Region tests the fingers as ranges of bone numbers, and AnimatorLayer uses region
 * numbers as bit positions in its mask. BodyRegions calls Region for each bone of a body and then
 * finds the region of any object by walking up its parents.
 */
namespace Engine;

/// <summary>The bones of a human body that an avatar may have. Their numbers travel between devices: never change the order.</summary>
public enum HumanBone
{
    Hips,
    LeftUpperLeg,
    RightUpperLeg,
    LeftLowerLeg,
    RightLowerLeg,
    LeftFoot,
    RightFoot,
    Spine,
    Chest,
    Neck,
    Head,
    LeftShoulder,
    RightShoulder,
    LeftUpperArm,
    RightUpperArm,
    LeftLowerArm,
    RightLowerArm,
    LeftHand,
    RightHand,
    LeftToes,
    RightToes,
    /// <summary>
    /// Region gives null for the eyes and the jaw, and BodyRegions then counts them as Head.
    /// </summary>
    LeftEye,
    RightEye,
    Jaw,
    /// <summary>
    /// The left fingers fill 24 to 38 without a gap, and Region relies on that.
    /// </summary>
    LeftThumbProximal,
    LeftThumbIntermediate,
    LeftThumbDistal,
    LeftIndexProximal,
    LeftIndexIntermediate,
    LeftIndexDistal,
    LeftMiddleProximal,
    LeftMiddleIntermediate,
    LeftMiddleDistal,
    LeftRingProximal,
    LeftRingIntermediate,
    LeftRingDistal,
    LeftLittleProximal,
    LeftLittleIntermediate,
    LeftLittleDistal,
    /// <summary>
    /// The right fingers follow in the same way, from 39 to 53.
    /// </summary>
    RightThumbProximal,
    RightThumbIntermediate,
    RightThumbDistal,
    RightIndexProximal,
    RightIndexIntermediate,
    RightIndexDistal,
    RightMiddleProximal,
    RightMiddleIntermediate,
    RightMiddleDistal,
    RightRingProximal,
    RightRingIntermediate,
    RightRingDistal,
    RightLittleProximal,
    RightLittleIntermediate,
    RightLittleDistal,
    /// <summary>
    /// Stands last, as 54, outside both finger ranges, although it belongs to the body.
    /// </summary>
    UpperChest,
}

/// <summary>Regions of the body that a layer's mask covers.</summary>
public enum BodyRegion
{
    /// <summary>
    /// No bone maps to this region; BodyRegions returns it for objects with no bone at or above
    /// them. Values here must stay below 32 to fit the mask's bits.
    /// </summary>
    Root,
    Body,
    Head,
    LeftLeg,
    RightLeg,
    LeftArm,
    RightArm,
    LeftFingers,
    RightFingers,
}

/// <summary>
/// A bone added to the enum needs a case here, or it gets no region and BodyRegions treats it as
/// part of the head.
/// </summary>
public static class HumanBones
{
    /// <summary>The region to which the bone belongs; none for eyes and jaw, which no mask covers.</summary>
    public static BodyRegion? Region(this HumanBone bone) =>
        bone switch
        {
            HumanBone.Hips or HumanBone.Spine or HumanBone.Chest or HumanBone.UpperChest => BodyRegion.Body,
            HumanBone.Neck or HumanBone.Head => BodyRegion.Head,
            HumanBone.LeftUpperLeg or HumanBone.LeftLowerLeg or HumanBone.LeftFoot or HumanBone.LeftToes => BodyRegion.LeftLeg,
            HumanBone.RightUpperLeg or HumanBone.RightLowerLeg or HumanBone.RightFoot or HumanBone.RightToes => BodyRegion.RightLeg,
            HumanBone.LeftShoulder or HumanBone.LeftUpperArm or HumanBone.LeftLowerArm or HumanBone.LeftHand => BodyRegion.LeftArm,
            HumanBone.RightShoulder or HumanBone.RightUpperArm or HumanBone.RightLowerArm or HumanBone.RightHand => BodyRegion.RightArm,
            >= HumanBone.LeftThumbProximal and <= HumanBone.LeftLittleDistal => BodyRegion.LeftFingers,
            >= HumanBone.RightThumbProximal and <= HumanBone.RightLittleDistal => BodyRegion.RightFingers,
            _ => null,
        };
}
