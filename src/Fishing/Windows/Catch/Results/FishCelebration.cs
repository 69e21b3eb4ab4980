namespace Tesmira.Fishing;

/// <summary>The scene that celebrates a rare catch: the board, the seagull, and the crew around the catcher.</summary>
public sealed class FishCelebration(
    SoundManager soundManager,
    SynchronizedViewManager viewManager,
    CutSceneController cutSceneController,
    CutSceneUtility cutSceneUtility,
    PlayerManager playerManager,
    PlayerAvatars playerAvatars,
    FishingPlayerBehaviourController playerBehaviourController,
    BetManager betManager,
    HideViewReasonManager hideViewReasonManager,
    AreaDataPresenter areaDataPresenter,
    LocationManager locationManager,
    VodoFooter footer,
    StageObjects stage,
    VodoAvatarController avatars,
    ScreenTransitionController cover
)
{
    private const long CountFromWithoutBets = 100000;

    private InGameView? View => viewManager.InGameView;

    /// <param name="close">Cancel it to close the scene.</param>
    public async Task Play(FishCatch fishCatch, ResultItem item, bool isOwn, CancellationTokenSource close, CancellationToken ct)
    {
        var view = View!;
        var catcher = fishCatch.UserId ?? "";
        var timeline = stage.StageTimeLine.CelebrateTimeline;
        var overlay = view.DirectingUI.Owner;
        var variant = fishCatch.FishInfo!.Rarity > CaughtFish.CelebrateMinRarity ? 1 : 0;
        using var posing = overlay.Activated.Take(1).Subscribe(_ => ReleaseAvatars(timeline, catcher));
        try
        {
            soundManager.StopBGM(1);
            stage.BossBoosterBadgeText.Text = VodoMathUtility.GetBoostValueFormat(footer.CurrentBoost);
            var from = betManager.BetListOfPlayer.CurrentValue is [var least, ..] ? 10 * least.Cost : CountFromWithoutBets;
            var board = stage.FishResultBellwick[variant];
            using var holding = board.Owner.Activated.Take(1).Subscribe(_ => HoldFish(catcher, item, ct).Forget());
            board.SetUpCounting(item, VodoMathUtility.GetDoCountDuration(from, item.EarnScoreNum), soundManager);
            stage.BellwickBgs[1 - variant].Active = false;
            cutSceneUtility.BindUIObjects(stage, board.Owner, stage.BellwickBgs[variant], overlay);
            cutSceneUtility.BindObjectsToCelebrateTimelines();
            CutSceneUtility.BindAvatarsToTimeline(timeline, avatars.GetAnimatorListWithFirstValue(catcher));
            playerBehaviourController.SetStoolHeightEnable(catcher, true);
            playerManager.EnableAnimationBlockForAll(true);
            // Not awaited: the screen is covered until the scene begins.
            view.HideAllUIViews().Forget();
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
            if (stage.HeldFish != null)
                stage.HeldFish.Owner.Active = false;
            View?.SetEnableGameViewVisible(true);
            View?.DirectingUI.Owner.Active = false;
            playerManager.EnableAnimationBlockForAll(false);
            playerBehaviourController.SetStoolHeightEnable(catcher, false);
            cutSceneController.BeInGameViewPoint();
            cover.FadeForceReset();
            playerManager.GetFishingPlayersPumloIds().ForEach(id => avatars.PlayAnimation(id, VodoAnimationName.Idle, false, false));
        }
    }

    private async Task HoldFish(string catcher, ResultItem item, CancellationToken ct)
    {
        var pose = HeldFish.NeedsBothArms(item.FishSize) ? VodoAnimationName.BellwickIdle : VodoAnimationName.BellwickIdleSmall;
        // The catcher cheers with both hands up until then: the fish comes when the arms are ready for it.
        var posing = avatars.PlayAnimationAsync(catcher, pose, forcePlay: true, isShare: false);
        var picture = await item.FishImage(ct);
        await posing;
        // It may have been closed while the picture loaded.
        if (
            picture != null
            && stage.StageTimeLine.CelebrateTimeline.IsPlaying
            && playerAvatars.GetAvatarTransform(catcher)?.GetBelow<CharacterView>() is { } body
        )
            stage.HeldFish.Show(picture, item.FishSize, body);
    }

    /// <summary>The entrance is over: from here on the players may emote.</summary>
    private void ReleaseAvatars(TimelinePlayer timeline, string catcher)
    {
        soundManager.PlayBGM(areaDataPresenter.GetNormalBGM(isBoss: true), 0, resumeBgm: false, 0.5f).Forget();
        CutSceneUtility.BindAvatarsToTimeline(timeline, [null, null, null, null]);
        playerManager.EnableAnimationBlockForAll(false);
        foreach (var id in playerManager.GetFishingPlayersPumloIds().Where(id => id != catcher))
            avatars.PlayAnimation(id, AdmireAnimation(id, catcher), false, false);
    }

    /// <summary>Whoever stands beside the catcher turns to the fish. The crew faces -Z, so that their left is at the higher X.</summary>
    private string AdmireAnimation(string pumloId, string catcher) =>
        SeatX(catcher) < SeatX(pumloId) ? VodoAnimationName.AdmireRight : VodoAnimationName.AdmireLeft;

    private float SeatX(string pumloId) => playerAvatars.GetAvatarControllerTransformByPumloId(pumloId)?.Position.X ?? 0;
}
