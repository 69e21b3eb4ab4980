namespace Tesmira.Features;

public static class CommonUIAnimation
{
    /// <summary>Sets the trigger, and takes it back soon after, so that an animator that ignores it now does not follow it later.</summary>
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
