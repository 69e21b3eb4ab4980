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

    private AvatarFullMotionController? _fullMotionController;

    /// <summary>Whether samples of all bones move the body, and not the face.</summary>
    public bool IsFullMotion => _fullMotionController is not null;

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

    private void ApplyWholeBody() => _fullMotionController?.ApplyFullMotion(_isLerpingPose, _lerpPoseSpeedAmplifier);
}
