/*
 * Lets the owner pick an area and a spot, and mirrors the selection on the other devices. The
 * owner's input is written to synchronized values; MarinaPresenter reacts to the area and spot by
 * updating the repository, and the card is redrawn from there. Opening and closing are shared
 * through a flag: the owner's device acts directly and sets it, while the others act when it
 * changes. Input is ignored while a card or the view is moving.
 */
namespace Tesmira.Fishing;

/// <summary>The selection of area and spot. Every device shows the owner's.</summary>
public sealed partial class MarinaUIPresenter
{
    private const float Throttle = 0.4f;

    [Inject]
    private readonly BossBoostManager _bossBoostManager;

    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Authored]
    private readonly MarinaLocationSelectUIView _locationSelect;

    [Authored]
    private readonly MarinaAreaSelectUIView _areaSelect;

    [Authored]
    private readonly VodoSwipeHandler _swipeArea;

    [Inject]
    private readonly GameBackKey _backKey;

    /// <summary>
    /// Holds the current claim on the back key. Assigning a new one, or null, disposes the one
    /// before.
    /// </summary>
    private readonly SerialDisposable _backKeyOfSelect = new();
    private bool _isTweening;

    /// <summary>
    /// Null until SetupLocationSelect creates them, which has to happen before MarinaPresenter
    /// subscribes.
    /// </summary>
    public SynchronizedValue<int> OnAreaChangeAsObservable { get; private set; } = null!;
    public SynchronizedValue<int> OnLocationChangeAsObservable { get; private set; } = null!;

    private bool IsIdle => !_isTweening && !_swipeArea.IsSpringingBack;

    public void InitLocationIndex() => OnLocationChangeAsObservable.SetValue(0);

    private void ShowLocation(LocationEntity? location)
    {
        // The level is the host's on guests' devices too, as the spot is the host's choice. The
        // name is left blank for the owner.
        var ownerLevel = _playerManager.GetUserLevelById(_playerManager.GetHostVodoPumloId()).CurrentValue;
        _locationSelect.UpdateLocationInfo(location, ownerLevel, _playerManager.IsOwner ? "" : _playerManager.HostNickName);
    }

    private void SetupLocationSelect(bool isOwner)
    {
        OnAreaChangeAsObservable = Synchronized.Retained<int>("current_change_area_marina");
        OnLocationChangeAsObservable = Synchronized.Retained<int>("current_change_location_marina");
        _backKeyOfSelect.AddTo(this);
        _locationSelect.Initialize(isOwner);
        OnAreaChangeAsObservable.GetReactivePropertyOfHost().Skip(1).Subscribe(_areaSelect.SelectAreaButton).AddTo(this);
        _repository
            .SynchronizedMarinaAreaEntityList.WhereNotNull()
            .Subscribe(areas => _areaSelect.Initialize(areas, _repository.StageOfHost?.AreaId ?? 0, isOwner))
            .AddTo(this);
        // Either source only signals that something changed; what to show is read from
        // ShownLocation. The card is not redrawn if that gives the same location again.
        _repository
            .CurrentLocation.Merge(_repository.CurrentLocationPlayerSelf)
            .Select(_ => _repository.ShownLocation)
            .DistinctUntilChanged()
            .Subscribe(ShowLocation)
            .AddTo(this);
        if (_playerManager.IsPlayer)
            _repository.CurrentLocationPlayerSelf.Skip(1).Subscribe(SetBossBoost).AddTo(this);
        _repository.SynchronizedIsSelectingLocation.GetReactivePropertyOfHost().Skip(1).AfterPurchase().Subscribe(OnSharingStatusChanged).AddTo(this);
        // Guests play the owner's card movement, but only while their own selection is open.
        if (!isOwner)
            _repository
                .SynchronizedMarinaLocationSelectDirection.GetReactivePropertyOfHost()
                .Where(_ => _locationSelect.IsOpen)
                .Subscribe(direction => _locationSelect.FadeLocationSelectFrame(direction, 0).Forget())
                .AddTo(this);
        SetupOwnersInput(isOwner);
    }

    private void SetupOwnersInput(bool isOwner)
    {
        _areaSelect.OnSelectAreaAsObservable.Where(static area => area > 0).Subscribe(PickArea).AddTo(this);
        _swipeArea.TurnCards(() => isOwner && IsIdle, (direction, x) => UpdateSelectLocation(direction, x).Forget());
        View.OnClickLocationSelectButton.Subscribe(_ => Animate(OnPressLocationSelectAsync).Forget()).AddTo(this);
        On(_locationSelect.StartButton, RequestStart, Throttle);
        On(_locationSelect.NextLocation, () => UpdateSelectLocation(1, 0).Forget(), Throttle);
        On(_locationSelect.PrevLocation, () => UpdateSelectLocation(-1, 0).Forget(), Throttle);
        On(_locationSelect.CloseLocation, CloseByUser);
        On(_locationSelect.PictureBookButton, () => OpenPictureBookView().Forget());

        // Every button here works for the owner alone, and only while nothing moves and the view
        // isn't blocked. Without a throttle argument it is 0.
        void On(GameButton button, Action action, float throttle = 0) =>
            button.Taps(isOwner, () => IsIdle && !View.IsBlocked, throttle).Subscribe(_ => action()).AddTo(this);
    }

    private async Task Animate(Func<Task> animation)
    {
        _isTweening = true;
        try
        {
            await animation();
        }
        finally
        {
            // Cleared even if the animation fails or is cancelled; otherwise the selection would
            // take no more input.
            _isTweening = false;
        }
    }

    private void PickArea(int areaId)
    {
        // Written before the area is announced, because the announcement starts ChangeAreaAsync,
        // which reads the stage's spot index. That index starts at 0 in a new area.
        _repository.CurrentSelectedStage.SetValue(new(areaId, 0));
        OnAreaChangeAsObservable.SetValue(areaId);
    }

    /// <summary>Nobody sails while the card still shows a spot of the area chosen before.</summary>
    private void RequestStart()
    {
        // If the stage is already in area 2 but the current location is still in area 1, the tap
        // does nothing.
        if (_repository.CurrentLocation.CurrentValue?.AreaId != _repository.StageOfHost?.AreaId)
            return;
        _soundManager.PlaySE(VodoSoundNames.SeButtonConfirm02);
        _repository.SynchronizedIsWaitingCountDown.SetValue(true);
    }

    /// <summary>Has every player's device fetch the area's spots again, since their gauges change.</summary>
    private async Task OnPressLocationSelectAsync()
    {
        if (_repository.StageOfHost is { } stage)
            OnAreaChangeAsObservable.SetValue(stage.AreaId);
        await App.Frame.Delay(0.2f, Lifetime);
        _soundManager.PlaySE(VodoSoundNames.SeButtonOpen02);
        // Makes the guests' devices open their selection. The owner's device returns early from
        // that handler, so it opens its own on the next line.
        _repository.SynchronizedIsSelectingLocation.SetValue(true);
        await OpenLocationSelectView();
    }

    private Task UpdateSelectLocation(int direction, float x) =>
        Animate(() =>
        {
            _soundManager.PlaySE(VodoSoundNames.SeButtonSelect03);
            var animation = _locationSelect.FadeLocationSelectFrame(direction, x);
            // Steps round the ends: with 5 spots, 4 + 1 gives 0 and 0 - 1 gives 4. A missing stage
            // counts as index 0.
            var index = VodoMathUtility.Wrap((_repository.StageOfHost?.LocationIndex ?? 0) + direction, _repository.LocationCount);
            _repository.SynchronizedMarinaLocationSelectDirection.SetValue(direction);
            OnLocationChangeAsObservable.SetValue(index);
            // Returned so that Animate blocks input until the card has stopped; the new index has
            // been sent by then.
            return animation;
        });

    private async Task OpenLocationSelectView()
    {
        View.SetVisibleMainUI(false);
        _hideViewReasonManager.Add(HideViewReason.OpenLocationSelectView, () => !Alive || !_locationSelect.IsOpen);
        _footer.SetActiveFooterEffect(false);
        _footer.SetVisibleBoostImage(_playerManager.GetGameRole() != RoleType.Member);
        if (_playerManager.IsPlayer)
            SetBossBoost(_repository.CurrentLocation.CurrentValue);
        _footer.SetBoostColorByCurrentValue();
        _locationSelect.Open();
        // Drawn again on opening, since the subscription stays silent when the location is the
        // same as before.
        ShowLocation(_repository.ShownLocation);
        await View.ShowModalBg();
        // Guests get no way to close the selection by background or back key; theirs closes when
        // the owner's does.
        if (!_playerManager.IsOwner)
            return;
        View.SetModalBgCallback(CloseByUser);
        _backKeyOfSelect.Disposable = _backKey.Take(CloseByUser, () => Owner);
    }

    private void CloseByUser()
    {
        _soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
        CloseLocationSelectView().Forget();
    }

    private Task CloseLocationSelectView() =>
        Animate(() =>
        {
            // The back key is given up first, so that it can't close the selection a second time
            // during the animation.
            _backKeyOfSelect.Disposable = null;
            // Closes the selection on the guests' devices through OnSharingStatusChanged. A guest
            // closing theirs doesn't write the flag.
            if (_playerManager.IsOwner)
                _repository.SynchronizedIsSelectingLocation.SetValue(false);
            View.SetVisibleMainUI(true);
            _hideViewReasonManager.Remove(HideViewReason.OpenLocationSelectView);
            _footer.SetVisibleBoostImage(false);
            View.HideModalBg().Forget();
            return _locationSelect.Close();
        });

    private void SetBossBoost(LocationEntity? location)
    {
        if (location is null)
            return;
        // During a boss phase its own boost applies, otherwise the location's. With 30 for the
        // phase and 10 for the location, the result is 30 in the phase and 10 outside it; with
        // neither it is 0.
        var boost = location.BossPhaseInfo is { IsBossPhase: true } phase ? phase.BossBoost : location.BossBoostInfo?.BossBoost ?? 0;
        _bossBoostManager.SetEntity(location.LocationId, new BossBoostInfo { BossBoost = boost });
    }

    private void OnSharingStatusChanged(bool isShared)
    {
        _locationSelect.BlinkShareFrameHost(isShared && _playerManager.IsOwner);
        _locationSelect.BlinkShareFrameGuest(isShared && !_playerManager.IsOwner);
        if (_playerManager.IsOwner)
            return;
        if (isShared)
            FollowOpeningAsync().Forget();
        else
            CloseLocationSelectView().Forget();
    }

    private async Task FollowOpeningAsync()
    {
        // Only players have their views closed, and not once a count-down has been requested.
        if (_playerManager.IsPlayer && !_repository.SynchronizedIsWaitingCountDown.GetReactivePropertyOfHost().CurrentValue)
            await CloseViewsForShare();
        // Read again because the owner may have closed the selection while the views were closing.
        if (_repository.SynchronizedIsSelectingLocation.GetReactivePropertyOfHost().CurrentValue)
            await OpenLocationSelectView();
    }

    /// <summary>Closes whatever a guest has open, so that they see the owner's choice.</summary>
    private async Task CloseViewsForShare()
    {
        _movedOnNotice.TellReader();
        _viewManager.CloseAllViewRequest();
        // Waits for the modals to go before the remaining views are closed by name. The harbour's
        // UI and its avatars are kept.
        await App.Frame.Until(() => _viewManager.GetView<ModalsManagePresenter>() == null, Lifetime);
        View.HideMarinaEmotionModal();
        foreach (var name in _viewManager.GetAllViewNames().Except([nameof(MarinaUIView), nameof(MarinaAvatarPresenter)]))
        {
            _canvasGroupController.SetActive(true);
            _viewManager.CloseView(name);
        }
    }

    private async Task OpenPictureBookView()
    {
        _soundManager.PlaySE(VodoSoundNames.SeButtonSelect01);
        CloseLocationSelectView().Forget();
        // Taken before the wait, so the book opens at the spot that was current when the button
        // was pressed.
        var spot = _repository.CurrentLocation.CurrentValue;
        if (await _viewManager.OpenView(PictureBookPresenter.ViewName, null, isShared: true) is not PictureBookPresenter book)
            return;
        // On return, the selection opens by the same path as its button, so the spots are
        // requested again and guests follow.
        book.ReturnToOpener = () => Animate(OnPressLocationSelectAsync).Forget();
        await book.OpenLocationFishFromLocationSelect(spot?.AreaId ?? 0, spot?.LocationId ?? 0);
    }
}
