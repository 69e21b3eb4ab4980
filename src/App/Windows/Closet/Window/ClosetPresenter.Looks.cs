/*
 * Connects the list of looks with ClosetService. StartLooks shows the list and hands each click
 * that starts a flow to On. A flow closes the adjuster, gets the user's consent where it is
 * needed, and then changes the looks, on air with the service's methods that do not save.
 * ShowOtherLook is the common end of a successful change.
 */
namespace Tesmira.Features;

// Switching, adding and deleting looks. On air all that stays on this device until the next save.
public sealed partial class ClosetPresenter
{
    /// <summary>
    /// Sets both the number of look buttons and the count at which adding stops.
    /// </summary>
    public const int AvailableAvatarLookMaxCapacity = UserAvatarService.AvatarLookMaxForCloset;

    [Authored]
    private readonly AvatarLookSaveView _lookView;

    [Inject]
    private readonly IPreference _preference;

    private int LookCount => _closetService.AvatarPartsContainers?.Count ?? 0;

    /// <summary>
    /// Meant to run once per window, since each call subscribes the handlers anew. While trying on,
    /// or for a new user, it leaves the list untouched.
    /// </summary>
    private void StartLooks()
    {
        if (_closetService.IsTryingOn || _closetService.IsNewUser)
            return;
        _lookView.Owner.Active = true;
        _lookView.SetupLookButtons(AvailableAvatarLookMaxCapacity);
        _lookView.CloseImmediate(_closetService.SelectedId);
        // Closing does not go through On, as it starts no flow that would have to wait for
        // another.
        _lookView.OnClickScreen.Subscribe(_ => _lookView.Close(_closetService.SelectedId)).AddTo(this);
        On(_lookView.OnClickBackground, _ => OpenAvatarSaveLookView());
        On(_lookView.OnClickLook, SwitchLookAsync);
        On(_lookView.OnClickAdd, _ => AddLookAsync());
        On(_lookView.OnClickDelete, _ => DeleteLookAsync());
    }

    private async Task OpenAvatarSaveLookView()
    {
        // Shown on air until the user has ticked the box. An unticked box stores false, which
        // keeps the notice coming.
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
            _preference.SetBool(PreferenceKey.IsDisplayedLiveClosetLookChangeNotice, isTicked);
        }
        // Both conditions use the count at the moment of opening: the first is false at the limit,
        // the second with exactly one look.
        _lookView.Open(LookCount, LookCount < AvailableAvatarLookMaxCapacity, LookCount != 1);
    }

    private async Task SwitchLookAsync(int look)
    {
        _closetStatus.IsAdjusterUiDisplayed.Value = false;
        if (
            !await MayDiscardAsync(
                Label.ClosetAvatarLookChangeDialogOk,
                Label.ClosetConfirmLookChangeBeforeSave,
                Label.ClosetConfirmLookChangeBeforeSaveSubtext
            )
        )
            return;

        // The user has agreed to lose the edits, also where the look is the same.
        _closetService.CancelWithoutSave(look);
        ShowOtherLook();
    }

    private async Task AddLookAsync()
    {
        _closetStatus.IsAdjusterUiDisplayed.Value = false;
        // At the limit the right side is not evaluated, so no dialog opens.
        if (
            LookCount >= AvailableAvatarLookMaxCapacity
            || !await MayDiscardAsync(
                Label.ClosetDiscardAndAddLook,
                Label.ClosetConfirmDiscardBeforeAddLook,
                Label.ClosetConfirmDiscardBeforeAddLookSubtext
            )
        )
            return;
        // The call to AddAvatarLook is evaluated first, so the cover receives a task that has
        // already begun, and Lifetime is what cancels it. LookCount is the number after the last
        // look, 2 if there are looks 0 and 1.
        if (
            _liveService.IsOnAir
                ? _closetService.AddAvatarLookWithoutSave(LookCount)
                : await _loadingCover.ShowWhileAsync(_closetService.AddAvatarLook(LookCount, Lifetime))
        )
            ShowOtherLook();
    }

    private async Task DeleteLookAsync()
    {
        _closetStatus.IsAdjusterUiDisplayed.Value = false;
        // Asks even without edits, because the stored look itself goes. The dialog counts from 1,
        // SelectedId from 0.
        if (
            !await ConfirmAsync(
                Label.ClosetAvatarLookDeleteDialogOk,
                Localizer.GetFormattedString(Label.ClosetConfirmLookDeleteDialog, _closetService.SelectedId + 1)
            )
        )
            return;
        if (
            _liveService.IsOnAir
                ? _closetService.DeleteCurrentAvatarLookWithoutSave()
                : await _loadingCover.ShowWhileAsync(_closetService.DeleteCurrentAvatarLook(Lifetime))
        )
            ShowOtherLook();
    }

    /// <summary>
    /// Reached after a switch, or when the service has reported success for adding or deleting. The
    /// backup makes the look now shown the state to which later edits are compared.
    /// </summary>
    private void ShowOtherLook()
    {
        IsDirty = DiffersFromStream;
        _closetService.BackupAllAvatar();
        _lookView.SelectLookButton(_closetService.SelectedId);
        _lookView.Close(_closetService.SelectedId);
    }
}
