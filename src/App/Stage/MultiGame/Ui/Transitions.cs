/*
 * Hides and reveals the screen around a scene change, either by fading an image or by playing an
 * animator. FadeInAsync and FadeOutAsync only fill in defaults and lead to StartFadeAsync, which
 * each kind of transition implements: it stops what is running, activates the object, waits for
 * the end and then calls the callback. FadeImmediate jumps to an end state without a callback.
 */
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

    /// <summary>
    /// The alpha is that of the cover, so revealing the screen aims at 0 and hiding it at 1.
    /// </summary>
    public virtual Task FadeInAsync(Action? callback, CancellationToken cancel, float duration = DefaultDuration) =>
        StartFadeAsync(callback, FadeType.FadeIn, DefaultFadeColor, 0, duration, cancel);

    public virtual Task FadeOutAsync(Action? callback, CancellationToken cancel, float duration = DefaultDuration) =>
        StartFadeAsync(callback, FadeType.FadeOut, DefaultFadeColor, 1, duration, cancel);

    /// <summary>
    /// The result depends on the class: for FadeOut, Transition makes its image clear, while
    /// AnimatorTransition shows the end of "Close".
    /// </summary>
    public abstract void FadeImmediate(FadeType fadeType);

    public void FadeOutImmediate() => FadeImmediate(FadeType.FadeOut);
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
        // An earlier fade still running would compete for the same colour.
        _fadeImage.KillTweens();
        Owner.Active = true;
        // Takes the new hue but keeps the current alpha, so a fade that interrupts another goes on
        // from there without a jump.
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

/// <summary>Plays an animator's states "Open" and "Close", each a second long. If no fade has begun by its start, it opens.</summary>
public sealed class AnimatorTransition : TransitionBase
{
    private const string Open = "Open";
    private const string Close = "Close";

    [Authored]
    private readonly Animator _animator;

    [Authored]
    private readonly float _openOnStartDuration = DefaultDuration;

    /// <summary>
    /// Keeps OnStart from replacing a fade that was requested before it with the opening one.
    /// </summary>
    private bool _isStarted;

    public override async Task StartFadeAsync(
        Action? callback,
        FadeType fadeType,
        Color fadeColor,
        float targetAlpha,
        float duration,
        CancellationToken cancel
    )
    {
        _isStarted = true;
        Owner.Active = true;
        // The states last a second, so a duration of 2 gives speed 0.5. Zero or less keeps normal
        // speed, as there is nothing to divide by.
        _animator.Speed = duration > 0 ? 1 / duration : 1;
        // Has to come before the wait below is created, because Play kills the tweens of this
        // component, and the wait is bound to it.
        Play(fadeType, 0);
        await new Sequence().Wait(duration).BoundTo(this).Finished(cancel);
        callback?.Invoke();
    }

    public override void FadeImmediate(FadeType fadeType) => Play(fadeType, 1);

    protected override void OnStart()
    {
        if (!_isStarted)
            FadeInAsync(null, Lifetime, _openOnStartDuration).Forget();
    }

    /// <summary>
    /// A normalizedTime of 0 plays the state from its beginning, 1 shows its end.
    /// </summary>
    private void Play(FadeType fadeType, float normalizedTime)
    {
        this.KillTweens();
        _animator.Set(Open, fadeType == FadeType.FadeIn);
        _animator.Play(fadeType == FadeType.FadeIn ? Open : Close, 0, normalizedTime);
    }
}
