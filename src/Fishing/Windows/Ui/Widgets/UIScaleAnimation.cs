/*
 * Scales its object to 1 or 0 through one shared tween, and returns a task that callers can await.
 * A duration or ease passed to Show or Hide replaces the authored one for that call only.
 */
namespace Tesmira.Fishing;

/// <summary>Pops a panel in and out.</summary>
public sealed class UIScaleAnimation : Component
{
    [Authored]
    private readonly Ease _inEase = Ease.OutElastic;

    [Authored]
    private readonly Ease _outEase = Ease.InBack;

    [Authored]
    private readonly bool _isAppearHide;

    private Tween? _scaleTween;

    [Authored]
    public float InDuration { get; private set; } = 0.5f;

    [Authored]
    public float OutDuration { get; private set; } = 0.3f;

    public Task Show(float? duration = null, Ease? ease = null) => UIAnimation(1, duration ?? InDuration, ease ?? _inEase);

    public Task Hide(float? duration = null, Ease? ease = null) => UIAnimation(0, duration ?? OutDuration, ease ?? _outEase);

    protected override void OnCreate()
    {
        // Starts at nothing, so that the first Show has something to grow from.
        if (_isAppearHide)
            Owner.LocalScale = Vector3.Zero;
    }

    private Task UIAnimation(float scale, float duration, Ease ease)
    {
        // Completes the earlier tween first, so that two never drive the scale at once.
        _scaleTween?.Complete();
        _scaleTween = Owner.ScaleTo(new Vector3(scale), duration).With(ease);
        return _scaleTween.Finished(Owner.Lifetime);
    }
}
