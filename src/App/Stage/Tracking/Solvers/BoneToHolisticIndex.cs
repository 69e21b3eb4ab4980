namespace Tesmira.Features;

/// <summary>Maps each bone to the index of its landmark.</summary>
public static class BoneToHolisticIndex
{
    /// <summary>There are no bones for the heels, so those of the eyes are used for them.</summary>
    public static IReadOnlyDictionary<HumanBone, int> PoseTable { get; } =
        new Dictionary<HumanBone, int>
        {
            [HumanBone.Head] = 0,
            [HumanBone.LeftUpperArm] = 11,
            [HumanBone.RightUpperArm] = 12,
            [HumanBone.LeftLowerArm] = 13,
            [HumanBone.RightLowerArm] = 14,
            [HumanBone.LeftHand] = 15,
            [HumanBone.RightHand] = 16,
            [HumanBone.LeftUpperLeg] = 23,
            [HumanBone.RightUpperLeg] = 24,
            [HumanBone.LeftLowerLeg] = 25,
            [HumanBone.RightLowerLeg] = 26,
            [HumanBone.LeftFoot] = 27,
            [HumanBone.RightFoot] = 28,
            [HumanBone.LeftEye] = 29,
            [HumanBone.RightEye] = 30,
            [HumanBone.LeftToes] = 31,
            [HumanBone.RightToes] = 32,
        };

    /// <summary>After the wrist come four landmarks for each finger: its three joints, then its tip.</summary>
    public static IReadOnlyDictionary<HumanBone, int> HandTable { get; } =
        new[] { true, false }
            .SelectMany(isLeft => FingerBones(isLeft).Select((bone, i) => (bone, 1 + i + i / 3)).Append((GetBone("Hand", isLeft)!.Value, 0)))
            .ToDictionary();

    /// <summary>From the thumb to the little finger, each from the palm outwards.</summary>
    public static IEnumerable<HumanBone> FingerBones(bool isLeft) =>
        Enumerable.Range(0, 15).Select(i => (isLeft ? HumanBone.LeftThumbProximal : HumanBone.RightThumbProximal) + i);

    public static HumanBone? GetBone(string name, bool isLeft) =>
        name switch
        {
            "UpperArm" => isLeft ? HumanBone.LeftUpperArm : HumanBone.RightUpperArm,
            "LowerArm" => isLeft ? HumanBone.LeftLowerArm : HumanBone.RightLowerArm,
            "Hand" => isLeft ? HumanBone.LeftHand : HumanBone.RightHand,
            "UpperLeg" => isLeft ? HumanBone.LeftUpperLeg : HumanBone.RightUpperLeg,
            "LowerLeg" => isLeft ? HumanBone.LeftLowerLeg : HumanBone.RightLowerLeg,
            "Foot" => isLeft ? HumanBone.LeftFoot : HumanBone.RightFoot,
            "Toes" => isLeft ? HumanBone.LeftToes : HumanBone.RightToes,
            "Heel" => isLeft ? HumanBone.LeftEye : HumanBone.RightEye,
            _ => null,
        };
}
