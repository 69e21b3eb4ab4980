namespace Tesmira.Avatars;

/// <summary>A bone that follows the tracked face, and turns smoothly when what it follows changes.</summary>
public sealed class AvatarPoseBone
{
    /// <summary>The rotation that was shown in the last frame. The next field is the one that the pose asked for.</summary>
    private Quaternion _prevResultRotation;
    private Quaternion _prevPoseRotation;
    private bool _isInTransition;

    public AvatarPoseBone(string name, ICharacterBone bone)
    {
        Name = name;
        Bone = bone;
        BackupRotation();
    }

    public string Name { get; }
    public ICharacterBone Bone { get; }
    public SceneObject Transform => Bone.Transform;

    public void BackupRotation()
    {
        _prevPoseRotation = Transform.LocalRotation;
        _prevResultRotation = _prevPoseRotation;
    }

    public void StartTransition() => _isInTransition = true;

    public void FinishTransition() => _isInTransition = false;

    public void ResetDefault()
    {
        Bone.ResetDefault();
        FinishTransition();
    }

    public void Restore()
    {
        Bone.Restore();
        FinishTransition();
    }

    /// <summary>
    /// Turns from the rotation last shown towards the new pose: at the given speed at least, faster when the pose itself moves or
    /// the time of the transition runs out.
    /// </summary>
    /// <param name="transitionSpeed">In degrees a second.</param>
    public void UpdateTransition(float prevTransitionRatio, float transitionRatio, float transitionSpeed, float deltaTime)
    {
        if (transitionRatio >= 1 || !_isInTransition)
        {
            BackupRotation();
            FinishTransition();
            return;
        }

        var target = Transform.LocalRotation;
        var angle = _prevResultRotation.AngleTo(target);
        var step = transitionSpeed * deltaTime;
        if (prevTransitionRatio != 0)
            step += _prevPoseRotation.AngleTo(target);
        step = Math.Max(step, (transitionRatio - prevTransitionRatio) / (1 - prevTransitionRatio) * angle);
        _prevPoseRotation = target;
        if (step >= angle)
            FinishTransition();
        else
            target = Quaternion.Slerp(_prevResultRotation, target, step / angle);
        _prevResultRotation = target;
        Transform.LocalRotation = target;
    }
}
