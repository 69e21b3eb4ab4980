namespace Tesmira.Core;

public static class TweenUtil
{
    /// <summary>Tweens a number from 0 to 1, and replaces the object's other tweens.</summary>
    public static void ValueTo(SceneObject target, float time, float delay, Ease easeType, Action<float>? updateCallback, Action? endCallback = null)
    {
        target.KillTweens();
        Tween.Value(0, 1, time, value => updateCallback?.Invoke(value)).Delay(delay).With(easeType).BoundTo(target).Then(() => endCallback?.Invoke());
    }
}
