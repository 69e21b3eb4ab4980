namespace Tesmira.Fishing;

// A rare catch is celebrated on every device, whoever made it.
public sealed partial class FishResultPresenter
{
    private const long CountFromWithoutBets = 100000;

    private CancellationTokenSource? _closeCelebration;

    /// <summary>Fires at every request to close, even if nothing is celebrated.</summary>
    public Subject<bool> OnBellwickClosed { get; } = new();

    public void RequestBellwickCancel()
    {
        _closeCelebration?.Cancel();
        OnBellwickClosed.OnNext(true);
    }

    public async Task OpenBellwickFishResult(FishCatch fishCatch, CancellationToken ct)
    {
        var close = new CancellationTokenSource();
        _closeCelebration = close;
        var catcher = fishCatch.UserId ?? "";
        var isOwn = playerManager.IsOwnSelfVodoPlayerPumloId(catcher);
        stage.CollabBonus.ForEach(mark => mark.Active = false);
        View?.IncrementUIBlockingCount();
        if (isOwn)
            PauseFooterMedals(fishCatch);
        try
        {
            await PlayCelebration(fishCatch, catcher, isOwn, close, ct);
            if (isOwn)
                await cutSceneController.DisplayPictureBookProgressGauge(fishCatch);
            await PlayUnlocks(fishCatch, ct);
        }
        finally
        {
            View?.DecrementUIBlockingCount();
            View?.ShowAllUIViews().Forget();
            AddChoka(fishCatch, 0.6f, ct).Forget();
        }
        if (!isOwn)
            return;
        soundManager.PlaySE(VodoSoundNames.SeResultMedal03);
        PlayCoinGetParticle(ct).Forget();
    }

    public Task PlayCoinGetParticle(CancellationToken ct)
    {
        var coins = stage.CoinGetParticles[0];
        coins.Owner.Restart();
        coins.Play();
        return App.Frame.Until(() => !coins.Running || !coins.IsPlaying, ct);
    }

    private async Task PlayCelebration(FishCatch fishCatch, string catcher, bool isOwn, CancellationTokenSource close, CancellationToken ct)
    {
        var view = View!;
        var timeline = stage.StageTimeLine.CelebrateTimeline;
        var overlay = view.DirectingUI.Owner;
        var variant = fishCatch.FishInfo!.Rarity > CaughtFish.CelebrateMinRarity ? 1 : 0;
        using var posing = overlay.Activated.Take(1).Subscribe(_ => ReleaseAvatars(timeline, catcher));
        try
        {
            soundManager.StopBGM(1);
            var item = CreateResultItem(fishCatch, footer.CurrentMedalNum);
            stage.BossBoosterBadgeText.Text = VodoMathUtility.GetBoostValueFormat(footer.CurrentBoost);
            var from = betManager.BetListOfPlayer.CurrentValue is [var least, ..] ? 10 * least.Cost : CountFromWithoutBets;
            var board = stage.FishResultBellwick[variant];
            SetUpCounting(board, item, VodoMathUtility.GetDoCountDuration(from, item.EarnScoreNum));
            cutSceneUtility.BindUIObjects(stage, board.Owner, stage.BellwickBgs[variant], overlay);
            cutSceneUtility.BindObjectsToCelebrateTimelines();
            CutSceneUtility.BindAvatarsToTimeline(timeline, avatars.GetAnimatorListWithFirstValue(catcher));
            playerBehaviourController.SetStoolHeightEnable(catcher, true);
            playerManager.EnableAnimationBlockForAll(true);
            await view.HideAllUIViews();
            view.SetEnableGameViewVisible(false);
            board.PlaySequence(1.5f);
            hideViewReasonManager.Remove(HideViewReason.NowPlayingBellwickEffect);
            await cutSceneController.PlayFishingResultBellwick(fishCatch, isMuteBoosterBadge: !isOwn, close, ct);
            // The celebration played the boss's music. This returns to that of the current phase.
            if (playerManager.IsMonitorPlayerInCampaign)
                locationManager.PlayFishingBGM();
        }
        finally
        {
            View?.SetEnableGameViewVisible(true);
            View?.DirectingUI.Owner.Active = false;
            playerManager.EnableAnimationBlockForAll(false);
            playerBehaviourController.SetStoolHeightEnable(catcher, false);
            cutSceneController.BeInGameViewPoint();
            cover.FadeForceReset();
            playerManager.GetFishingPlayersPumloIds().ForEach(id => avatars.PlayAnimation(id, VodoAnimationName.Idle, false, false));
        }
    }

    /// <summary>The entrance is over: from here on the players may emote.</summary>
    private void ReleaseAvatars(TimelinePlayer timeline, string catcher)
    {
        soundManager.PlayBGM(areaDataPresenter.GetNormalBGM(isBoss: true), 0, resumeBgm: false, 0.5f).Forget();
        CutSceneUtility.BindAvatarsToTimeline(timeline, [null, null, null, null]);
        playerManager.EnableAnimationBlockForAll(false);
        foreach (var id in playerManager.GetFishingPlayersPumloIds())
            avatars.PlayAnimation(id, id == catcher ? VodoAnimationName.BellwickIdle : AdmireAnimation(id, catcher), false, false);
    }

    /// <summary>Whoever stands beside the catcher turns to the fish. The crew faces -Z, so that their left is at the higher X.</summary>
    private string AdmireAnimation(string pumloId, string catcher) =>
        SeatX(catcher) < SeatX(pumloId) ? VodoAnimationName.AdmireRight : VodoAnimationName.AdmireLeft;

    private float SeatX(string pumloId) => playerAvatars.GetAvatarControllerTransformByPumloId(pumloId)?.Position.X ?? 0;
}
