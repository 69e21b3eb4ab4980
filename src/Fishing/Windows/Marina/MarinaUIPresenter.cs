/*
 * Connects the harbour view's button streams to modals, matching and the item inventory, and turns
 * the state of the players and the host into what the view shows. Initialize comes first: it sets
 * up the view with the user's role, hides it, and then makes the subscriptions, which end with
 * this component. Later calls bring the interface up through ForceEnableUI and SetVisibleMainUI.
 * OnStartLocation puts the harbour away for a trip, and OnStartFailed brings it back if the trip
 * doesn't begin.
 */
namespace Tesmira.Fishing;

/// <summary>Drives the harbour's buttons, seats and free camera. Only the owner chooses; the others follow.</summary>
public sealed partial class MarinaUIPresenter : Component
{
    [Inject]
    private readonly InvitationManager _invitationManager;

    [Inject]
    private readonly VodoItemManager _vodoItemManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly LocationManager _locationManager;

    [Inject]
    private readonly MarinaDataRepository _repository;

    [Authored]
    private readonly MarinaPlayerFramePresenter _playerFrames;

    [Authored]
    private readonly MultiGameCameraZoomer _cameraZoomer;

    [Authored]
    private readonly MarinaAppealBannerPresenter _appealBanner;

    [Inject]
    private readonly MatchingManager _matchingManager;

    [Inject]
    private readonly MovedOnNotice _movedOnNotice;

    [Inject]
    private readonly VodoFooter _footer;

    [Inject]
    private readonly FreeCamera _freeCamera;

    public MarinaUIView View => Owner.Require<MarinaUIView>();

    /// <summary>
    /// The role is read once here, so a later change of owner or player doesn't alter which buttons
    /// the view offers. Both canvas groups start hidden, and each needs its own call to appear.
    /// </summary>
    public void Initialize()
    {
        var isOwner = _playerManager.IsOwner;
        var isPlayer = _playerManager.IsPlayer;
        FollowHost(isOwner);
        View.Initialize(isOwner, isPlayer, () => IsIdle);
        ForceEnableUI(false);
        SetVisibleMainUI(false);
        _footer.SetVisibleBoostImage(false);
        _footer.Show(VodoFooterDisplayType.Common);
        SetupMenuEvents();
        HideWhileSettingsOpen();
        SetupLocationSelect(isOwner);
        _playerFrames.Initialize();
        SetupMarinaMultiGameCameraEvent();
    }

    /// <summary>
    /// The banner's object is activated before Show runs on it. Passing false only deactivates the
    /// object.
    /// </summary>
    public void SetupAppealBanner(bool isActive)
    {
        _appealBanner.Owner.Active = isActive;
        if (isActive)
            _appealBanner.Show();
    }

    /// <summary>
    /// A request to show is turned into a hide while the choice of a spot is open. It isn't
    /// remembered, so it has to be made again after that choice closes.
    /// </summary>
    public void SetVisibleMainUI(bool isEnable) => View.SetVisibleMainUI(isEnable && !_locationSelect.IsOpen);

    public void ForceEnableUI(bool isEnable) => View.ForceEnableUI(isEnable);

    public void ShowRequestSendInviteRewardUp() => View.ShowRequestSendInviteRewardUp();

    /// <summary>
    /// The returned task covers only the closing of the spot selection. The controls slide away on
    /// their own, with the touch cover already up so that no tap lands during the change.
    /// </summary>
    public Task OnStartLocation()
    {
        View.Hide();
        View.SetActiveTouchCover(true);
        _cameraZoomer.Owner.Active = false;
        // The condition holds on to the location that is current now, so a later change of the
        // current location doesn't affect it. It turns true when that location is gone or its
        // object is active. Without a current location no reason is added.
        if (_locationManager.CurrentLocationController.OrNull() is { } location)
            _hideViewReasonManager.Add(HideViewReason.NowTransition, () => location == null || location.Owner.Active);
        return CloseLocationSelectView();
    }

    /// <summary>
    /// Undoes OnStartLocation step by step, except that the spot selection stays closed. The zoomer
    /// comes back only for players, as in SetupMarinaMultiGameCameraEvent.
    /// </summary>
    public void OnStartFailed()
    {
        View.Show();
        View.SetActiveTouchCover(false);
        _cameraZoomer.Owner.Active = _playerManager.IsPlayer;
        _hideViewReasonManager.Remove(HideViewReason.NowTransition);
    }

    private void SetupMenuEvents()
    {
        View.OnClickMainMenu.Subscribe(_ => _viewManager.OpenModal(new ModalOpenRequest("MainMenuView"))).AddTo(this);
        View.OnClickParameterButton.Subscribe(_ => _viewManager.OpenModal(new ModalOpenRequest("PlayerStatusSettingView"), isShared: true))
            .AddTo(this);
        View.OnClickInformationIcon.Subscribe(_ => OpenShared(new("InformationUI", ButtonType: ModalHeadersButtonType.None))).AddTo(this);
        View.OnClickMatchingButton.Subscribe(_ => _matchingManager.MatchingStart().Forget()).AddTo(this);
        View.OnClickBoatSelect.Subscribe(_ => OpenShared(new("BoatSkinSelectUI"))).AddTo(this);
        View.OnClickItemInventory.Subscribe(_ => OpenItemDetailView().Forget()).AddTo(this);
        _invitationManager.RemainingInvitationNumber.Subscribe(View.SetRemainingInvitationNumber).AddTo(this);
    }

    /// <summary>Hides the buttons behind the settings. These aren't on the modal stack, which would do it for them.</summary>
    private void HideWhileSettingsOpen() =>
        _hideViewReasonManager
            .OnChanged.Select(_ => _hideViewReasonManager.IsActive(HideViewReason.OpenSettingView))
            .DistinctUntilChanged()
            .Skip(1)
            .Where(_ => !_hideViewReasonManager.IsActive(HideViewReason.NowCountDownInMarina))
            .Subscribe(isOpen =>
            {
                // Only real changes of the settings reason arrive here, because other reasons
                // leave the selected value as it was. The first value serves as the baseline:
                // false, false, true, false gives one Hide and then one Show. A change during the
                // countdown is dropped, not delayed.
                if (isOpen)
                    View.Hide();
                else
                    View.Show();
            })
            .AddTo(this);

    /// <summary>
    /// The inventory is updated before item 1 is read, so the dialog gets the count after the
    /// update. If the user has no data for that item, nothing opens.
    /// </summary>
    private async Task OpenItemDetailView()
    {
        await _vodoItemManager.UpdateItemInventoryAsync(Lifetime);
        if (_vodoItemManager.GetItemData(itemId: 1) is { } item)
            _viewManager.OpenModal(new ModalOpenRequest("ItemDetailView", new VodoItemData(item), VodoSoundNames.SeButtonOpen01));
    }

    /// <summary>
    /// Plays the opening sound itself, whereas OpenItemDetailView hands the sound over inside its
    /// request.
    /// </summary>
    private void OpenShared(ModalOpenRequest request)
    {
        _viewManager.OpenModal(request, isShared: true);
        _soundManager.PlaySE(VodoSoundNames.SeButtonOpen01);
    }

    /// <summary>Tells those who joined during a trip what they wait for, and the others that the owner is choosing.</summary>
    private void FollowHost(bool isOwner)
    {
        if (isOwner)
            _repository.SynchronizedIsHostInMarina.SetValue(true);
        // Both streams serve only as triggers, and FindWaitLabel reads the present state each
        // time. If the host is in a campaign's boss phase and the watched player is in neither
        // mode, it gives "marina_label_wait_for_boss". A trigger that leaves the label unchanged
        // goes no further, so the blink isn't restarted.
        _playerManager
            .PlayersChange.AsUnitObservable()
            .Merge(_repository.SynchronizedIsHostInMarina.GetReactivePropertyOfHost().AsUnitObservable())
            .Select(_ => FindWaitLabel())
            .DistinctUntilChanged()
            .Subscribe(ShowHostStatus)
            .AddTo(this);
    }

    /// <summary>Null unless the owner is out without the watched player.</summary>
    private string? FindWaitLabel() =>
        _playerManager.GetMonitorPlayer()?.GetBattleMode() is BattleMode.Campaign or BattleMode.TeamBattle
            ? null
            : (_playerManager.GetHostPlayer()?.GetBattleMode(), _playerManager.HostPhase) switch
            {
                (BattleMode.TeamBattle, _) => "marina_label_wait_for_battle",
                (BattleMode.Campaign, PhaseCategory.Boss) => "marina_label_wait_for_boss",
                (BattleMode.Campaign, _) => "common_label_please_wait",
                _ => null,
            };

    /// <summary>
    /// A null label means there is nothing to wait for: the blinking text goes and the status says
    /// that the host is choosing. The view and the spot selection get the same status text.
    /// </summary>
    private void ShowHostStatus(string? waitLabel)
    {
        View.BlinkConfluenceText(waitLabel);
        var label = waitLabel is null ? "marina_label_host_choosing" : "marina_label_host_fishing";
        var status = GameLocalizer.GetFormattedString(label, _playerManager.HostNickName);
        View.SetHostStatus(status);
        _locationSelect.SetHostStatus(status);
    }

    private void SetupMarinaMultiGameCameraEvent()
    {
        _freeCamera.Attach(_cameraZoomer, static stage => stage.TouchControllCam).AddTo(this);
        _cameraZoomer.Owner.Active = _playerManager.IsPlayer;
    }
}
