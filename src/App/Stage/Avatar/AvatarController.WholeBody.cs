namespace Tesmira.Features;

// Full-body tracking: the user's own avatar moves by inverse kinematics, those of others by the bone rotations that their devices send.
public sealed partial class AvatarController
{
    /// <summary>Whether bones are interpolated between two samples of full motion.</summary>
    [Authored]
    private readonly bool _isLerpingPose = true;

    /// <summary>A higher value makes the bones reach each sample sooner.</summary>
    [Authored]
    private readonly float _lerpPoseSpeedAmplifier = 5;

    private readonly AvatarIKController _ikController = new();
    private AvatarFullMotionController? _fullMotionController;

    /// <summary>Whether inverse kinematics moves the limbs to tracked targets.</summary>
    public bool IsFullIK => _ikController.Initialized;

    /// <summary>Whether samples of all bones move the body, in place of the tracked face.</summary>
    public bool IsFullMotion => _fullMotionController is not null;

    /// <summary>Whether an animation of the whole body is playing, which overrides tracked limbs.</summary>
    private bool ShouldDisableFullIK =>
        Animation is null
        || Animation.IsPlayingAnimation(AvatarAnimationLayer.Base)
        || Animation.IsPlayingAnimation(AvatarAnimationLayer.WrappedBase)
        || Animation.IsPlayingAnimation(AvatarAnimationLayer.FullBody);

    /// <summary>Sets the tracked targets of limbs and fingers.</summary>
    public void UpdateFullIK(FullIKMotion fullIKMotion)
    {
        if (_avatarAnimator == null || ShouldDisableFullIK)
            return;
        if (!IsFullIK)
            _ikController.Init(_character!);
        _ikController.UpdateFullIKMotion(fullIKMotion);
    }

    /// <summary>False ends inverse kinematics. True does nothing: it starts with the first targets.</summary>
    public void SwitchVrIk(bool newState)
    {
        if (!newState)
            _ikController.DeInit();
    }

    /// <summary>Sets the rotations of all bones; from then on the pose no longer follows the face.</summary>
    public void UpdateFullMotion(FullMotion fullMotion)
    {
        if (_character is null || Animation is null)
            return;
        _fullMotionController ??= new AvatarFullMotionController(_character, Animation.CreateMaskMapper());
        _fullMotionController.UpdateFullMotion(fullMotion);
    }

    /// <summary>False makes the pose follow the face again. True does nothing: full motion starts with its first sample.</summary>
    public void SwitchFullMotion(bool newState)
    {
        if (!newState)
            _fullMotionController = null;
    }

    private void ResetFullIKIfNeeded()
    {
        if (IsFullIK && ShouldDisableFullIK)
            _ikController.UpdateFullIKMotion(null);
    }

    private void ApplyWholeBody()
    {
        if (IsFullIK && _avatarPose?.GetHeadTransform() is { } head)
            _ikController.UpdateHead(head.Position, head.Rotation);
        _ikController.ApplyFullIKMotion();
        if (_fullMotionController is null)
            return;
        _fullMotionController.ApplyFullMotion(_isLerpingPose, _lerpPoseSpeedAmplifier);
        _avatarPose?.KeepShown();
    }
}
