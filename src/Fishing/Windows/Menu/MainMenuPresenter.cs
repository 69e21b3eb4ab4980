/*
 * Initialization wires each button through one helper, which sets its visibility and its tap
 * handler, and then shows the parts that only players get. Taps leave by three routes: requests
 * pushed on the modal stack, modals opened as shared through the view manager, and unmanaged views
 * that get a callback to reopen this menu. Returning to the marina and stopping first ask for the
 * menu to close and then put their question. Visibility and the invitation count are read once, so
 * later changes don't reach an open menu.
 */
namespace Tesmira.Fishing;

/// <summary>The way to all other menus. A viewer only finds the settings here.</summary>
public sealed class MainMenuPresenter : ModalManagePresenterBase
{
    [Inject]
    private readonly InvitationManager _invitationManager;

    [Inject]
    private readonly ReturnQuestion _returnQuestion;

    [Inject]
    private readonly StopQuestion _stopQuestion;

    [Inject]
    private readonly ScreenTransitionManager _screenTransitionManager;

    [Authored]
    private readonly SceneObject _paper;

    [Authored]
    private readonly SceneObject _smallPaper;

    [Authored]
    private readonly GameButton _buttonPictureBook;

    [Authored]
    private readonly GameButton _buttonInvitation;

    [Authored]
    private readonly GameButton _buttonSeasonPass;

    [Authored]
    private readonly GameButton _buttonParameterSetting;

    [Authored]
    private readonly GameButton _buttonRanking;

    [Authored]
    private readonly GameButton _buttonCollabResult;

    [Authored]
    private readonly GameButton _buttonBackToMarina;

    [Authored]
    private readonly GameButton _buttonSetting;

    [Authored]
    private readonly GameButton _buttonWantedList;

    [Authored]
    private readonly GameButton _buttonStop;

    [Authored]
    private readonly TextGraphic _textRemainingInvitationNumber;

    [Authored]
    private readonly Balloon _topMessage;

    [Authored]
    private readonly InvitationRewardUIPresenter _invitationRewards;

    public override string DisplayName => GameLocalizer.GetString("common_label_main_menu");

    /// <summary>
    /// Closes the whole stack and ignores the data passed in.
    /// </summary>
    public override Task OnPressHeadersButton(object? bindData) => CloseStack();

    protected override Task OnInitialize(ModalBindData modalBindData)
    {
        const string Open = VodoSoundNames.SeButtonOpen01;
        var ranking = new RankingBindData(RankingType.CollaborationPoint);
        SetupMenuButton(_buttonPictureBook, IsPlayer, () => OpenPictureBook().Forget(), isSilent: true);
        SetupMenuButton(_buttonBackToMarina, IsPlayer, OnPressBackToMarina, isSilent: true);
        SetupMenuButton(
            _buttonInvitation,
            IsPlayer,
            () => SubjectOnPush.OnNext(new("InvitationTargetSelectView", new InvitationTargetSelectBindData(false), Open))
        );
        SetupMenuButton(_buttonSeasonPass, IsPlayer, () => SubjectOnPush.OnNext(new("SeasonPassMainView", null, Open)), isSilent: true);
        SetupMenuButton(_buttonParameterSetting, false, () => Share(new("PlayerStatusSettingView", null, Open)));
        SetupMenuButton(_buttonRanking, IsPlayer, () => Share(new("RankingListView", ranking, IsShared: true)));
        SetupMenuButton(_buttonCollabResult, IsPlayer, () => Share(new("CollabBonusResultListView", IsShared: true)));
        SetupMenuButton(_buttonSetting, true, () => OpenSettings().Forget());
        SetupMenuButton(_buttonStop, PlayerManager.IsOwner, OnPressStop, isSilent: true);
        SetupMenuButton(_buttonWantedList, false, () => Share(new("WantedListView", new WantedListBindData("test"))));
        // Guests who play see this button, but only the owner can press it, and not while already
        // in the marina.
        _buttonBackToMarina.SetEnabled(PlayerManager.IsOwner && _screenTransitionManager.CurrentScreenType.CurrentValue != ScreenType.Marina);
        _textRemainingInvitationNumber.Text = $"{_invitationManager.RemainingInvitationNumber.CurrentValue:N0}";
        // Exactly one of the two papers is active: the large one for players, the small one for
        // viewers.
        _paper.Active = IsPlayer;
        _smallPaper.Active = !IsPlayer;
        _invitationRewards.Owner.Active = IsPlayer;
        _topMessage.Owner.Active = IsPlayer;
        // Viewers stop here, because the balloon and the invitation rewards were just made
        // inactive for them.
        if (!IsPlayer)
            return Task.CompletedTask;
        // The condition is a callback, so it is evaluated later, when the menu may be hidden or
        // busy. Neither this nor the rewards hold up initialization.
        _topMessage.PopUpWhen(() => IsVisible && !IsBusy, _invitationManager.RewardMessage).Forget();
        _invitationRewards.OnInitialize().Forget();
        return Task.CompletedTask;
    }

    /// <summary>
    /// Call it once per button, since each call adds another subscription. Taps are throttled, and
    /// the sound is played before the action, unless isSilent is set.
    /// </summary>
    private void SetupMenuButton(GameButton button, bool isVisible, Action open, bool isSilent = false)
    {
        button.Owner.Active = isVisible;
        button
            .Taps(throttle: 1)
            .Subscribe(_ =>
            {
                if (!isSilent)
                    SoundManager.PlaySE(VodoSoundNames.SeButtonSelect01);
                open();
            })
            .AddTo(this);
    }

    private void Share(ModalOpenRequest request) => ViewManager.OpenModal(request, isShared: true);

    private async Task OpenPictureBook()
    {
        // If no picture book comes back, nothing more happens. Otherwise the callback is set
        // before the area list opens, so that the book knows its way back from the start.
        if (await OpenUnmanagedView(PictureBookPresenter.ViewName, isShared: true) is not PictureBookPresenter book)
            return;
        book.ReturnToOpener = Reopen;
        book.OpenAreaList();
    }

    private async Task OpenSettings()
    {
        if (await OpenUnmanagedView<SettingView>() is { } settings)
            settings.ReturnToOpener = Reopen;
    }

    /// <summary>
    /// Opens the menu by its name, so the picture book and the settings need to know nothing about
    /// it.
    /// </summary>
    private void Reopen() => ViewManager.OpenModal("MainMenuView");

    private void OnPressBackToMarina()
    {
        // The close request goes out before the question is asked, and so doesn't depend on the
        // answer.
        SubjectOnClose.OnNext(default);
        _returnQuestion.Ask();
    }

    private void OnPressStop()
    {
        SubjectOnClose.OnNext(default);
        _stopQuestion.Ask().Forget();
    }
}
