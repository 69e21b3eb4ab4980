namespace Tesmira.Features;

// Bodies that are tracked whole: here by inverse kinematics, elsewhere as the rotations that came of it.
public sealed partial class AvatarController
{
    /// <summary>Whether bones glide from one sample of full motion to the next.</summary>
    [Authored]
    private readonly bool _isLerpingPose = true;

    /// <summary>How much sooner than at the next sample they arrive.</summary>
    [Authored]
    private readonly float _lerpPoseSpeedAmplifier = 5;

    private readonly AvatarIKController _ikController = new();
    private AvatarFullMotionController? _fullMotionController;

    /// <summary>Whether limbs reach for tracked targets.</summary>
    public bool IsFullIK => _ikController.Initialized;

    /// <summary>Whether samples of all bones move the body, and not the face.</summary>
    public bool IsFullMotion => _fullMotionController is not null;

    /// <summary>An animation of the whole body wins over tracked limbs.</summary>
    private bool ShouldDisableFullIK =>
        Animation is null
        || Animation.IsPlayingAnimation(AvatarAnimationLayer.Base)
        || Animation.IsPlayingAnimation(AvatarAnimationLayer.WrappedBase)
        || Animation.IsPlayingAnimation(AvatarAnimationLayer.FullBody);

    /// <summary>Takes where limbs and fingers should be.</summary>
    public void UpdateFullIK(FullIKMotion fullIKMotion)
    {
        if (_avatarAnimator == null || ShouldDisableFullIK)
            return;
        if (!IsFullIK)
            _ikController.Init(_character!);
        _ikController.UpdateFullIKMotion(fullIKMotion);
    }

    /// <summary>False lets go of the limbs; true waits for the first targets.</summary>
    public void SwitchVrIk(bool newState)
    {
        if (!newState)
            _ikController.DeInit();
    }

    /// <summary>Takes the rotations of all bones; from then on the pose no longer follows the face.</summary>
    public void UpdateFullMotion(FullMotion fullMotion)
    {
        if (_character is null || Animation is null)
            return;
        _fullMotionController ??= new AvatarFullMotionController(_character, Animation.CreateMaskMapper());
        _fullMotionController.UpdateFullMotion(fullMotion);
    }

    /// <summary>False follows the face again; true waits for the first sample.</summary>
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
        _fullMotionController?.ApplyFullMotion(_isLerpingPose, _lerpPoseSpeedAmplifier);
    }
}
