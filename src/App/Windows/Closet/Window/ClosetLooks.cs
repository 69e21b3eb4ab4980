/*
 * Runs the list of looks in the closet. Once the parts sets are known, Begin shows the list and
 * hands its flows to ClosetExit.On, so that they share one lock with saving and leaving. Switching
 * and adding ask first if edits would be lost, deleting asks every time. The change itself goes
 * through ClosetService, and ShowOtherLook then takes a new backup and brings the view up to date.
 */
namespace Tesmira.Features;

/// <summary>Switches, adds and deletes looks. On air these changes stay on this device until the next save.</summary>
public sealed class ClosetLooks : Component
{
    [Authored]
    private readonly AvatarLookSaveView _lookView;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly Preference _preference;

    /// <summary>
    /// Counts as 0 while the containers are not there yet.
    /// </summary>
    private int LookCount => _closetService.AvatarPartsContainers?.Count ?? 0;

    /// <summary>
    /// Take(1) keeps later updates of the parts sets from wiring the buttons a second time.
    /// </summary>
    protected override void OnStart() => _closetService.PartsSets.Where(static all => all is not null).Take(1).Subscribe(_ => Begin()).AddTo(this);

    private void Begin()
    {
        if (_closetService.IsTryingOn || _closetService.IsNewUser)
            return;
        // Has to sit on the same owner as this component.
        var exit = Owner.Require<ClosetExit>();
        _lookView.Owner.Active = true;
        _lookView.SetupLookButtons(ClosetPresenter.AvailableAvatarLookMaxCapacity);
        _lookView.CloseImmediate(_closetService.SelectedId);
        // Subscribed directly and not through the lock, so the list can be closed while a flow is
        // running.
        _lookView.OnClickScreen.Subscribe(_ => _lookView.Close(_closetService.SelectedId)).AddTo(this);
        exit.On(_lookView.OnClickBackground, _ => OpenAvatarSaveLookView());
        exit.On(_lookView.OnClickLook, SwitchLookAsync);
        exit.On(_lookView.OnClickAdd, _ => AddLookAsync());
        exit.On(_lookView.OnClickDelete, _ => DeleteLookAsync());
    }

    private async Task OpenAvatarSaveLookView()
    {
        if (_liveService.IsOnAir && !_preference.GetBool(PreferenceKey.IsDisplayedLiveClosetLookChangeNotice))
        {
            var notice = await _dialogFactory.MakeNoticeWithCheckboxDialogAsync(Lifetime);
            var isTicked = await notice.ShowDialogAsync(
                Localizer.GetString(Label.LiveClosetLookChangeNotice),
                Localizer.GetString(Label.CommonDoNotShowAgain),
                "",
                forbidClose: false,
                Lifetime
            );
            // Stores the tick as it is: without it the value stays false, and the notice comes
            // again at the next opening on air.
            _preference.SetBool(PreferenceKey.IsDisplayedLiveClosetLookChangeNotice, isTicked);
        }
        _lookView.Open(LookCount, LookCount < ClosetPresenter.AvailableAvatarLookMaxCapacity, LookCount != 1);
    }

    private async Task SwitchLookAsync(int look)
    {
        // Comes before the question, so the adjuster stays closed even if the user then keeps the
        // edits.
        _closetStatus.IsAdjusterUiDisplayed.Value = false;
        if (
            !await ConfirmDiscardIfDirtyAsync(
                Label.ClosetConfirmLookChangeBeforeSave,
                Label.ClosetConfirmLookChangeBeforeSaveSubtext,
                Label.ClosetAvatarLookChangeDialogOk
            )
        )
            return;

        // Also if the same look is chosen again: the user has agreed to lose the edits.
        _closetService.CancelWithoutSave(look);
        ShowOtherLook();
    }

    private async Task AddLookAsync()
    {
        _closetStatus.IsAdjusterUiDisplayed.Value = false;
        // The limit is tested first, so a full list ends the flow without a question about edits.
        if (
            LookCount >= ClosetPresenter.AvailableAvatarLookMaxCapacity
            || !await ConfirmDiscardIfDirtyAsync(
                Label.ClosetConfirmDiscardBeforeAddLook,
                Label.ClosetConfirmDiscardBeforeAddLookSubtext,
                Label.ClosetDiscardAndAddLook
            )
        )
            return;
        // Looks are numbered from 0, so with three of them LookCount passes 3, the next free
        // number. Off air the call is tied to Lifetime and is cancelled with the window, unlike a
        // save in ClosetExit. If the result is false, the view stays as it was.
        if (
            _liveService.IsOnAir
                ? _closetService.AddAvatarLookWithoutSave(LookCount)
                : await _loadingCover.ShowWhileAsync(cancel => _closetService.AddAvatarLook(LookCount, cancel), Lifetime)
        )
            ShowOtherLook();
    }

    private async Task DeleteLookAsync()
    {
        _closetStatus.IsAdjusterUiDisplayed.Value = false;
        // Concerns the selected look, whose number is raised by one for the user: look 0 is called
        // 1.
        if (
            !await _dialogFactory.ConfirmAsync(
                Localizer.GetFormattedString(Label.ClosetConfirmLookDeleteDialog, _closetService.SelectedId + 1),
                Label.ClosetAvatarLookDeleteDialogOk,
                Label.CommonCancel,
                Lifetime
            )
        )
            return;
        if (
            _liveService.IsOnAir
                ? _closetService.DeleteCurrentAvatarLookWithoutSave()
                : await _loadingCover.ShowWhileAsync(_closetService.DeleteCurrentAvatarLook, Lifetime)
        )
            ShowOtherLook();
    }

    private void ShowOtherLook()
    {
        // Off air nothing is left to save at this point. On air the flag stays set while the looks
        // differ from the restore point, so that leaving still asks. That is why
        // ConfirmDiscardIfDirtyAsync also looks at HasEdits: a look added on air does not by
        // itself bring up the question at the next switch.
        _closetStatus.IsPartsSetDirty.Value = _liveService.IsOnAir && _liveClosetStatus.DiffersFrom(_closetService);
        _closetService.BackupAllAvatar();
        // SelectedId is read only now, after the service has moved it to the other look.
        _lookView.SelectLookButton(_closetService.SelectedId);
        _lookView.Close(_closetService.SelectedId);
    }

    /// <summary>Asks only when there are edits to lose.</summary>
    private async Task<bool> ConfirmDiscardIfDirtyAsync(string questionLabel, string subTextLabel, string okLabel) =>
        !_closetStatus.IsPartsSetDirty.Value
        || !_closetService.HasEdits
        || await _dialogFactory.ConfirmDiscardAsync(Lifetime, questionLabel, subTextLabel, okLabel);
}
