namespace Tesmira.Fishing;

public enum ModalBGMode
{
    None,
    ColorAlpha,
    Bokeh,
}

/// <summary>The backdrop of a modal: it blurs the scene, or in low-load mode only veils it, and can report one tap beside the modal.</summary>
public sealed class ModalBG : SynchronizedViewBase
{
    private const float ModalWidth = 375;
    private const float FadeSeconds = 0.1f;
    private const float VeilAlpha = 0.3f;

    [Inject]
    private readonly VodoUserConfig _config;

    [Authored]
    private readonly UISlideAnimation _backdropPanel;

    [Authored]
    private readonly Image _background;

    [Authored]
    private readonly GameButton _touchArea;

    private ModalBGMode _mode = ModalBGMode.Bokeh;
    private Action? _touchAreaCallback;
    private bool _isShown;
    private bool _isEffectOn;

    /// <summary>In a wide window a modal leaves the boat free, so the boat stays sharp.</summary>
    public static bool IsBesideScene => App.Screen.Width >= 2 * ModalWidth * LiveLayout.PixelsPerUnit;

    /// <summary>Viewers came to see the people and the sea.</summary>
    private bool IsForViewer => Owner.GetAbove<ViewerBoard>() != null;

    public void SetBgMode(ModalBGMode mode) => _mode = mode;

    public void SetBgMode(LowLoadMode mode) => _mode = mode == LowLoadMode.LowLoadOn ? ModalBGMode.ColorAlpha : ModalBGMode.Bokeh;

    /// <summary>The next tap calls it, once.</summary>
    public void SetBackGroundCallback(Action callback)
    {
        _touchAreaCallback = callback;
        _touchArea.Owner.Require<HitArea>().HitTarget = true;
    }

    public Task Show()
    {
        SetBgMode(_config.LowLoadMode);
        SetEnableBackground(true);
        if (_isShown)
            return Task.CompletedTask;
        _isShown = true;
        _touchArea.Owner.Active = true;
        return _backdropPanel.Show();
    }

    public Task ShowWithCallback(Action callback)
    {
        SetBackGroundCallback(callback);
        return Show();
    }

    public async Task Hide()
    {
        if (!_isShown)
            return;
        _isShown = false;
        _touchArea.Owner.Require<HitArea>().HitTarget = false;
        _background.FadeTo(0, FadeSeconds);
        await _backdropPanel.Hide();
        if (!_isShown)
            HideImmediate();
    }

    /// <param name="isActivePostProcess">Leaves the blur to the view that follows.</param>
    public void HideImmediate(bool isActivePostProcess = false)
    {
        if (_isEffectOn)
            SetEnableBackground(isActivePostProcess);
        _background.Owner.Active = false;
        _touchArea.Owner.Active = false;
        _isEffectOn = false;
        _isShown = false;
    }

    public void SetEnableBackground(bool isOn)
    {
        if (_mode == ModalBGMode.None || IsForViewer)
            return;
        _isEffectOn = isOn;
        var isVeiled = isOn && _mode == ModalBGMode.ColorAlpha;
        _background.KillTweens();
        if (isVeiled && !_background.Owner.Active)
            _background.Alpha = 0;
        if (isVeiled)
            _background.FadeTo(VeilAlpha, FadeSeconds);
        _background.Owner.Active = isVeiled;
        if (_mode == ModalBGMode.Bokeh)
            Blur(isOn);
        else
            VodoCameraEffectUtility.Activate(bloom: false, bokeh: false);
    }

    protected override void OnCreate()
    {
        _touchArea
            .Taps(throttle: 0.5f)
            .Subscribe(_ =>
            {
                var callback = _touchAreaCallback;
                _touchAreaCallback = null;
                callback?.Invoke();
            })
            .AddTo(this);
        App.Frame.Watch(static () => IsBesideScene)
            .Skip(1)
            .Where(_ => _isEffectOn && _mode == ModalBGMode.Bokeh)
            .Subscribe(_ => Blur(true))
            .AddTo(this);
    }

    /// <summary>No blur outlasts its modal.</summary>
    protected override void OnDestroy()
    {
        if (!_isEffectOn || _mode != ModalBGMode.Bokeh)
            return;
        _isEffectOn = false;
        Blur(false);
    }

    /// <summary>All backdrops blur the same camera, so one that closes leaves the blur on for another that has opened in the meantime.</summary>
    private void Blur(bool isOn)
    {
        var isWanted = isOn || App.Scene.GetAll<ModalBG>().Any(static other => other._isEffectOn);
        VodoCameraEffectUtility.SetCameraEffect(isWanted && _config.AllowsBlur && !IsBesideScene);
    }
}
