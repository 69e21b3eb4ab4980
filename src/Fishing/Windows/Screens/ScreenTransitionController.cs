namespace Tesmira.Fishing;

/// <summary>Covers a change of screen with a fade or a wave, and takes all touches meanwhile.</summary>
public sealed class ScreenTransitionController : Component
{
    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly VodoFooter _footer;

    [Inject]
    private readonly ScreenTransitionManager _screens;

    [Authored]
    private readonly Image _fade;

    [Authored]
    private readonly Slide _slideTransition;

    [Authored]
    private readonly SceneObject _uiBlockLayer;

    [Authored]
    private readonly SceneObject _loadingIcon;

    public static ScreenTransitionController Instance => App.Scene.Get<ScreenTransitionController>(inactiveToo: true)!;

    public bool IsShowingLoadingIcon => _loadingIcon.Active;

    public bool IsDoingSlide
    {
        get => _screens.IsDoingSlide;
        private set => _screens.IsDoingSlide = value;
    }

    public async Task FadeOut(float duration)
    {
        _uiBlockLayer.Active = true;
        await App.Frame.Next(Lifetime);
        await Fade(1, duration);
    }

    public async Task FadeIn(float duration)
    {
        await Fade(0, duration);
        TakeTouchesWhileCovered();
    }

    public async Task SlideIn()
    {
        IsDoingSlide = true;
        _footer.SetVisible(false);
        _soundManager.PlaySE(VodoSoundNames.SeTransitionType01);
        _uiBlockLayer.Active = true;
        await _slideTransition.SlideIn();
        IsDoingSlide = false;
    }

    public async Task SlideOut()
    {
        IsDoingSlide = true;
        await _slideTransition.SlideOut();
        TakeTouchesWhileCovered();
        _footer.SetVisible(true);
        IsDoingSlide = false;
    }

    /// <summary>Removes the fade at once, but not the wave.</summary>
    public void FadeForceReset()
    {
        _fade.KillTweens();
        _fade.Alpha = 0;
        TakeTouchesWhileCovered();
    }

    public void SetEnableLoadingIcon(bool isEnabled) => _loadingIcon.Active = isEnabled;

    /// <summary>The wave or the fade may still cover the screen when the other has gone.</summary>
    private void TakeTouchesWhileCovered() => _uiBlockLayer.Active = _slideTransition.CoversScreen || _fade.Alpha > 0;

    private Task Fade(float alpha, float duration)
    {
        _fade.KillTweens();
        return _fade.FadeTo(alpha, duration).Finished(Lifetime);
    }
}

/// <summary>An image much wider than the screen, which its pivot carries in from the right and out to the left.</summary>
public sealed class Slide : Component
{
    public const float DefaultDuration = 0.8f;

    [Authored]
    private readonly SceneObject _slideImage;

    /// <summary>The wave's colour, for what a wide window shows beside it.</summary>
    [Authored]
    private readonly Image _depth;

    public bool CoversScreen => _slideImage.Active;

    public Task SlideIn(float duration = DefaultDuration)
    {
        _slideImage.Active = true;
        _depth.KillTweens();
        _depth.FadeTo(1, duration);
        return StartSlide(-0.2f, 0.5f, duration, Ease.OutQuart);
    }

    /// <summary>Does nothing if the screen isn't covered.</summary>
    public async Task SlideOut(float duration = DefaultDuration)
    {
        if (!CoversScreen)
            return;
        _depth.KillTweens();
        _depth.FadeTo(0, duration);
        await StartSlide(0.5f, 1.2f, duration, Ease.InQuart);
        _slideImage.Active = false;
    }

    private Task StartSlide(float from, float to, float duration, Ease ease)
    {
        this.KillTweens();
        _slideImage.Rect.Pivot = new Vector2(from, 0.5f);
        return Tween.Value(from, to, duration, x => _slideImage.Rect.Pivot = new Vector2(x, 0.5f)).With(ease).BoundTo(this).Finished(Lifetime);
    }
}
