/*
 * Play settles the rod, the fish and the balance at once, then starts the result without awaiting
 * it, so the event queue moves on. Show applies the experience and picks the presentation: a miss,
 * a celebrated catch, the watched player's catch or a small notice for somebody else's. The event
 * is acknowledged when the presentation ends, or when a celebrated result is closed.
 * GameEventPlayer calls Expect earlier, on arrival, and reads IsShowing before it ends a battle.
 */
namespace Tesmira.Fishing;

/// <summary>Plays the end of a fight and shows its result. The events that follow don't wait for it.</summary>
public sealed class CatchSequence(
    FishingTrip trip,
    SynchronizedViewManager viewManager,
    PlayerManager playerManager,
    MedalManager medalManager,
    GaugeInfoModel gaugeInfoModel,
    FaceTrackingManager faceTrackingManager,
    FishBehaviourManager fishBehaviourManager,
    FishingPresenter fishingPresenter,
    FishResultPresenter fishResultPresenter,
    CutSceneController cutSceneController,
    VodoDedicatedGameService gameServer,
    SessionSnapshot snapshot,
    SpotStakes stakes,
    AnglerProgress progress,
    StageObjects stage
)
{
    /// <summary>
    /// A counter and not a flag, because results can overlap when Play doesn't wait for them.
    /// Misses count as well.
    /// </summary>
    private readonly BooleanCounter _isShowing = new();

    /// <summary>Whether a fish that the user has landed is still being shown.</summary>
    public bool IsShowing => _isShowing.Value.CurrentValue;

    private InGameView? View => viewManager.InGameView;

    /// <summary>Called as soon as an event arrives: the fish must not swim off while the events before its catch are played.</summary>
    public void Expect(GameEvent gameEvent)
    {
        if (gameEvent.Catch is { } result)
            fishBehaviourManager.ExpectCatch(result.FishShadowId);
    }

    public async Task Play(GameEvent gameEvent)
    {
        var token = trip.Token;
        // An event without a catch is handled as an empty result, so that it is still
        // acknowledged.
        var result = gameEvent.Catch ?? new();
        var catcher = result.UserId ?? "";
        var isOwn = playerManager.IsOwnSelfVodoPlayerPumloId(catcher);
        if (result.IsCatch)
        {
            if (isOwn || IsCelebrated(result))
                viewManager.CloseViewsAndEndBlur();
            fishingPresenter.OnCatch(catcher);
        }
        else
        {
            await fishingPresenter.RaiseRodAction(catcher, isCatch: false);
            fishingPresenter.OnMiss(catcher);
            // The balances that the server sent during the fight didn't have the stake deducted yet.
            if (isOwn && result.Success)
                medalManager.SetResultForFishing(result.MedalsOfCatch);
        }
        fishBehaviourManager.ReceiveFishCatchResponse(result);
        // Left out for a celebrated catch, because Celebrate hides the interface and shows it
        // again itself.
        if ((isOwn || playerManager.IsAudience) && !IsCelebrated(result))
            View?.ShowAllUIViews().Forget();
        ShowAndAcknowledge().Forget();

        async Task ShowAndAcknowledge()
        {
            using var showing = _isShowing.Increment();
            try
            {
                await Show(result, Close, token);
            }
            finally
            {
                // Sent even if the presentation failed, or the server would keep the event. After
                // the trip's end the connection is gone.
                if (!token.IsCancellationRequested)
                    gameServer.SendEventPopParam(gameEvent);
            }
        }

        // Handed to the celebrated result as its close callback, so the acknowledgement needn't
        // wait for the rest of the scene.
        void Close()
        {
            fishResultPresenter.RequestBellwickCancel();
            gameServer.SendEventPopParam(gameEvent);
        }
    }

    /// <summary>
    /// The fish alone doesn't decide: in a team battle the same fish gets the boss result instead
    /// of the campaign's celebration.
    /// </summary>
    private bool IsCelebrated(FishCatch result) =>
        result is { IsCatch: true, FishInfo.IsCelebrated: true } && playerManager.IsMonitorPlayerInCampaign;

    private async Task Show(FishCatch result, Action close, CancellationToken token)
    {
        if (!result.Success)
            return;
        progress.Apply(result);
        // A shared boss carries a result for each participant, and each one that is present brings
        // its own experience.
        foreach (var share in result.BossCollaboBonus ?? [])
            if (share.Result is { } own)
                progress.Apply(own);
        var watched = playerManager.GetMonitorPlayerPumloId();
        // New bets are looked up for the watched player, who may be somebody other than the
        // catcher.
        var hasNewBets = result.ResultOf(watched)?.UnlockedBetInfo is { Count: > 0 };
        if (hasNewBets && playerManager.IsPlayer)
            stakes.UpdateBets(token).Forget();
        var isWatched = result.UserId == watched;
        if (!result.IsCatch)
        {
            // A miss can fill the gauge too. Its boost is updated at once, whereas for the watched
            // player's normal catch OpenFishResult gets the update as a callback.
            SendPowerBall(result);
            stakes.UpdateBoost(result);
            await (View?.PlaySelfPlayerUILevelUpDirectionAsync(result) ?? Task.CompletedTask);
        }
        else if (result.FishInfo is not { } fish)
            return;
        else if (IsCelebrated(result))
            await Celebrate(result, close, token);
        else if (isWatched && fish.IsCelebrated && playerManager.GetSelfVodoPlayer()?.MatchStatus == MatchStatus.TeamBattleExist)
            await fishResultPresenter.OpenBossFishResult(result, null, token);
        else if (isWatched)
            await fishResultPresenter.OpenFishResult(result, () => stakes.UpdateBoost(result), token);
        else
        {
            // Somebody else's catch isn't awaited, so it doesn't hold up the steps below.
            fishResultPresenter.OpenFishResultSimple(playerManager.GetPlayerSlotNumSafe(result.UserId), result, forceCoinNum: -1, token).Forget();
            SendPowerBall(result);
        }
        View?.PlaySelfPlayerMaxPowerUpDirectionAsync(hasNewBets).Forget();
        if (result.IsCatch)
            snapshot.SetGauge(result.BossGaugeInfo);
    }

    private async Task Celebrate(FishCatch result, Action close, CancellationToken token)
    {
        snapshot.SetCelebrating(true);
        // The sea stays empty until the catcher goes on.
        fishingPresenter.Celebrant = playerManager.IsOwnSelfVodoPlayerPumloId(result.UserId) ? null : result.UserId;
        fishingPresenter.ForceReadyAllPlayers();
        // Holds the gauge for the length of the scene. The finally block releases it on every way
        // out.
        gaugeInfoModel.PauseGaugeInfo.Value = true;
        faceTrackingManager.EnableFaceTracking();
        using var closing = fishResultPresenter.OnBellwickClosed.Subscribe(_ => snapshot.SetCelebrating(false));
        var view = View;
        // Keeps the display hidden: the fishermen, who were made ready above, would show it again.
        var blocking = view?.IncrementUIBlockingCount();
        try
        {
            view?.SetDisableCameraZoomer();
            await (view?.HideAllUIViews() ?? Task.CompletedTask);
            view?.SetEnableGameViewVisible(false);
            await cutSceneController.PlayFishCatch(result.UserId ?? "", result.FishShadowInfo?.ShadowShape, token);
            // Has to be set before the result opens, since the user may close it while the next
            // line is still waiting.
            fishResultPresenter.SetCloseEventCallback(close);
            await fishResultPresenter.OpenBellwickFishResult(result, token);
            stakes.UpdateBoost(result);
        }
        finally
        {
            gaugeInfoModel.PauseGaugeInfo.Value = false;
            // Chosen by the current screen, because the owner may have ended the trip in the meantime.
            faceTrackingManager.ChangeFaceTrackingSetting();
            // Released on the view it was taken from, and before the views are shown. The lines
            // below read View again, as the view may have been replaced or closed during the
            // scene.
            blocking?.Dispose();
            View?.SetEnableGameViewVisible(true);
            View?.ShowAllUIViews().Forget();
        }
    }

    /// <summary>The gauge moves when the ball arrives.</summary>
    private void SendPowerBall(FishCatch result)
    {
        // Without gauge data, or with a difference of 0, no ball flies.
        if (result.BossGaugeInfo is not { DiffPoint: not 0 } gauge)
            return;
        // ElementAtOrDefault gives null for a slot outside the list, even a negative one, and then
        // nothing is played.
        var ball = playerManager.IsOwnSelfVodoPlayerPumloId(result.UserId)
            ? stage.PowerBall
            : stage.CollabPowerBalls.ElementAtOrDefault(playerManager.GetPlayerSlotNumSafe(result.UserId));
        ball?.PlayPowerBall(() => gaugeInfoModel.SetBossGaugeInfo(gauge)).Forget();
    }
}
