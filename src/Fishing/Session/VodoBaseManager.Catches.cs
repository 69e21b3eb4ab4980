/*
 * Handles the server's answer to a fight, whether the fish was caught or lost. EndFight updates
 * the fishing and the fish at once, then starts FishCatchReceived without waiting for it, so the
 * events that follow are not held up. That method records progress and new bets and picks one
 * presentation, of which Celebrate is the largest. The acknowledge callback tells the caller that
 * the presentation is over, and the snapshot receives the gauge and the celebration state along
 * the way.
 */
namespace Tesmira.Fishing;

// The end of a fight, and what it brings. It plays beside the events that follow.
public sealed partial class VodoBaseManager
{
    /// <summary>
    /// Needs a catch with fish information, a rarity worth celebrating and a monitor player in the
    /// campaign. Several methods ask this and have to agree, since a celebration controls the
    /// display itself.
    /// </summary>
    private bool IsCelebrated(FishCatch result) =>
        result is { IsCatch: true, FishInfo: { } fish } && FishResultPresenter.IsCelebrate(fish.Rarity) && _playerManager.IsMonitorPlayerInCampaign;

    private async Task EndFight(FishCatch result, Action acknowledge, CancellationToken trip)
    {
        var catcher = result.UserId ?? "";
        var isOwn = _playerManager.IsOwnSelfVodoPlayerPumloId(catcher);
        if (result.IsCatch)
        {
            if (isOwn || IsCelebrated(result))
                CloseViews();
            _fishingPresenter.OnCatch(catcher);
        }
        else
        {
            // A miss waits for the rod's movement before it is settled, whereas a catch is settled
            // at once.
            await _fishingPresenter.RaiseRodAction(catcher, isCatch: false);
            _fishingPresenter.OnMiss(catcher);
        }
        _fishBehaviourManager.ReceiveFishCatchResponse(result);
        // A celebrated catch is left out because Celebrate hides the views and brings them back
        // when it is over.
        if ((isOwn || _playerManager.IsAudience) && !IsCelebrated(result))
            InGameView?.ShowAllUIViews().Forget();
        Play().Forget();

        async Task Play()
        {
            try
            {
                await FishCatchReceived(result, Close, trip);
            }
            finally
            {
                // Runs after failures as well, so that the caller is not left waiting. Close may
                // have acknowledged a celebration before, so the callback must bear a second call.
                if (!trip.IsCancellationRequested)
                    acknowledge();
            }
        }

        void Close()
        {
            _fishResultPresenter.RequestBellwickCancel();
            acknowledge();
        }
    }

    private async Task FishCatchReceived(FishCatch result, Action close, CancellationToken trip)
    {
        // An unsuccessful answer shows and records nothing, but EndFight still acknowledges it.
        if (!result.Success)
            return;
        NoteProgress(result);
        var hasNewBets = result.UnlockedBetInfo is { Count: > 0 };
        if (hasNewBets && _playerManager.IsPlayer)
        {
            // The list is fetched anew, and the current bet's id is passed along so that the
            // choice is kept.
            var offered = await _apiAdapter.GetUserBetList(_playerManager.GetMonitorPlayer()!.LocationId, trip);
            _betManager.UpdateBetList(offered.UserBetList ?? [], _betManager.CurrentBet.BetId);
        }
        // Watched means the monitor player's result. The ball and the boost go by the device's own
        // player instead.
        var isWatched = result.UserId == _playerManager.GetMonitorPlayerPumloId();
        // The first matching branch wins: a miss, a catch without fish information, a celebration,
        // a rare fish in a team battle, the watched player's catch, then somebody else's. The
        // second one returns, and so skips the gauge below as well.
        if (!result.IsCatch)
        {
            SendPowerBall(result);
            UpdateBossBoost(result);
            await (InGameView?.PlaySelfPlayerUILevelUpDirectionAsync(result) ?? Task.CompletedTask);
        }
        else if (result.FishInfo is not { } fish)
            return;
        else if (IsCelebrated(result))
            await Celebrate(result, close, trip);
        else if (isWatched && FishResultPresenter.IsCelebrate(fish.Rarity) && OwnStatus == MatchStatus.TeamBattleExist)
            await _fishResultPresenter.OpenBossFishResult(result, null, trip);
        else if (isWatched)
            await _fishResultPresenter.OpenFishResult(result, () => UpdateBossBoost(result), trip);
        else
        {
            if (_playerManager.IsAudience)
                Footer.UpdateLevelView();
            // Not awaited: another player's catch is shown in brief and holds nothing up.
            _fishResultPresenter.OpenFishResultSimple(_playerManager.GetPlayerSlotNumSafe(result.UserId), result, forceCoinNum: -1).Forget();
            SendPowerBall(result);
        }
        InGameView?.PlaySelfPlayerMaxPowerUpDirectionAsync(hasNewBets && isWatched).Forget();
        // Comes after the awaited presentation, so the snapshot does not run ahead of what is
        // shown here.
        if (result.IsCatch)
            SetGaugeToSnapShot(result.BossGaugeInfo);
    }

    private void NoteProgress(FishCatch result)
    {
        if (result.LevelInfo is not { } level)
            return;
        // Only a change of level can matter to the rewards. The update is bound to the component's
        // lifetime and so may outlast the trip.
        if (_playerManager.IsOwnSelfVodoPlayerPumloId(result.UserId) && level.BeforeLevel != level.Level)
            _seasonPassManager.UpdateRewardListAsync(Lifetime).Forget();
        if (level.SendInviteRewardMedal >= 1)
        {
            _invitationManager.SetMedalRewardMedalWhenInvite(level.SendInviteRewardMedal);
            _preference.SetInt(Defines.VodoShowInviteRewardUp, 1);
            _preference.SyncSave();
        }
        if (_playerManager.IsMonitorPlayerInCampaign)
            SetLevel(result.UserId ?? "", level.Level, level.Exp, level.NeedExp, level.NextLevelRewardMedal);
    }

    private async Task Celebrate(FishCatch result, Action close, CancellationToken trip)
    {
        SetCelebratingToSnapShot(true);
        _fishingPresenter.ForceReadyAllPlayers();
        _gaugeInfoModel.PauseGaugeInfo.Value = true;
        _faceTrackingManager.EnableFaceTracking();
        // Disposed when the method is left, after the finally block has run.
        using var closing = _fishResultPresenter.OnBellwickClosed.Subscribe(_ => SetCelebratingToSnapShot(false));
        var view = InGameView;
        // The fishermen, who are ready again, must not bring the display back.
        view?.IncrementUIBlockingCount();
        try
        {
            view?.SetDisableCameraZoomer();
            // Without a view there is nothing to hide, and the completed task lets the scene go
            // on.
            await (view?.HideAllUIViews() ?? Task.CompletedTask);
            view?.SetEnableGameViewVisible(false);
            await _cutSceneController.PlayFishCatch(result.UserId ?? "", result.FishShadowInfo?.ShadowShape, trip);
            // Set before the result opens, so that closing it early is not missed.
            _fishResultPresenter.SetCloseEventCallback(close);
            await _fishResultPresenter.OpenBellwickFishResult(result, trip);
            UpdateBossBoost(result);
        }
        finally
        {
            // Undoes the pause, the face tracking and the blocking even when the scene fails or
            // the trip is cancelled. The blocking count drops before the views are shown again.
            _gaugeInfoModel.PauseGaugeInfo.Value = false;
            _faceTrackingManager.DisableFaceTracking();
            InGameView?.DecrementUIBlockingCount();
            InGameView?.SetEnableGameViewVisible(true);
            InGameView?.ShowAllUIViews().Forget();
        }
    }

    /// <summary>The gauge moves when the ball arrives.</summary>
    private void SendPowerBall(FishCatch result)
    {
        // A gauge that is missing or has not moved sends no ball. A change of 5 or of -5 does.
        if (result.BossGaugeInfo is not { DiffPoint: not 0 } gauge)
            return;
        var stage = StageObjects.Instance!;
        // Other players' balls are found by slot number. A slot outside the list gives null, and
        // then no ball flies and the gauge is not set here.
        var ball = _playerManager.IsOwnSelfVodoPlayerPumloId(result.UserId)
            ? stage.PowerBall
            : stage.CollabPowerBalls.ElementAtOrDefault(_playerManager.GetPlayerSlotNumSafe(result.UserId));
        ball?.PlayPowerBall(() => _gaugeInfoModel.SetBossGaugeInfo(gauge)).Forget();
    }

    private void UpdateBossBoost(FishCatch result)
    {
        // Only a gain of the own player counts. The callers choose the moment: at once after a
        // miss, but after the result has been shown for a celebration.
        if (result.BossBoostInfo is { Diff: > 0 } boost && _playerManager.IsOwnSelfVodoPlayerPumloId(result.UserId))
            _bossBoostManager.SetEntity(_playerManager.GetMonitorPlayer()!.LocationId, boost, true);
    }
}
