/*
 * Turns game events from the queue into cut scenes, phase changes and player states.
 * GameEventLoopAsync handles one event per call, and its branches send that event back through
 * SendEventPopParam to acknowledge it. A change of phase arrives as ChangeStart, ChangeEnd and
 * PhaseStart: BeginChange adds the reason to hide views and makes players wait, ShowChange or
 * ShowBoss moves the location and removes the reason, and play is allowed again at the end.
 * Handled events finish with PublishSnapShot, so the owner's viewers can follow.
 */
namespace Tesmira.Fishing;

// What each game event looks like. A phase changes in three: get ready, show it, play.
public sealed partial class VodoBaseManager
{
    private const float PowerBallSeconds = 0.4f;
    private const float MaxEntrySeconds = 15;

    /// <summary>
    /// Leaves the animation block on, the views hidden and the game view invisible. ShowBoss undoes
    /// all three in its finally block, and any other caller has to do the same.
    /// </summary>
    public async Task PlayBossBattleSequence(bool isShowPromotion, bool isShortMode)
    {
        var trip = _fishingCts.Token;
        _playerManager.EnableAnimationBlockForAll(true);
        await _cutSceneController.PlayBossGaugeExplosion(trip);
        _playerManager.SetMonitorPhase(PhaseCategory.Boss);
        await _locationManager.ChangePhase(PhaseCategory.Boss, immediate: false);
        await (InGameView?.HideAllUIViews() ?? Task.CompletedTask);
        InGameView?.SetEnableGameViewVisible(false);
        var boss = FishSilhouetteItem.CreateFishSilhouetteItem(_locationManager.CurrentLocationEntity);
        boss.SilhouetteSprite = await _resourceManager.GetFishSprite(boss.FishId, trip).InTime(trip);
        await _cutSceneController.PlayStartBossPhase(boss, isShowPromotion, isShortMode, trip);
    }

    /// <summary>
    /// Despite its name it holds no loop: GameEventQueue receives it as the handler in
    /// StartListenQueue. Where the acknowledgement stands differs by event: ShowChange sends it
    /// before the location changes, ShowBoss after the whole show.
    /// </summary>
    private async Task GameEventLoopAsync(GameEvent gameEvent)
    {
        var trip = _fishingCts.Token;
        switch (gameEvent.EventType)
        {
            case GameEventType.None:
                break;
            case GameEventType.FirstHalfChangeStart:
                CloseViews();
                BeginChange(PhaseCategory.FirstHalf);
                break;
            case GameEventType.SecondHalfChangeStart:
                BeginChange(PhaseCategory.SecondHalf);
                break;
            case GameEventType.BossPhaseChangeStart:
                BeginChange(PhaseCategory.Boss);
                break;
            case GameEventType.IsekaiPhaseChangeStart:
                BeginChange(PhaseCategory.Isekai);
                break;
            case GameEventType.FirstHalfChangeEnd:
                _playerManager.SetWaitPlayerState().Forget();
                await ShowChange(PhaseCategory.FirstHalf);
                _bossBoostManager.EnableReset = true;
                break;
            case GameEventType.SecondHalfChangeEnd:
                // The balls get their 0.4 seconds before the location starts to change.
                await LandPowerBalls(trip);
                await ShowChange(PhaseCategory.SecondHalf);
                break;
            case GameEventType.BossPhaseChangeEnd:
                await ShowBoss(gameEvent, trip);
                break;
            case GameEventType.IsekaiPhaseChangeEnd:
                LeaveCameraAndAcknowledge();
                _hideViewReasonManager.Remove(HideViewReason.NowTransitionInLocation);
                break;
            case GameEventType.FirstHalfPhaseStart:
                LeaveCameraAndAcknowledge();
                await ResetBossBoost(trip);
                break;
            case GameEventType.SecondHalfPhaseStart:
                LeaveCameraAndAcknowledge();
                _playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
                break;
            case GameEventType.BossPhaseStart:
                Footer.SetBossBoosterActivate(true);
                LeaveCameraAndAcknowledge();
                break;
            case GameEventType.IsekaiPhaseStart:
                LeaveCameraAndAcknowledge();
                break;
            case GameEventType.FishCatch:
                // EndFight receives Acknowledge as a callback, so the acknowledgement is in its
                // hands and not sent here. An unreadable payload becomes an empty FishCatch
                // instead of null.
                await EndFight(FishCatch.GetResponse(gameEvent.Payload) ?? new(), Acknowledge, trip);
                break;
            case GameEventType.TransactionStart:
                _hideViewReasonManager.Add(
                    HideViewReason.NowPlayingBellwickEffect,
                    () => _locationManager.CurrentPhaseCategory != PhaseCategory.Boss
                );
                _cutSceneController.RequestForceCancel();
                Acknowledge();
                break;
            case GameEventType.TransactionEnd:
                _fishResultPresenter.RequestBellwickCancel();
                _hideViewReasonManager.Remove(HideViewReason.NowPlayingBellwickEffect);
                Acknowledge();
                break;
            case GameEventType.TeamBattleResultStart:
                // Acknowledged after the result has been played, unlike the events below that need
                // no show and are answered at once.
                await PlayTeamBattleResult(gameEvent, trip);
                Acknowledge();
                break;
            case GameEventType.MissionStart or GameEventType.MissionEnd or GameEventType.RouletteStart or GameEventType.TeamBattleResultEnd:
                Acknowledge();
                break;
            // An unknown event is neither acknowledged nor followed by a snapshot.
            default:
                return;
        }
        PublishSnapShot();

        void Acknowledge() => _gameServer.SendEventPopParam(gameEvent);

        void LeaveCameraAndAcknowledge()
        {
            InGameView?.SetDisableCameraZoomer();
            Acknowledge();
        }

        void BeginChange(PhaseCategory phase)
        {
            // Isekai is not written to the snapshot, which therefore keeps the phase before it.
            if (phase != PhaseCategory.Isekai)
                SetPhaseCategoryToSnapShot(phase);
            // The matching Remove comes with the ChangeEnd event: in ShowChange for the two
            // halves, in ShowBoss for the boss, and in the branch itself for Isekai.
            _hideViewReasonManager.Add(HideViewReason.NowTransitionInLocation, () => _locationManager.CurrentPhaseCategory == phase);
            // With a time limit, in case the rest of the change never comes.
            _playerManager.SetWaitPlayerState().Forget();
            Acknowledge();
        }

        async Task ShowChange(PhaseCategory phase)
        {
            LeaveCameraAndAcknowledge();
            _playerManager.SetMonitorPhase(phase);
            // Until the trip is ready for fishing the location jumps to the phase; afterwards the
            // change is shown.
            await _locationManager.ChangePhase(phase, immediate: !_fishingPresenter.IsReadyToFishing);
            _hideViewReasonManager.Remove(HideViewReason.NowTransitionInLocation);
        }
    }

    private static Task LandPowerBalls(CancellationToken trip)
    {
        StageObjects.Instance!.InvokeAllPowerBall();
        return App.Frame.Delay(PowerBallSeconds, trip);
    }

    private void CloseViews()
    {
        _viewManager.CloseAllViewRequest();
        VodoCameraEffectUtility.SetCameraEffect(false);
    }

    private async Task ResetBossBoost(CancellationToken trip)
    {
        // The finally block lets the player play on each way out: for the audience, for a status
        // other than Exist, and when the request fails.
        try
        {
            if (!_playerManager.IsPlayer || OwnStatus != MatchStatus.Exist)
                return;
            var match = await _apiAdapter.GetMatchLocationPhaseList(_playerManager.GetGameIdentifier(), trip);
            // The answer takes time, so the boost is reset only if the server still reports the
            // first half.
            if (match.CurrentLocationPhaseCategory == PhaseCategory.FirstHalf.PhaseCategoryName())
                _bossBoostManager.SetEntityForReset(match.LocationId, match.BossBoostInfo ?? new());
        }
        finally
        {
            _playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
        }
    }

    private async Task ShowBoss(GameEvent gameEvent, CancellationToken trip)
    {
        // The event can arrive while the trip is still being set up, so the show waits up to 15
        // seconds for IsReadyToFishing. This stands before the try, when there is nothing to undo
        // yet.
        await Waits.Until(() => _fishingPresenter.IsReadyToFishing, MaxEntrySeconds, trip);
        // Paired with DecrementUIBlockingCount in the finally block; an exit between the two would
        // leave the count too high.
        InGameView?.IncrementUIBlockingCount();
        try
        {
            CloseViews();
            _playerManager.SetWaitPlayerState().Forget();
            await LandPowerBalls(trip);
            _fishResultPresenter.RequestCancelFishResult();
            InGameView?.SetDisableCameraZoomer();
            await PlayBossBattleSequence(await PreparePromotion(gameEvent, trip), isShortMode: _playerManager.IsMonitorPlayerInTeamBattle);
        }
        finally
        {
            // Runs after success, failure and cancellation alike. It gives back what
            // PlayBossBattleSequence hid or blocked, lets the player play and acknowledges the
            // event, so a broken cut scene does not leave the event unanswered.
            InGameView?.DecrementUIBlockingCount();
            InGameView?.ShowAllUIViews().Forget();
            InGameView?.SetEnableGameViewVisible(true);
            _playerManager.EnableAnimationBlockForAll(false);
            _playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
            _gameServer.SendEventPopParam(gameEvent);
            _hideViewReasonManager.Remove(HideViewReason.NowTransitionInLocation);
        }
    }

    /// <summary>Whether the boss counts for an open mission of the watched player.</summary>
    private async Task<bool> PreparePromotion(GameEvent gameEvent, CancellationToken trip)
    {
        var missions = ProgressEventMissionDictionary.GetResponse(gameEvent.Payload)?.ProgressEventMissionList;
        // The pattern fails on a missing payload, on a player without an entry and on an empty
        // list, and all three give false. With several missions the first one is taken.
        if (missions?.GetValueOrDefault(_playerManager.GetMonitorPlayerPumloId()) is not [var mission, ..])
            return false;
        // Besides returning true, the method stores picture and text here for the boss scene, so
        // it has to finish before PlayBossBattleSequence starts. If the first lookup finds no
        // sprite, the promotion sprite with the same reward id is used.
        FishSilhouetteEventInfo.SetProgressEventMission(
            await _resourceManager.GetRewardSpriteTask(mission.RewardType, mission.RewardId, trip).InTime(trip)
                ?? await _resourceManager.GetRewardPromotionSprite(mission.RewardId, trip).InTime(trip),
            GameLocalizer.GetFormattedString(
                "common_ui_notice_release_campaign_reward",
                GameLocalizer.GetString(mission.NameLangKey ?? ""),
                mission.NeedFishNum,
                GameLocalizer.GetString(ServerNames.GetItemCategory(mission.RewardType).ItemCategoryNameKey())
            )
        );
        return true;
    }
}
