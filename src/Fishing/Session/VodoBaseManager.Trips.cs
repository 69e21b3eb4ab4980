/*
 * Takes the player out to a spot or a battle and back to the harbour. Both ways out cover the
 * screen, load the area, open InGameView, call StartFishingGame, uncover, and set IsReadyToFishing
 * as their last step. StartFishingGame resets the snapshot, fetches the token, joins the server
 * directly or through the owner's proxy, and starts the event queue. The way back closes the trip
 * in EndFishingGame, refreshes the user and shows the harbour. Steps that belong to a trip use the
 * token of _fishingCts, those that may outlast it use Lifetime.
 */
namespace Tesmira.Fishing;

// The ways out to a spot or a battle, and back to the harbour.
public sealed partial class VodoBaseManager
{
    private SynchronizedValue<string?>? _proxy;

    [Inject]
    private readonly AreaDataPresenter _areaDataPresenter;

    [Inject]
    private readonly CutSceneController _cutSceneController;

    [Inject]
    private readonly FishingPlayerBehaviourController _playerBehaviourController;

    [Inject]
    private readonly BossBoostManager _bossBoostManager;

    /// <summary>Who joins a trip that is under way does not see the boat arrive.</summary>
    private bool IsSkipGameStart =>
        _playerManager.GetMonitorPlayer()?.PhaseCategory == PhaseCategory.Boss
        || _playerManager.SynchronizedIsAlreadyPlayGameStart!.GetReactivePropertyOfHost().CurrentValue;

    private static ScreenTransitionController Cover => ScreenTransitionController.Instance!;
    private static VodoFooter Footer => VodoFooter.Instance!;
    /// <summary>
    /// Without a host, or with a phase of 0, the first half is assumed.
    /// </summary>
    private PhaseCategory HostPhase => _playerManager.GetHostPlayer()?.PhaseCategory is { } phase and > 0 ? phase : PhaseCategory.FirstHalf;

    private async Task TransitionLocationSequence(VodoPlayer monitorPlayer)
    {
        var trip = _fishingCts.Token;
        // The area number is padded to three digits: area 7 loads AreaData/AreaData007.asset.
        await CoverAndLoadArea($"AreaData/AreaData{monitorPlayer.AreaId:000}.asset");
        await _screenTransitionManager.LoadLocationScreen(monitorPlayer.AreaId, monitorPlayer.LocationIndex).WaitAsync(trip);
        var view = await OpenInGameView();
        Footer.Hide();
        // Loads while the rest is set up, and is waited for before anybody may play.
        var fish = _fishBehaviourManager.Initialize(trip);
        await StartFishingGame(renewToken: true);
        _playerManager.AttachTimeLines();
        _playerBehaviourController.Initialize();
        var location = _locationManager.CurrentLocationEntity;
        if (location?.BossGaugeInfo is { } gauge)
            view.SetWaterVolume(gauge.CurrentPercent, immediate: true);
        _locationManager.ChangePhase(HostPhase, immediate: true).Forget();
        // Has to follow StartFishingGame, which replaces _localSnapShot and would lose a phase set
        // earlier.
        SetPhaseCategoryToSnapShot(HostPhase);
        if (_playerManager.IsPlayer)
            await LoadGaugeAndBets(view, monitorPlayer.LocationId, location?.LocationBetInfo?.BetId ?? 0);
        Footer.SetBoostColorByCurrentValue();
        Footer.SetVisibleBoostImage(true);
        await UncoverAndArrive();
        // Set after UncoverAndArrive, which reads it through IsSkipGameStart; set earlier, it
        // would skip the arrival for the first player too.
        _playerManager.SynchronizedIsAlreadyPlayGameStart!.SetValue(true);
        await view.SetupUIEvents();
        view.ViewInitialize();
        await view.ShowAllUIViews();
        Footer.SetActiveFooterEffect(true);
        _medalManager.InitializeForFishing();
        await _viewManager.OpenView<TutorialPresenter>(false, false);
        await fish;
        _playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
        _fishResultPresenter.RequestBellwickCancel();
        _playerManager.ForceResetDirectingObject();
        _soundManager.StopManagementSE(VodoSoundNames.SeAreaMarina01, isRemove: true);
        if (!_soundManager.IsPlayingAnyBGM)
            _locationManager.PlayFishingBGM();
        // Other code waits for this flag: ShowBoss holds its scene back, ShowChange jumps instead
        // of showing the change, and RestoreIfNeeded does nothing until it is true.
        _fishingPresenter.IsReadyToFishing = true;
    }

    private async Task TransitionBattleSequence(VodoPlayer monitorPlayer)
    {
        var trip = _fishingCts.Token;
        _viewManager.CloseView<ModalsManagePresenter>();
        await CoverAndLoadArea($"AreaData/TeamBattleAreaData{monitorPlayer.AreaId:000}.asset");
        await _screenTransitionManager.LoadBattleScreen(monitorPlayer.AreaId, 0).WaitAsync(trip);
        _locationManager.ChangePhase(PhaseCategory.FirstHalf, immediate: true).Forget();
        var view = await OpenInGameView();
        await StartFishingGame(renewToken: false);
        _playerManager.AttachTimeLines();
        await view.SetupUIEvents();
        // A guest may join a battle under way and moves on from the first half to the host's
        // phase. In the boss phase the gauge is set to 100 percent.
        if (!_playerManager.IsOwner)
        {
            await _locationManager.ChangePhase(HostPhase, immediate: true);
            if (HostPhase == PhaseCategory.Boss)
                _gaugeInfoModel.SetBossGaugeInfo(new() { CurrentPercent = 100 });
        }
        view.ViewInitialize();
        await _fishBehaviourManager.Initialize(trip);
        _playerBehaviourController.Initialize();
        await UncoverAndArrive();
        await view.ShowAllUIViews();
        _soundManager.StopManagementSE(VodoSoundNames.SeAreaMarina01, isRemove: true);
        _soundManager.PlayBGM(_areaDataPresenter.GetNormalBGM(isBoss: false), 0, resumeBgm: false, 0.2f).Forget();
        // Uncovering the battle does not let anybody play yet; the view's first start signal does,
        // through OnBattleStart.
        view.OnStartObservable.Take(1).Subscribe(_ => OnBattleStart(trip).Forget()).RegisterTo(trip);
        _fishingPresenter.IsReadyToFishing = true;
    }

    private async Task OnBattleStart(CancellationToken trip)
    {
        _cutSceneController.PlayTeamBattleStartAsync().Forget();
        // Play opens half a second after the start scene begins, without waiting for the scene to
        // end.
        await App.Frame.Delay(0.5f, trip);
        _playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
        _playerManager.ForceResetDirectingObject();
    }

    private async Task CoverAndLoadArea(string path)
    {
        _playerManager.SetWaitPlayerState().Forget();
        Cover.SetEnableLoadingIcon(true);
        await Cover.SlideIn();
        _areaDataPresenter.SetAreaData(
            await _resourceManager.LoadAdditionalAssets<AreaData>(path, Lifetime) ?? throw new FileNotFoundException(path)
        );
    }

    /// <summary>
    /// Throws instead of returning null, so both ways out can use the view without a check.
    /// </summary>
    private async Task<InGameView> OpenInGameView() =>
        await _viewManager.OpenView<InGameView>(null, false) ?? throw new InvalidOperationException("The head-up display did not open.");

    private async Task UncoverAndArrive()
    {
        // Not awaited, so the idle pose or the arrival begins while the cover still slides away.
        Cover.SlideOut().Forget();
        Cover.SetEnableLoadingIcon(false);
        if (IsSkipGameStart)
            VodoAvatarController.Instance!.PlayAnimation(
                _playerManager.GetMonitorPlayerPumloId(),
                VodoAnimationName.Idle,
                false,
                _playerManager.IsPlayer
            );
        else
            await _cutSceneController.PlayGameStart(_fishingCts.Token);
    }

    private async Task StartFishingGame(bool renewToken)
    {
        var trip = _fishingCts.Token;
        // Viewers would else begin where the last trip stood.
        _synchronizedSnapShot!.SetValue(null);
        _localSnapShot = new();
        await _rodManager.Initialize(trip);
        await _fishingPresenter.StartFishingGame();
        SetupDgsEvents();
        if (_playerManager.IsPlayer)
        {
            _userAuthToken = await _playerManager.GetUserTokenAsync(renewToken);
            _retryCount = 0;
            // GetUserTokenAsync takes no token of the trip, so a trip that ended meanwhile is
            // stopped here, before it connects.
            trip.ThrowIfCancellationRequested();
        }
        else
            WatchOwnersSnapShot(trip);
        // Created once and kept for later trips.
        _proxy ??= new("proxy", isRemained: false, allowViewerSending: false, null);
        if (_playerManager.IsOwner)
            _gameServer.EnableProxyServer(_proxy.SetValue);
        // The audience has no link of its own and hears what the owner passes on. Skip(1) drops
        // the value the property already holds on subscribing, which would be an old message. The
        // owner and the other players connect themselves.
        if (_playerManager.IsAudience)
            _gameServer.EnableProxyClient(_proxy.GetReactivePropertyOfHost().Skip(1));
        else if (await ConnectOrRecover())
            _connectStatus.Send(VodoDGSConnectStatus.Status.Connected);
        // Starts even if the connection failed, since HandleDGSError may still restore the link in
        // the background.
        StartListenQueue();
    }

    private async Task LoadGaugeAndBets(InGameView view, int locationId, int suggestedBetId)
    {
        var asked = _apiAdapter.GetMatchLocationPhaseList(_playerManager.GetGameIdentifier(), Lifetime);
        var offered = _apiAdapter.GetUserBetList(locationId, Lifetime);
        // Both requests are under way before this line, so the wait is as long as the slower one;
        // the two awaits below only fetch the results.
        await Task.WhenAll(asked, offered);
        var match = await asked;
        var bets = (await offered).UserBetList ?? [];
        if (match.CurrentLocationPhaseCategory != PhaseCategory.Boss.PhaseCategoryName() && match.BossGaugeInfo is { } gauge)
        {
            view.SetWaterVolume(gauge.CurrentPercent, immediate: true);
            SetGaugeToSnapShot(gauge);
        }
        _bossBoostManager.SetEntity(match.LocationId, match.BossBoostInfo ?? new(), true);
        // A suggested bet of 1 or more wins. With 0 and offered ids 3 and 5 the choice is 3, and
        // with no offers it is 0.
        _betManager.UpdateBetList(bets, suggestedBetId >= 1 ? suggestedBetId : bets.FirstOrDefault()?.BetId ?? 0);
    }

    /// <summary>Whatever fails on the way, it ends in the harbour.</summary>
    private async Task TransitionMarinaSequence()
    {
        await Attempt(async () =>
        {
            _fishResultPresenter.RequestCancelFishResult();
            _fishResultPresenter.RequestBellwickCancel();
            await _cutSceneController.WaitChokaComplete();
            StageObjects.Instance!.AvatarIconUis.ForEach(icon => icon.Hide(updateStatus: true));
            await (InGameView?.HideAllUIViews() ?? Task.CompletedTask);
        });
        await EndFishingGame();
        Footer.SetActiveFooterEffect(false);
        // Asked for after EndFishingGame, in which the owner sends the match result.
        await Attempt(RefreshUser);
        _playerManager.GetExistsPlayersPumloIds().ForEach(id => _playerManager.HideAvatar(id));
        // Cleared so that the next trip shows the boat arriving again.
        _playerManager.SynchronizedIsAlreadyPlayGameStart!.SetValue(false);
        if (CurrentScreen == ScreenType.Marina)
            _areaPresenter.ShowMarina();
        else
            _screenTransitionManager.LoadMarinaScreen();
    }

    private async Task EndFishingGame()
    {
        _fishResultPresenter.RequestBellwickCancel();
        _cutSceneController.RequestForceCancel();
        VodoCameraEffectUtility.SetCameraEffect(false);
        // While there still is a link: Release cuts it.
        if (_playerManager.IsOwner)
            await Attempt(_gameServer.SendMatchResult);
        Footer.SetBossBoosterActivate(false);
        _betManager.ResetBetList();
        _playerManager.PlayerEndFishingSubject.OnNext(_playerManager.GetSelfVodoPlayerPumloId());
        Release();
        _playerManager.EnableAnimationBlockForAll(false);
        _cutSceneController.BeInGameViewPoint();
        _viewManager.CloseView<InGameView>();
    }

    private async Task RefreshUser()
    {
        if (!_playerManager.IsPlayer)
            return;
        var user = await _apiAdapter.GetUserData(Lifetime);
        if (user.LevelInfo is { } level)
            SetLevel(_playerManager.GetSelfVodoPlayerPumloId(), level.Level, level.Exp, level.NeedExp, level.NextLevelRewardMedal);
        await _medalManager.UpdateMedals(user);
        Footer.SetMedalNum(user.Medal, true);
        await _vodoItemManager.UpdateItemInventoryAsync(Lifetime);
        // WaitAsync ends the waiting when Lifetime is cancelled, but not the fetch itself, which
        // gets no token.
        await _playerStatusManager.FetchSelfPlayerStatusAsync().WaitAsync(Lifetime);
    }

    private void SetLevel(string pumloId, int level, long exp, long needExp, long nextRewardMedal)
    {
        _playerManager.SetUserNeedExp(pumloId, needExp);
        _playerManager.SetUserExp(pumloId, exp);
        _playerManager.SetUserLevel(pumloId, level);
        _playerManager.SetNextRewardMedal(pumloId, nextRewardMedal);
    }

    /// <summary>
    /// Runs one step of the way back and logs a failure instead of passing it on. While the manager
    /// is alive that includes a cancelled trip, which must not stop the return; once it is not, the
    /// exception goes through.
    /// </summary>
    private async Task Attempt(Func<Task> step)
    {
        try
        {
            await step();
        }
        catch (Exception error) when (Alive)
        {
            App.Log.Warning($"On the way back to the harbour: {error.Message}", this);
        }
        // Stands after the catch, so a cancelled Lifetime ends the sequence whether the step
        // succeeded or failed.
        Lifetime.ThrowIfCancellationRequested();
    }
}
