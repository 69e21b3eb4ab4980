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

    private Color _usualColor;

    public static ScreenTransitionController Instance => App.Scene.Get<ScreenTransitionController>(inactiveToo: true)!;

    public bool IsDoingSlide
    {
        get => _screens.IsDoingSlide;
        private set => _screens.IsDoingSlide = value;
    }

    /// <param name="color">The usual colour if null.</param>
    public async Task FadeOut(float duration, Color? color = null)
    {
        _fade.Color = (color ?? _usualColor) with { A = _usualColor.A };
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
        if (_slideTransition.CoversScreen)
            return; // the next change of screen has begun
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

    protected override void OnCreate() => _usualColor = _fade.Color;

    /// <summary>The wave or the fade may still cover the screen when the other has gone.</summary>
    private void TakeTouchesWhileCovered() => _uiBlockLayer.Active = _slideTransition.CoversScreen || _fade.Alpha > 0;

    private Task Fade(float alpha, float duration)
    {
        _fade.KillTweens();
        return _fade.FadeTo(alpha, duration).Finished(Lifetime);
    }
}

/// <summary>An image wider than the screen, which its pivot carries in from the right and out to the left.</summary>
public sealed class Slide : Component
{
    public const float DefaultDuration = 0.8f;

    /// <summary>How much of the image's width lies between its white edges.</summary>
    private const float Body = 0.7f;

    [Authored]
    private readonly SceneObject _slideImage;

    public bool CoversScreen => _slideImage.Active;

    private float ScreenWidth => Owner.Rect.Area.Width;
    private float ImageWidth => _slideImage.Rect.SizeDelta.X;

    /// <summary>How far the pivot has to lie beside the image for all of it to be out of sight.</summary>
    private float OutOfSight => ScreenWidth / 2 / (ImageWidth * _slideImage.LocalScale.X);

    public Task SlideIn(float duration = DefaultDuration)
    {
        _slideImage.Active = true;
        FitScreen();
        return StartSlide(-OutOfSight, 0.5f, duration, Ease.OutQuart).Finished(Lifetime);
    }

    /// <summary>Does nothing if the screen isn't covered. If the image slides in again meanwhile, it stays.</summary>
    public Task SlideOut(float duration = DefaultDuration) =>
        CoversScreen
            ? StartSlide(0.5f, 1 + OutOfSight, duration, Ease.InQuart).Then(() => _slideImage.Active = false).Finished(Lifetime)
            : Task.CompletedTask;

    protected override void OnCreate() => Owner.Rect.Changed.Subscribe(_ => FitScreen()).AddTo(this);

    private void FitScreen()
    {
        var scale = Math.Max(1, ScreenWidth / (ImageWidth * Body));
        _slideImage.LocalScale = new Vector3(scale, scale, 1);
    }

    private Tween StartSlide(float from, float to, float duration, Ease ease)
    {
        this.KillTweens();
        _slideImage.Rect.Pivot = new Vector2(from, 0.5f);
        return Tween.Value(from, to, duration, x => _slideImage.Rect.Pivot = new Vector2(x, 0.5f)).With(ease).BoundTo(this);
    }
}
