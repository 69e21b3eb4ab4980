namespace Tesmira.Avatars;

/// <summary>Reads the current rotations of an avatar's bones.</summary>
public sealed class FullMotionBuilder(Animator animator)
{
    /// <summary>The bones that are sent. Legs and face are left out, since every device moves them by itself.</summary>
    private static readonly HumanBone[] Bones =
    [
        .. Enum.GetValues<HumanBone>()
            .Except([
                HumanBone.LeftEye,
                HumanBone.RightEye,
                HumanBone.Jaw,
                HumanBone.LeftFoot,
                HumanBone.LeftToes,
                HumanBone.LeftLowerLeg,
                HumanBone.LeftUpperLeg,
                HumanBone.RightFoot,
                HumanBone.RightToes,
                HumanBone.RightLowerLeg,
                HumanBone.RightUpperLeg,
            ]),
    ];

    /// <summary>Null while the avatar is gone or hidden.</summary>
    public FullMotion? BuildFullMotion(FullIKMotion fullIKMotion)
    {
        if (animator == null || !animator.Owner.ActiveInScene)
            return null;
        var motion = new FullMotion
        {
            Timestamp = DateTimeOffset.UtcNow.ToUnixTimeSeconds(),
            // A VRM character's animator belongs to an object below the one that is turned.
            RootRotationY = (animator.Owner.GetAbove<HumanoidCharacterView>()?.Owner ?? animator.Owner).LocalAngles.Y,
            FullIKTrackingInfo = new FullIKTrackingInfo(fullIKMotion.LeftHand is not null, fullIKMotion.RightHand is not null),
        };
        foreach (var bone in Bones)
            if (animator.Bone(bone) is { } found)
                motion.Bones[bone] = found.LocalRotation;
        return motion;
    }
}
