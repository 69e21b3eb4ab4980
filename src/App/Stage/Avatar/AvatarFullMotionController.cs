namespace Tesmira.Features;

/// <summary>
/// Turns the bones of an avatar as those of a body that is tracked whole elsewhere. Samples come now and then; in between, the bones
/// glide.
/// </summary>
public sealed class AvatarFullMotionController(Animator avatarAnimator, AvatarAnimationHumanoidMaskMapper humanoidMaskMapper)
{
    /// <summary>How much sooner than at the next sample a bone arrives.</summary>
    private const float LerpPoseSpeedAmplifier = 5;

    private readonly Dictionary<HumanBone, (Quaternion Goal, Quaternion? Shown)> _boneRotations = [];
    private FullIKTrackingInfo _trackingInfo;
    private double _lastSample;
    private double _secondsBetweenSamples;
    private float _lerpPoseSpeed;

    /// <summary>Takes a sample. Bones that it lacks keep their goals.</summary>
    public void UpdateFullMotion(FullMotion fullMotion)
    {
        (_secondsBetweenSamples, _lastSample, _lerpPoseSpeed) = (App.Time.Now - _lastSample, App.Time.Now, 0);
        avatarAnimator.Owner.LocalAngles = new Vector3(0, fullMotion.RootRotationY, 0);
        _trackingInfo = fullMotion.FullIKTrackingInfo;
        foreach (var (bone, goal) in fullMotion.Bones)
            _boneRotations[bone] = (goal, _boneRotations.GetValueOrDefault(bone).Shown);
    }

    /// <summary>Moves the bones on; once a frame, after the animation. What an animation plays is left to it.</summary>
    public void ApplyFullMotion()
    {
        humanoidMaskMapper.UpdateMaskMap();
        var seconds = App.Time.Delta;
        _lerpPoseSpeed += (float)(seconds * seconds / _secondsBetweenSamples);
        var part = _secondsBetweenSamples > 0 ? Math.Clamp(_lerpPoseSpeed * LerpPoseSpeedAmplifier, 0, 1) : 1;
        foreach (var (bone, (goal, shown)) in _boneRotations)
        {
            if (avatarAnimator.Bone(bone) is not { } place)
                continue;
            if (IsFree(bone))
                place.LocalRotation = Quaternion.Lerp(shown ?? place.LocalRotation, goal, part);
            _boneRotations[bone] = (goal, place.LocalRotation);
        }
    }

    /// <summary>Tracked hands win over what plays; the rest of the body does not.</summary>
    private bool IsFree(HumanBone bone) =>
        !humanoidMaskMapper.IsMasked(bone)
        || bone.Region() switch
        {
            BodyRegion.LeftArm or BodyRegion.LeftFingers => _trackingInfo.IsLeftHandTracking,
            BodyRegion.RightArm or BodyRegion.RightFingers => _trackingInfo.IsRightHandTracking,
            _ => false,
        };
}
