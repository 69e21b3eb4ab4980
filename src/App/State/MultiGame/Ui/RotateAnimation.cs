namespace Tesmira.Features;

/// <summary>Starts the rotation clip of the animator on the same object, whenever it is shown.</summary>
public sealed class RotateAnimation : Component
{
    [Authored]
    private readonly float _rotateSpeed = 1;

    protected override void OnEnable()
    {
        var animator = Owner.Require<Animator>();
        CommonUIAnimation.SetFloatParam(animator, UIAnimationParams.AnimationSpeed, _rotateSpeed);
        CommonUIAnimation.PlayUIAnimation(animator, UIAnimationNames.Rotate);
    }
}

public static class CommonUIAnimation
{
    /// <summary>Sets the trigger and resets it soon after, so that an animator that ignores it now doesn't react to it later.</summary>
    public static void PlayUIAnimation(Animator animator, string animationName)
    {
        animator.Trigger(animationName);
        Observable.TimerFrame(2).Subscribe(_ => animator.ResetTrigger(animationName)).AddTo(animator);
    }

    public static void SetFloatParam(Animator animator, string paramName, float value) => animator.Set(paramName, value);
}

public static class UIAnimationNames
{
    public const string Rotate = "Rotate";
}

public static class UIAnimationParams
{
    public const string AnimationSpeed = "animationSpeed";
}
