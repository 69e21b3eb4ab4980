/*
 * Opens the result of a catch, pays it into the footer's medals and plays the unlocks.
 * OpenFishResult and OpenBossFishResult wait for running cut scenes and then share
 * OpenFishResultBase, which hides the menus, counts up the board, and restores the UI in its
 * finally block. AddChoka runs afterwards beside the caller and opens a small board for each share
 * of a boss through OpenFishResultSimple. Initialize must run before requests to close from the
 * cut scene controller have an effect, and Dispose ends those subscriptions.
 */
namespace Tesmira.Fishing;

/// <summary>Shows a landed fish and what it earns: the full result if the watched player has caught it, otherwise a small board.</summary>
public sealed partial class FishResultPresenter(
    SoundManager soundManager,
    SynchronizedViewManager viewManager,
    CutSceneController cutSceneController,
    FishCelebration celebration,
    PlayerManager playerManager,
    GaugeInfoModel gaugeInfoModel,
    BetManager betManager,
    AreaDataPresenter areaDataPresenter,
    VodoResourceManager resourceManager,
    VodoFooter footer,
    StageObjects stage,
    ScreenTransitionController cover,
    VodoFooterMedalPresenter footerMedals
) : IDisposable
{
    private readonly CompositeDisposable _disposables = [];
    /// <summary>
    /// Belongs to the latest full result. It is kept after that result ends, when cancelling it
    /// changes nothing.
    /// </summary>
    private CancellationTokenSource? _skipResult;

    private InGameView? View => viewManager.InGameView;

    /// <summary>
    /// The minimum itself counts as a celebration; FishCelebration uses its second board only above
    /// it.
    /// </summary>
    public static bool IsCelebrate(int fishRarity) => fishRarity >= CaughtFish.CelebrateMinRarity;

    /// <summary>
    /// Call it once: a second call would add a second set of subscriptions, and each request would
    /// be handled twice.
    /// </summary>
    public void Initialize()
    {
        cutSceneController
            .OnForceCancelDirectingAsObservable.Subscribe(_ =>
            {
                RequestCancelFishResult();
                RequestBellwickCancel();
                // Runs the button's callback as if it had been pressed, so whoever waits for that
                // press is released too.
                View?.DirectingUI.DirectingCloseButton.InvokeCallback();
            })
            .AddTo(_disposables);
        // The owner's signal skips the result on the screen only; it doesn't cancel a celebration.
        cutSceneController.OnOwnerClosedResult.Subscribe(_ => RequestCancelFishResult()).AddTo(_disposables);
    }

    /// <summary>Sets the callback for the next press of a celebration's close button.</summary>
    public void SetCloseEventCallback(Action? callback) =>
        View?.SetDirectingCloseButtonCallback(() =>
        {
            // Cleared before the callback runs: a second press does nothing, and a new callback
            // set from within the old one isn't wiped.
            View?.SetDirectingCloseButtonCallback(null);
            soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
            callback?.Invoke();
        });

    /// <summary>Skips the result on the screen to its end.</summary>
    public void RequestCancelFishResult() => _skipResult?.Cancel();

    public async Task OpenFishResult(FishCatch fishCatch, Action? callback, CancellationToken ct)
    {
        await App.Frame.Until(() => !cutSceneController.IsPlayingCutScene, ct);
        var timeline = areaDataPresenter.IsTeamBattle
            ? stage.StageTimeLine.FishingBattleResultSmallTimeline
            : stage.StageTimeLine.FishingResultSmallTimeline;
        await OpenFishResultBase(stage.FishResult, stage.FishResultAfter, timeline, fishCatch, callback, ct);
    }

    public async Task OpenBossFishResult(FishCatch fishCatch, Action? callback, CancellationToken ct)
    {
        // The callback also goes to OpenFishResultBase, so it is invoked by a press of the button
        // and again at the end of the result.
        SetCloseEventCallback(callback);
        await (View?.HideMenuInFishingResult() ?? Task.CompletedTask);
        await cutSceneController.PlayFishCatch(fishCatch.UserId ?? "", fishCatch.FishShadowInfo?.ShadowShape, ct);
        // The catch scene is over, so the stage returns to standby and the catcher's animations
        // are released before the fade, and the board opens on a normal view.
        cutSceneController.BeInGameViewPoint();
        playerManager.EnableAnimationBlock(fishCatch.UserId ?? "", false);
        await cover.FadeIn(0);
        await App.Frame.Until(() => !cutSceneController.IsPlayingCutScene, ct);
        await OpenFishResultBase(
            stage.FishBattleResult,
            stage.FishBattleResultAfter,
            stage.StageTimeLine.FishingBattleBossResultSmallTimeline,
            fishCatch,
            callback,
            ct
        );
        playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
    }

    /// <summary>Shows a small board over a player. An amount that isn't negative is their share of a boss that somebody else has landed.</summary>
    public async Task OpenFishResultSimple(int memberIndex, FishCatch fishCatch, long forceCoinNum, CancellationToken ct)
    {
        var item = CreateResultItem(fishCatch, 0);
        // The small board shows little else, so it opens with the picture.
        await item.FishImage(stage.Lifetime).NullOnTimeout(stage.Lifetime);
        // A negative amount marks an ordinary catch, which is dropped during a cut scene. A share,
        // even of 0, is shown regardless.
        if (forceCoinNum < 0 && cutSceneController.IsPlayingCutScene)
            return;
        // Two catches at once would cover each other: another's waits until the watched player's has been read.
        if (forceCoinNum < 0)
            await App.Frame.Until(() => !cutSceneController.IsWaterCovered, ct);
        // Out-of-range players get the nearest board: with three boards, index 5 uses the last and
        // -1 the first. At least one board must exist, since Clamp throws when its maximum is
        // below its minimum.
        var slot = Math.Clamp(memberIndex, 0, stage.CollaboFishResults.Count - 1);
        var board = stage.CollaboFishResults[slot];
        stage.CollabBonus[slot].Active = forceCoinNum >= 0;
        board.SetUpFishResult(forceCoinNum < 0 ? item : item with { EarnScoreNum = forceCoinNum }, 0, null, null);
        // Bound to the stage's lifetime and not to ct, so a board that has opened plays to its end
        // even if ct is cancelled.
        await board.Owner.Require<Animator>().ShowOnce(stage.Lifetime);
    }

    public void Dispose()
    {
        _disposables.Clear();
        // Closes a celebration that is still running, and notifies the listeners of
        // OnBellwickClosed even if there is none.
        RequestBellwickCancel();
    }

    /// <summary>
    /// Updates stop before the new amount is set, so the footer doesn't give away the total while
    /// the board is still counting.
    /// </summary>
    private void PauseFooterMedals(FishCatch fishCatch)
    {
        footerMedals.SetActiveUpdateFooterMedal(false);
        footerMedals.SetFishResultMedalNum(fishCatch.MedalsOfCatch);
    }

    private async Task OpenFishResultBase(
        FishResult board,
        FishResult boardAfter,
        TimelinePlayer timeline,
        FishCatch fishCatch,
        Action? callback,
        CancellationToken ct
    )
    {
        var skip = new CancellationTokenSource();
        _skipResult = skip;
        var view = View;
        PauseFooterMedals(fishCatch);
        var blocking = view?.IncrementUIBlockingCount();
        try
        {
            view?.HideMenuInFishingResult().Forget();
            // Small boards still open would overlap the full one.
            stage.CollaboFishResults.ForEach(static small => small.Owner.Active = false);
            var item = CreateResultItem(fishCatch, footer.CurrentMedalNum);
            board.SetUpCounting(item, VodoMathUtility.GetDoCountDuration(betManager.CurrentBet.BetCost, fishCatch.FishInfo!.MedalNum), soundManager);
            // Without gauge information, or with a difference of 0, no ball flies. Otherwise the
            // new gauge value is applied by the ball's callback, not here.
            if (fishCatch.BossGaugeInfo is { DiffPoint: not 0 } gauge)
                stage.PowerBall.PlayPowerBall(() => gaugeInfoModel.SetBossGaugeInfo(gauge)).Forget();
            try
            {
                await cutSceneController.PlayFishingResultSmallBase(board, boardAfter, timeline, item, fishCatch, skip, ct);
            }
            catch (Exception error) when (error is not OperationCanceledException)
            {
                // Only logged, so that what the catch has unlocked is still shown.
                App.Log.Error(error);
            }
            footerMedals.MedalCountUpComplete();
            footerMedals.SetActiveUpdateFooterMedal(true);
            AddChoka(fishCatch, 1, ct).Forget();
            await PlayUnlocks(fishCatch, ct);
        }
        finally
        {
            // Repeats the step above for the paths that skip it, such as cancellation; otherwise
            // the footer would stay paused.
            footerMedals.SetActiveUpdateFooterMedal(true);
            blocking?.Dispose();
            if (!areaDataPresenter.IsTeamBattle)
                View?.BetSpeedUI.UISlideAnimation.Show().Forget();
            await (View?.ShowAllUIViews() ?? Task.CompletedTask);
        }
        // Outside the finally block, so a cancelled result doesn't invoke it.
        callback?.Invoke();
    }

    /// <summary>
    /// Uses the watched player's own entry in the catch and does nothing if there is none.
    /// Completed areas play one after another, each awaited, and the level-up comes last.
    /// </summary>
    private async Task PlayUnlocks(FishCatch fishCatch, CancellationToken ct)
    {
        if (fishCatch.ResultOf(playerManager.GetMonitorPlayerPumloId()) is not { } result)
            return;
        foreach (var area in result.CompleteItemList ?? [])
            await cutSceneController.PlayPictureBookCompleteAsync(area.Amount, area.AreaNameLangKey ?? "", ct);
        await (View?.PlaySelfPlayerUILevelUpDirectionAsync(result) ?? Task.CompletedTask);
    }

    /// <summary>After the result: counts up the footer's medals, and shows everybody their share of a boss.</summary>
    private async Task AddChoka(FishCatch fishCatch, float countDelay, CancellationToken ct)
    {
        // Only the catcher's device has paused its footer for this catch, so only there is it
        // resumed, countDelay seconds later.
        if (playerManager.IsOwnSelfVodoPlayerPumloId(fishCatch.UserId))
        {
            await App.Frame.Delay(countDelay, ct);
            footerMedals.SetActiveUpdateFooterMedal(true);
        }
        // If the trip has ended, no boards are shown: they would be over the harbour.
        ct.ThrowIfCancellationRequested();
        foreach (var share in fishCatch.BossCollaboBonus ?? [])
        {
            if (playerManager.IsOwnSelfVodoPlayerPumloId(share.UserId))
            {
                footerMedals.SetFishResultMedalNum(share.LatestMedalNum);
                footerMedals.SetActiveUpdateFooterMedal(true);
                soundManager.PlaySE(VodoSoundNames.SeResultMedal02);
            }
            // A negative slot, or one beyond the bonus marks, gets no board: with four marks, 0 to
            // 3 are valid. The boards aren't awaited, so they appear together. DiffMedal is passed
            // as the amount, which makes each a share and not an ordinary catch.
            if (playerManager.GetPlayerSlotNum(share.UserId) is >= 0 and var slot && slot < stage.CollabBonus.Count)
                OpenFishResultSimple(slot, fishCatch, share.DiffMedal, ct).Forget();
        }
    }

    /// <summary>
    /// Requires FishInfo. The picture is a function, so nothing loads until a board asks for it. In
    /// a campaign the amount is the watched player's share if there is one, else the fish's medals:
    /// a fish of 900 with a share of 300 shows 300. Outside a campaign it is DiffScore, whatever
    /// the shares.
    /// </summary>
    private ResultItem CreateResultItem(FishCatch fishCatch, long playerCoinNum)
    {
        var fish = fishCatch.FishInfo!;
        var watched = playerManager.GetMonitorPlayerPumloId();
        // A boss pays everybody aboard, each by their own stakes.
        var share = fishCatch.BossCollaboBonus?.Find(entry => entry.UserId == watched);
        return new ResultItem
        {
            PlayerCoinNum = playerCoinNum,
            NameLangKey = fish.NameLangKey ?? "",
            FishImage = cancel => resourceManager.GetFishSprite(fish.FishId, cancel),
            FishDetail = GameLocalizer.GetString(fish.FlavorTextLangKey ?? ""),
            Rarity = fish.Rarity,
            FishSize = fish.Size,
            FishWeight = fish.Weight,
            SizeRank = fish.SizeRank,
            WeightRank = fish.WeightRank,
            // A friend's catch is new in the friend's book only.
            IsNew = fish.IsPicturebookNew && fishCatch.UserId == watched,
            IsUpdateMyBestSize = fish.SizeUpdated,
            IsUpdateMyBestWeight = fish.WeightUpdated,
            IsUpdateBestGetCoinNum = fish.MedalUpdated,
            BattleMode = playerManager.GetMonitorPlayer()?.GetBattleMode() ?? BattleMode.None,
            EarnScoreNum = playerManager.IsMonitorPlayerInCampaign ? share?.DiffMedal ?? fish.MedalNum : fishCatch.DiffScore,
        };
    }
}
