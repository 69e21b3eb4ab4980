using static Tesmira.Features.BoneToHolisticIndex;

namespace Tesmira.Features;

public readonly record struct MyPoseSolverInput(
    MyLandMarkList? PoseList,
    MyLandMarkList? LeftHandList,
    MyLandMarkList? RightHandList,
    Animator? Animator
);

/// <summary>Targets in world coordinates; those of an arm that is not seen are null.</summary>
public readonly record struct MyPoseSolverOutput(
    TransformData? RightHand,
    TransformData? RightElbow,
    TransformData? LeftHand,
    TransformData? LeftElbow
)
{
    public MyPoseSolverOutput Move(Vector3 offset)
    {
        return new(Moved(RightHand), Moved(RightElbow), Moved(LeftHand), Moved(LeftElbow));

        TransformData? Moved(TransformData? target) => target is null ? null : target with { Position = target.Position + offset };
    }
}

/// <summary>
/// Computes from the landmarks of a body where an avatar's hands and elbows should be: relative to the avatar's shoulders, scaled to its
/// arms, and outside its head.
/// </summary>
public sealed class MediaPipePoseSolver : Component
{
    private const float HeadCenterOffset = 0.1f;
    private const float HeadRadius = 0.15f;

    /// <summary>Converts a rotation that looks along the fingers into the axes of a hand's bone.</summary>
    private static readonly Quaternion HandRotationOffset = Rotations.FromAngles(-90, 0, 90);

    [Authored]
    private readonly float _visibilityThreshold = 0.6f;

    [Authored]
    private readonly float _lowPassFilterParameter = 0.2f;

    private LowPassFilterOutput? _lowPassFilterOutput;

    /// <summary>Moves a point that is inside a sphere out to its surface.</summary>
    public static Vector3 AdjustAvatarPoint(Vector3 p, Vector3 center, float radius) =>
        Vector3.Distance(p, center) < radius ? center + radius * Directions.Unit(p - center) : p;

    public MyPoseSolverOutput Solve(MyPoseSolverInput input)
    {
        if (input.PoseList is null || input.Animator == null || !input.Animator.Owner.ActiveInScene)
            return default;

        // Only differences of landmarks are used, so they have to be rotated into the avatar's axes, but need no common origin.
        var toAvatar = Rotations.FromAngles(0, input.Animator.Bone(HumanBone.Spine)!.Angles.Y - 90, 0);
        var (rightHand, rightElbow) = CalcHandTransform(isLeft: false, input.PoseList, input.RightHandList, input.Animator, toAvatar);
        var (leftHand, leftElbow) = CalcHandTransform(isLeft: true, input.PoseList, input.LeftHandList, input.Animator, toAvatar);
        // Smoothed relative to the avatar: in a world, an arm would otherwise point to where it was last up.
        var origin = input.Animator.Owner.Position;
        var output = new MyPoseSolverOutput(rightHand, rightElbow, leftHand, leftElbow).Move(-origin);
        _lowPassFilterOutput ??= new LowPassFilterOutput(_lowPassFilterParameter, output);
        return _lowPassFilterOutput.Append(output).Move(origin);
    }

    private static Quaternion GetHandRotation(MyLandMarkList hand)
    {
        var across = Vector3.Cross(FromWrist(HumanBone.LeftIndexProximal), FromWrist(HumanBone.LeftLittleProximal));
        return Rotations.Look(FromWrist(HumanBone.LeftMiddleProximal), across) * HandRotationOffset;

        Vector3 FromWrist(HumanBone bone) => Directions.Unit(hand[HandTable[bone]].Point - hand[0].Point);
    }

    private (TransformData? Hand, TransformData? Elbow) CalcHandTransform(
        bool isLeft,
        MyLandMarkList pose,
        MyLandMarkList? hand,
        Animator animator,
        Quaternion toAvatar
    )
    {
        var shoulder = GetBone("UpperArm", isLeft)!.Value;
        var elbow = GetBone("LowerArm", isLeft)!.Value;
        var wrist = GetBone("Hand", isLeft)!.Value;
        if (hand is null || pose[PoseTable[wrist]].Visibility < _visibilityThreshold)
            return default;
        var upperArmScale = Scale(shoulder, elbow);
        var forearmScale = Scale(elbow, wrist);
        if (!float.IsFinite(upperArmScale + forearmScale))
            return default;
        var head = Bone(HumanBone.Head) + HeadCenterOffset * Directions.Unit(Bone(HumanBone.Head) - Bone(HumanBone.Neck));
        return (new(Target(wrist, forearmScale), toAvatar * GetHandRotation(hand)), new(Target(elbow, upperArmScale), Quaternion.Identity));

        Vector3 Bone(HumanBone bone) => animator.Bone(bone)!.Position;
        Vector3 LandmarkOf(HumanBone bone) => Vector3.Transform(pose[PoseTable[bone]].Point, toAvatar);
        float Scale(HumanBone from, HumanBone to) => Vector3.Distance(Bone(from), Bone(to)) / Vector3.Distance(LandmarkOf(from), LandmarkOf(to));
        Vector3 Target(HumanBone bone, float scale) =>
            AdjustAvatarPoint(Bone(shoulder) + scale * (LandmarkOf(bone) - LandmarkOf(shoulder)), head, HeadRadius);
    }
}
