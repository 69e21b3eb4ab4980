/*
 * Shows the settings over the game display, which it hides meanwhile, and writes each change to
 * the user's configuration. InitWithBindData fills the rows, connects the ways of closing and
 * unfolds the panel; touches are accepted only once that has finished. A tap outside closes with
 * an animation, going back does the same and then calls ReturnToOpener, and another view that
 * needs the screen closes it without animation. Each way shows the in-game display again before
 * the view is closed.
 */
namespace Tesmira.Fishing;

/// <summary>The settings. Every change is applied and saved at once.</summary>
public sealed class SettingView : SynchronizedViewBase
{
    private const float InOutDuration = 0.4f;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly FaceTrackingManager _faceTrackingManager;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Authored]
    private readonly SceneObject _viewParent;

    [Authored]
    private readonly SettingButtonToggle _lowLoadRow;

    [Authored]
    private readonly SettingButtonToggle _vibrationRow;

    [Authored]
    private readonly SettingSlider _seRow;

    [Authored]
    private readonly SettingSlider _bgmRow;

    [Authored]
    private readonly GameButton _outOfSettings;

    [Authored]
    private readonly ModalTitle _modalTitle;

    [Inject]
    private readonly GameBackKey _backKey;

    [Inject]
    private readonly VodoUserConfig _config;

    [Authored]
    private readonly ModalBG _modalBg;

    /// <summary>
    /// Null when no in-game view exists at opening; then there is nothing to hide or show again.
    /// </summary>
    private InGameView? _inGameView;

    /// <summary>Opens the menu that the user came from, when they go back instead of tapping beside the settings.</summary>
    public Action? ReturnToOpener { get; set; }

    private CanvasGroup Group => Owner.Require<CanvasGroup>();

    public override async Task InitWithBindData(object? bindData)
    {
        // The condition lets the reason lapse once this view is no longer alive, besides its
        // removal in OnDestroy.
        _hideViewReasonManager.Add(HideViewReason.OpenSettingView, () => !Alive);
        SetupControls();
        _backKey.Take(() => GoBack().Forget(), () => Owner).AddTo(this);
        _outOfSettings.Taps().Subscribe(_ => CloseSetting().Forget()).AddTo(this);
        _modalTitle.InitializeModalTitle("common_label_setting", () => GoBack().Forget(), isPlayer: true);
        _inGameView = _viewManager.GetView<InGameView>();
        if (_inGameView != null)
            _inGameView.HideAllUIViews().Forget();
        // This may close the settings immediately, which shows the display again. So it comes after the display is hidden.
        _hideViewReasonManager
            .OnChanged.Where(_ =>
                _hideViewReasonManager.IsActiveIfIgnoreReasons(HideViewReason.OpenSettingView, HideViewReason.OpenModalsManagePresenter)
            )
            .AsUnitObservable()
            .Merge(_viewManager.OnCloseRequest.Skip(1))
            .Take(1)
            .Subscribe(_ => CloseForOtherView())
            .AddTo(this);
        // Gives the new view a frame before its opening animations start.
        await App.Frame.Next(Lifetime);
        await Task.WhenAll(_modalBg.Show(), _modalTitle.Show(), Unfold(1, Ease.OutBack));
        Group.TakesTouches = true;
    }

    /// <summary>
    /// Tied to destruction rather than to one way of closing, so that no path has to remember it.
    /// </summary>
    protected override void OnDestroy() => _hideViewReasonManager.Remove(HideViewReason.OpenSettingView);

    /// <summary>
    /// The rows get their stored values before Save subscribes to them, so that filling them in is
    /// not taken for a change by the user.
    /// </summary>
    private void SetupControls()
    {
        _lowLoadRow.SetCurrentMode((int)_config.LowLoadMode);
        _vibrationRow.SetCurrentMode((int)_config.VibrationMode);
        _seRow.SetCurrentValueFromInt(_config.SeVolume);
        _bgmRow.SetCurrentValueFromInt(_config.BGMVolume);
        Save(_lowLoadRow.OnChangeModeValue, mode => SetLowLoadMode((LowLoadMode)mode));
        Save(_vibrationRow.OnChangeModeValue, mode => _config.VibrationMode = (VibrationMode)mode);
        Save(
            _seRow.OnChangeValue,
            value =>
            {
                _config.SeVolume = (int)value;
                // The configuration keeps whole steps and the sound manager gets tenths: a slider
                // at 7 is stored as 7 and applied as 0.7. The cast drops any fraction, so 7.9 also
                // counts as 7.
                _soundManager.SetSEVolume((int)value / 10f);
            }
        );
        // Silent, so changing the music volume plays no effect over the music.
        Save(
            _bgmRow.OnChangeValue,
            value =>
            {
                _config.BGMVolume = (int)value;
                _soundManager.SetBGMVolume((int)value / 10f);
            },
            isSilent: true
        );
    }

    /// <summary>
    /// The change is applied before it is saved, since SaveConfig writes what apply has put into
    /// the configuration. The sound comes last, so a new effect volume can already be heard in it.
    /// </summary>
    private void Save<T>(Observable<T> changes, Action<T> apply, bool isSilent = false) =>
        changes
            .Subscribe(value =>
            {
                apply(value);
                _config.SaveConfig();
                if (!isSilent)
                    _soundManager.PlaySE(VodoSoundNames.SeSwipeSelect01);
            })
            .AddTo(this);

    /// <summary>
    /// The configuration must be set first, because ChangeFaceTrackingSetting takes the mode from
    /// there and not from an argument. Low-load mode turns tracking off; leaving it turns tracking
    /// on again, except on the location screen.
    /// </summary>
    private void SetLowLoadMode(LowLoadMode mode)
    {
        _config.LowLoadMode = mode;
        _modalBg.SetBgMode(mode);
        _modalBg.SetEnableBackground(true);
        _faceTrackingManager.ChangeFaceTrackingSetting();
    }

    /// <summary>
    /// Scales only the height: 1 opens the panel and 0 folds it flat.
    /// </summary>
    private Task Unfold(float height, Ease ease) => _viewParent.ScaleTo(new Vector3(1, height, 1), InOutDuration).With(ease).Finished(Lifetime);

    /// <summary>
    /// Closes at once, without sound or animation, because another view is taking over.
    /// </summary>
    private void CloseForOtherView()
    {
        ShowDisplay();
        _viewManager.CloseView(this);
    }

    private void ShowDisplay()
    {
        if (_inGameView != null)
            _inGameView.ShowAllUIViews().Forget();
    }

    /// <summary>
    /// The opener's menu returns only after the closing animation has ended and the view has been
    /// closed.
    /// </summary>
    private async Task GoBack()
    {
        await CloseSetting();
        ReturnToOpener?.Invoke();
    }

    private async Task CloseSetting()
    {
        _soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
        // Touches stop before the animation, so the rows cannot be changed while the panel folds.
        // The game display is started next and returns behind it, and the view is closed last
        // because the animations need it alive.
        Group.TakesTouches = false;
        ShowDisplay();
        await _modalBg.Hide();
        await Task.WhenAll(_modalTitle.Hide(), Unfold(0, Ease.InBack));
        _viewManager.CloseView(this);
    }
}
