namespace Tesmira.Features;

/// <summary>
/// Applies the bone rotations of a body that is tracked on another device. Between two samples the bones are interpolated.
/// </summary>
public sealed class AvatarFullMotionController(ICharacterView character, AvatarAnimationHumanoidMaskMapper humanoidMaskMapper)
{
    private readonly Animator _animator = character.Animator;
    private readonly Dictionary<HumanBone, (Quaternion Goal, Quaternion? Shown)> _boneRotations = [];
    private FullIKTrackingInfo _trackingInfo;
    private double _lastSample;
    private double _secondsBetweenSamples;
    private float _lerpPoseSpeed;

    /// <summary>Sets the next sample. Bones that it lacks keep their last goal.</summary>
    public void UpdateFullMotion(FullMotion fullMotion)
    {
        _secondsBetweenSamples = App.Time.Now - _lastSample;
        _lastSample = App.Time.Now;
        _lerpPoseSpeed = 0;
        character.Transform.LocalAngles = new Vector3(0, fullMotion.RootRotationY, 0);
        _trackingInfo = fullMotion.FullIKTrackingInfo;
        foreach (var (bone, goal) in fullMotion.Bones)
            _boneRotations[bone] = (goal, _boneRotations.GetValueOrDefault(bone).Shown);
    }

    /// <summary>Moves the bones towards the sample; call it once a frame, after the animation. What an animation moves is left to it.</summary>
    public void ApplyFullMotion(bool isLerpingPose, float lerpPoseSpeedAmplifier)
    {
        humanoidMaskMapper.UpdateMaskMap();
        var seconds = App.Time.Delta;
        _lerpPoseSpeed += (float)(seconds * seconds / _secondsBetweenSamples);
        var part = isLerpingPose && _secondsBetweenSamples > 0 ? Math.Clamp(_lerpPoseSpeed * lerpPoseSpeedAmplifier, 0, 1) : 1;
        foreach (var (bone, (goal, shown)) in _boneRotations)
        {
            if (_animator.Bone(bone) is not { } boneObject)
                continue;
            if (MayFollowSample(bone))
                boneObject.LocalRotation = Quaternion.Lerp(shown ?? boneObject.LocalRotation, goal, part);
            _boneRotations[bone] = (goal, boneObject.LocalRotation);
        }
        character.FollowAnimatorBones();
    }

    /// <summary>Whether the sample may move this bone. Tracked hands override a playing animation, the rest of the body does not.</summary>
    private bool MayFollowSample(HumanBone bone) =>
        !humanoidMaskMapper.IsMasked(bone)
        || bone.Region() switch
        {
            BodyRegion.LeftArm or BodyRegion.LeftFingers => _trackingInfo.IsLeftHandTracking,
            BodyRegion.RightArm or BodyRegion.RightFingers => _trackingInfo.IsRightHandTracking,
            _ => false,
        };
}
