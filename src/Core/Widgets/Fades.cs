namespace Tesmira.Core;

/// <summary>Fades an element and all in it in, from the next moment on.</summary>
public sealed class FadeInAnimation : FadeAnimation
{
    public Task StartAsync(float seconds) => FadeAsync(0, 1, seconds);
}

/// <summary>Fades an element and all in it out. What becomes of it then is its owner's business.</summary>
public sealed class FadeOutAnimation : FadeAnimation
{
    public Task StartAsync(float seconds) => FadeAsync(1, 0, seconds);
}

public abstract class FadeAnimation : Component
{
    [Authored]
    private readonly Ease _easeType = Ease.InCubic;

    private protected Task FadeAsync(float from, float to, float seconds)
    {
        var group = Owner.GetOrAdd<CanvasGroup>();
        Owner.Active = true;
        group.KillTweens();
        group.Alpha = from;
        return group.FadeTo(to, seconds).With(_easeType).Finished(Lifetime);
    }
}
