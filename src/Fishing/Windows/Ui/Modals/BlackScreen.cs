namespace Tesmira.Fishing;

/// <summary>The veil over a suspended screen.</summary>
public sealed class BlackScreen : SynchronizedViewBase
{
    [Authored]
    private readonly GameButton _buttonOutOfView;

    [Authored]
    private readonly float _fadeInDuration = 0.2f;

    [Authored]
    private readonly float _fadeOutDuration = 0.2f;

    private bool _isVisible;

    public Canvas Canvas => Owner.Require<Canvas>();
    public CanvasGroup CanvasGroup => Owner.Require<CanvasGroup>();

    /// <summary>A tap on the veil, which counts only while the veil is fully faded in.</summary>
    public Observable<Unit> OnPressOutOfView => _buttonOutOfView.Taps(when: () => _isVisible && CanvasGroup.Alpha == 1, throttle: 1);

    public Task Show() => Fade(true, _fadeInDuration);

    public Task Hide() => Fade(false, _fadeOutDuration);

    /// <summary>An invisible veil would take the touches for what is below.</summary>
    protected override void OnCreate() => CanvasGroup.TakesTouches = _isVisible;

    private Task Fade(bool isVisible, float duration)
    {
        if (_isVisible == isVisible)
            return Task.CompletedTask;
        _isVisible = isVisible;
        CanvasGroup.TakesTouches = isVisible;
        CanvasGroup.KillTweens();
        return CanvasGroup.FadeTo(isVisible ? 1 : 0, duration).Finished(Lifetime);
    }
}
