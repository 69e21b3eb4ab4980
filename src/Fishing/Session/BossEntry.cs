/*
 * GameEventPlayer calls Play when the server announces the boss. Play waits until fishing is
 * ready, lets the power balls land, clears open results and runs PlaySequence, which hides the
 * interface, changes the phase and shows the silhouette. Its finally block then gives the
 * interface and the controls back and acknowledges the event. GameEventPlayer also uses
 * LandPowerBalls before the second half.
 */
namespace Tesmira.Fishing;

/// <summary>The boss comes: the gauge bursts, the sea changes, and its shadow is shown.</summary>
public sealed class BossEntry(
    FishingTrip trip,
    SynchronizedViewManager viewManager,
    HideViewReasonManager hideViewReasonManager,
    PlayerManager playerManager,
    LocationManager locationManager,
    VodoResourceManager resourceManager,
    CutSceneController cutSceneController,
    FishingPresenter fishingPresenter,
    FishResultPresenter fishResultPresenter,
    VodoDedicatedGameService gameServer,
    VodoFooter footer,
    StageObjects stage
)
{
    private const float PowerBallSeconds = 0.4f;
    /// <summary>
    /// Limits the wait for a player who is still on the way to the spot.
    /// </summary>
    private const float MaxEntrySeconds = 15;

    /// <summary>
    /// The phase becomes Boss in the middle of the scene, so GameEventPlayer also checks this
    /// before it takes the transition as over.
    /// </summary>
    public bool IsPlaying { get; private set; }

    public Task LandPowerBalls(CancellationToken cancel)
    {
        stage.InvokeAllPowerBall();
        return App.Frame.Delay(PowerBallSeconds, cancel);
    }

    public async Task Play(GameEvent gameEvent)
    {
        var token = trip.Token;
        // Stands before the try block: if the trip ends here, nothing has been changed yet that
        // would need restoring.
        await App.Frame.Until(() => fishingPresenter.IsReadyToFishing, MaxEntrySeconds, token);
        var blocking = viewManager.InGameView?.IncrementUIBlockingCount();
        IsPlaying = true;
        try
        {
            viewManager.CloseViewsAndEndBlur();
            playerManager.SetWaitPlayerState().Forget();
            await LandPowerBalls(token);
            fishResultPresenter.RequestCancelFishResult();
            viewManager.InGameView?.SetDisableCameraZoomer();
            // The promotion is prepared before the first scene starts, because its sprites may
            // have to be loaded.
            await PlaySequence(await PreparePromotion(gameEvent, token), isShortMode: playerManager.IsMonitorPlayerInTeamBattle);
        }
        finally
        {
            // Runs after a failure or cancellation too, or the interface would stay hidden and the
            // event unacknowledged. The blocking count is released before the views are shown,
            // since it would keep them hidden.
            IsPlaying = false;
            blocking?.Dispose();
            viewManager.InGameView?.ShowAllUIViews().Forget();
            viewManager.InGameView?.SetEnableGameViewVisible(true);
            playerManager.EnableAnimationBlockForAll(false);
            playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
            gameServer.SendEventPopParam(gameEvent);
            hideViewReasonManager.Remove(HideViewReason.NowTransitionInLocation);
        }
    }

    /// <summary>
    /// Leaves the animation block on and the game view hidden. Play undoes both in its finally
    /// block, and any other caller has to do the same.
    /// </summary>
    public async Task PlaySequence(bool isShowPromotion, bool isShortMode)
    {
        var token = trip.Token;
        playerManager.EnableAnimationBlockForAll(true);
        await cutSceneController.PlayBossGaugeExplosion(token);
        // Before the sea changes: when the curtain opens again, nothing may still slide away.
        await (viewManager.InGameView?.HideAllUIViews() ?? Task.CompletedTask);
        viewManager.InGameView?.SetEnableGameViewVisible(false);
        playerManager.SetMonitorPhase(PhaseCategory.Boss);
        await locationManager.ChangePhase(PhaseCategory.Boss, immediate: false);
        var location = locationManager.CurrentLocationEntity;
        // The medals are rescaled below from the departure's boost to the user's: 600 medals at
        // boost 3 become 600 / 3 * 2 = 400 for a user at boost 2. Without a positive BossBoost
        // they stay as they are, which also rules out a division by zero.
        var boss = FishSilhouetteItem.CreateFishSilhouetteItem(location);
        // The spot's prize is the owner's at their departure, but everybody is paid by their own boost.
        if (location?.BossBoostInfo is { BossBoost: > 0 } departure)
            boss = boss with { MedalNum = boss.MedalNum / departure.BossBoost * footer.CurrentBoost };
        // A sprite that takes too long becomes null, so the scene isn't held up by it.
        boss.SilhouetteSprite = await resourceManager.GetFishSprite(boss.FishId, token).NullOnTimeout(token);
        await cutSceneController.PlayStartBossPhase(boss, isShowPromotion, isShortMode, token);
    }

    /// <summary>Prepares the notice about the watched player's mission for which the boss counts. False if there is none.</summary>
    private async Task<bool> PreparePromotion(GameEvent gameEvent, CancellationToken cancel)
    {
        // Only the first mission in the watched player's list is announced. A missing payload, an
        // unknown player and an empty list all give false.
        var missions = ProgressEventMissionDictionary.GetResponse(gameEvent.Payload)?.ProgressEventMissionList;
        if (missions?.GetValueOrDefault(playerManager.GetMonitorPlayerPumloId()) is not [var mission, ..])
            return false;
        // The reward's own sprite is tried first, and the promotion sprite only if that gives
        // null.
        FishSilhouetteEventInfo.SetProgressEventMission(
            await resourceManager.GetRewardSpriteTask(mission.RewardType, mission.RewardId, cancel).NullOnTimeout(cancel)
                ?? await resourceManager.GetRewardPromotionSprite(mission.RewardId, cancel).NullOnTimeout(cancel),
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
