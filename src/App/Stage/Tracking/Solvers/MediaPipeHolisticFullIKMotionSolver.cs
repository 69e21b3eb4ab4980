namespace Tesmira.Features;

/// <summary>Computes the targets for arms and fingers of one avatar from landmarks.</summary>
public sealed class MediaPipeHolisticFullIKMotionSolver(Animator animator, MediaPipePoseSolver poseSolver, MediaPipeHandSolver handSolver)
{
    private static readonly HumanBone[] NeededBones =
    [
        HumanBone.Spine,
        HumanBone.Neck,
        HumanBone.Head,
        .. Enumerable.Range((int)HumanBone.LeftUpperArm, 6).Cast<HumanBone>(),
    ];

    /// <summary>Null while the avatar is gone or hidden; without targets while no body has been seen, or for an avatar without arms.</summary>
    public FullIKMotion? Solve(MediaPipeHolisticLandmarkSet landmarkSet)
    {
        if (animator == null || !animator.Owner.ActiveInScene)
            return null;
        var (pose, left, right) = landmarkSet;
        if (pose is not { LandmarkList.Count: > Landmarks.Pose.RightWrist } || !HasBones())
            return new FullIKMotion();
        var arms = poseSolver.Solve(new MyPoseSolverInput(pose, left, right, animator));
        return new FullIKMotion
        {
            LeftHand = arms.LeftHand,
            LeftElbow = arms.LeftElbow,
            RightHand = arms.RightHand,
            RightElbow = arms.RightElbow,
            LeftFinger = handSolver.ConvertLandmarksToFingerMotion(true, left, pose[Landmarks.Pose.LeftWrist].Visibility)?.FingerMotion,
            RightFinger = handSolver.ConvertLandmarksToFingerMotion(false, right, pose[Landmarks.Pose.RightWrist].Visibility)?.FingerMotion,
        };
    }

    private bool HasBones()
    {
        foreach (var bone in NeededBones)
            if (animator.Bone(bone) == null)
                return false;
        return true;
    }
}
