namespace Tesmira.Features;

/// <summary>Covers the screen while a game changes its scene.</summary>
public abstract class TransitionBase : Component
{
    public const float DefaultDuration = 1;
    public static readonly Color DefaultFadeColor = Color.White;

    public enum FadeType
    {
        /// <summary>Reveals the screen.</summary>
        FadeIn,
        FadeOut,
    }

    public abstract Task StartFadeAsync(
        Action? callback,
        FadeType fadeType,
        Color fadeColor,
        float targetAlpha,
        float duration,
        CancellationToken cancel
    );

    public virtual Task FadeInAsync(Action? callback, CancellationToken cancel, float duration = DefaultDuration) =>
        StartFadeAsync(callback, FadeType.FadeIn, DefaultFadeColor, 0, duration, cancel);

    public virtual Task FadeOutAsync(Action? callback, CancellationToken cancel, float duration = DefaultDuration) =>
        StartFadeAsync(callback, FadeType.FadeOut, DefaultFadeColor, 1, duration, cancel);

    public abstract void FadeImmediate(FadeType fadeType);
}

/// <summary>Fades an image over the whole screen.</summary>
public sealed class Transition : TransitionBase
{
    [Authored]
    private readonly Image _fadeImage;

    public override async Task StartFadeAsync(
        Action? callback,
        FadeType fadeType,
        Color fadeColor,
        float targetAlpha,
        float duration,
        CancellationToken cancel
    )
    {
        _fadeImage.KillTweens();
        Owner.Active = true;
        _fadeImage.Color = fadeColor with { A = _fadeImage.Color.A };
        await App.Frame.Next(cancel);
        await _fadeImage.ColorTo(fadeColor with { A = targetAlpha }, duration).Finished(cancel);
        callback?.Invoke();
    }

    /// <summary>Unlike in <see cref="StartFadeAsync"/>, the type is about the image and not the screen: faded in, the image is opaque.</summary>
    public override void FadeImmediate(FadeType fadeType)
    {
        _fadeImage.KillTweens();
        _fadeImage.Color = _fadeImage.Color with { A = fadeType == FadeType.FadeIn ? 1 : 0 };
    }
}
