/*
 * Hands the closet's button presses on as observables and shows, hides or enables the buttons as
 * the closet's state changes. What a press leads to is up to the subscribers, apart from the
 * tracking of a save.
 */
namespace Tesmira.Features;

/// <summary>The closet's controls around the avatar.</summary>
public sealed class ClosetView : Component
{
    [Authored] private readonly Button _closetCancelButton;
    [Authored] private readonly Button _saveButton;
    [Authored] private readonly Button _resetButton;
    [Authored] private readonly Button _magicStickButton;
    [Authored] private readonly Button _gachaButton;
    [Inject] private readonly ClosetService _closetService;
    [Inject] private readonly ClosetStatus _closetStatus;
    [Inject] private readonly TutorialService _tutorialService;
    [Inject] private readonly EventTrackerTutorial _eventTrackerTutorial;

    /// <summary>
    /// The back key counts as cancel only while the button is active, so hiding the button also
    /// turns the key off here.
    /// </summary>
    public Observable<Unit> OnClickCancel => _closetCancelButton.Clicked.Merge(BackKeyHelper.PressesFor(_closetCancelButton).Where(_ => _closetCancelButton.Owner.Active));
    /// <summary>
    /// The tracking hangs on the stream: it runs once per subscriber for a press, and not at all
    /// without one.
    /// </summary>
    public Observable<Unit> OnClickSave => _saveButton.Clicked.Do(_ => _eventTrackerTutorial.FinishAvatarMaking());
    public Observable<Unit> OnClickReset => _resetButton.OnClickAsObservableSafety();
    public Observable<Unit> OnClickMagickStick => _magicStickButton.OnClickAsObservableSafety();
    public Observable<Unit> OnClickGacha => _gachaButton.Clicked;
    public Button MagicStickButton => _magicStickButton;

    public void SetActiveGachaShopButton(bool active) => _gachaButton.Owner.Active = active;

    protected override void OnStart()
    {
        // The tutorial phase is read when the HSV display changes; a change of phase alone does
        // not update the button.
        _closetStatus.IsHsvUiDisplayed.Subscribe(isOpen => _closetCancelButton.Owner.Active = !isOpen && !_tutorialService.IsTutorialPhase1).AddTo(this);

        // A new user may go on with the look as it is.
        _closetStatus.IsPartsSetDirty.Subscribe(isDirty => _saveButton.Interactable = isDirty || _closetService.IsNewUser).AddTo(this);
        // The new mode is only a signal; whether the user is trying things on is asked of the
        // service.
        _closetService.CustomMode.Subscribe(_ => _saveButton.Owner.Active = _resetButton.Owner.Active = !_closetService.IsTryingOn).AddTo(this);
        _eventTrackerTutorial.ShowAvatarMaking();
    }
}
