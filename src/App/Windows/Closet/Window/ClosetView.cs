/*
 * Decides which of the closet's buttons are visible or usable, and offers their clicks as streams
 * for others to act on. OnStart subscribes to the closet's status and mode, so the buttons follow
 * each change by themselves until this component is gone. Reset needs unsaved edits, the default
 * mode and a closed adjuster all at once. In the first phase of the tutorial OnStart also leads
 * the user to the camera permission if it has not been granted.
 */
namespace Tesmira.Features;

/// <summary>The closet's controls around the avatar.</summary>
public sealed partial class ClosetView : Component
{
    [Authored]
    private readonly Button _closetCancelButton;

    [Authored]
    private readonly Button _saveButton;

    [Authored]
    private readonly Button _resetButton;

    [Authored]
    private readonly Button _magicStickButton;

    [Authored]
    private readonly Button _gachaButton;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly TutorialService _tutorialService;

    [Inject]
    private readonly EventTrackerTutorial _eventTrackerTutorial;

    [Inject]
    private readonly IAppPermission _appPermission;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly DebugMarketUiModeService _debugMarketUiModeService;

    public Observable<Unit> OnClickCancel => _closetCancelButton.ClickedOrBackKey();
    /// <summary>
    /// The tracking is part of the stream, so it runs before the subscriber's own handler and once
    /// per subscription: two subscribers would report the same click twice.
    /// </summary>
    public Observable<Unit> OnClickSave => _saveButton.Clicked.Do(_ => _eventTrackerTutorial.FinishAvatarMaking());
    public Observable<Unit> OnClickReset => _resetButton.OnClickAsObservableSafety();
    public Observable<Unit> OnClickMagickStick => _magicStickButton.OnClickAsObservableSafety();
    public Observable<Unit> OnClickGacha => _gachaButton.Clicked;
    public Button MagicStickButton => _magicStickButton;

    /// <summary>
    /// The market UI mode overrides the caller: while it is on, the button stays hidden even for
    /// true.
    /// </summary>
    public void SetActiveGachaShopButton(bool active) => _gachaButton.Owner.Active = active && !_debugMarketUiModeService.IsMarketUiMode();

    protected override void OnStart()
    {
        // The tutorial phase is read only when the slider state emits, so a change of phase alone
        // does not bring the button back.
        _closetStatus
            .IsHsvUiDisplayed.Subscribe(isOpen => _closetCancelButton.Owner.Active = !isOpen && !_tutorialService.IsTutorialPhase1)
            .AddTo(this);

        // A new user may go on with the look as it is.
        _closetStatus.IsPartsSetDirty.Subscribe(isDirty => _saveButton.Interactable = isDirty || _closetService.IsNewUser).AddTo(this);
        // Visibility and Interactable are separate: while trying on, the button is gone whatever
        // the edits are, and otherwise it can be seen but may be disabled.
        _closetService.CustomMode.Subscribe(_ => _saveButton.Owner.Active = !_closetService.IsTryingOn).AddTo(this);
        // The sliders of the adjustment have a reset of their own.
        _closetStatus
            .IsPartsSetDirty.CombineLatest(
                _closetService.CustomMode,
                _closetStatus.IsAdjusterUiDisplayed,
                static (isDirty, mode, isAdjusting) => isDirty && mode.Mode == ClosetMode.Default && !isAdjusting
            )
            .Subscribe(hasEdits => _resetButton.Owner.Active = hasEdits && !_debugMarketUiModeService.IsMarketUiMode())
            .AddTo(this);
        StartOffers();
        _eventTrackerTutorial.ShowAvatarMaking();
        _debugMarketUiModeService.SetupClosetUi(Owner, _resetButton);
        if (_tutorialService.IsTutorialPhase1 && !_appPermission.HasCameraPermission())
            ShowPermissionDialog();
    }

    /// <summary>Says what the camera is for before the system asks for it.</summary>
    private void ShowPermissionDialog()
    {
        // The request is passed as the end callback, so the system's question waits until this
        // notice is finished. ShowCameraPermission is reported right away, TapCameraPermission
        // only after the request has been made.
        _dialogFactory.MakeNoticeDialog().ShowDialog(Localizer.GetString(Label.ClosetCameraNotice), endCallback: Request);
        _eventTrackerTutorial.ShowCameraPermission();

        void Request()
        {
            _appPermission.RequestCameraPermission();
            _eventTrackerTutorial.TapCameraPermission();
        }
    }
}
