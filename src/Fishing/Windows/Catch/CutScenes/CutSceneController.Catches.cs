/*
 * Plays the timelines from the leap of a landed fish to its result, and the one for a completed
 * picture book. PlayFishCatch comes first and leaves the screen white, the player held and the
 * location stopped. PlayFishingResultBellwick opens the cover and restores both in its finally
 * block; PlayFishingResultSmallBase frees the player unless another cut scene has begun. Timelines
 * and stage objects are reused between catches, so each method binds targets and sets mutes before
 * it starts to play.
 */
namespace Tesmira.Fishing;

// The cut scenes of a landed fish.
public sealed partial class CutSceneController
{
    private const string BoosterTrack = "BossBoosterBadge";
    private const float MaxClosingSeconds = 5;

    /// <summary>The flash at the end of the leap.</summary>
    private const double FlashAt = 1.9;
    /// <summary>
    /// Starting at 1.9 seconds, the fade has covered the screen at about 2.35 seconds of the leap.
    /// </summary>
    private const float FlashSeconds = 0.45f;
    private const float PartyFadeSeconds = 0.3f;

    private InGameView? View => viewManager.InGameView;

    /// <summary>Shows the fish leaping out in front of the catcher. It ends in a flash, which covers the screen until the result opens it.</summary>
    public async Task PlayFishCatch(string pumloId, string? fishShadowShapeType, CancellationToken ct = default)
    {
        cutSceneUtility.BindObjectsToCatchTimeline(avatars.GetTargetAnimator(pumloId), playerManager.GetPlayerSlotNumSafe(pumloId));
        playerManager.EnableAnimationBlock(pumloId, true);
        // The number is an index into the stage's catch shadows. Any other shape, null included,
        // gets shadow 0.
        var shape = fishShadowShapeType switch
        {
            FishShadowData.ShadowShapeTypeCrocodile => 1,
            FishShadowData.ShadowShapeTypeTorbelSan => 2,
            _ => 0,
        };
        foreach (var (index, shadow) in stage.FishCatchShadows.Index())
            shadow.Active = index == shape;
        // Moves sideways only, to the catcher's place; the height and depth set on the stage stay.
        // A slot number past the last slot uses the last one.
        var leap = stage.FishCatchPlace;
        leap.Position = leap.Position with
        {
            X = stage.AvatarLocators[Math.Min(playerManager.GetPlayerSlotNumSafe(pumloId), CutSceneUtility.Slots - 1)].Owner.Position.X,
        };
        stage.CollabBonus.ForEach(mark => mark.Active = false);
        ForceResetDirectingObject();
        CurrentLocation?.SetEnableLocationExecute(false);
        HoldPlayer();
        _isPlayingFishingResult = true;
        try
        {
            // Not awaited yet, because the flash has to begin while the timeline is still running.
            var playing = Play(Timelines.CatchTimeline, ct);
            // Checking IsPlaying too ends the wait when the timeline stops before it reaches the
            // flash.
            await App.Frame.Until(() => !Timelines.CatchTimeline.IsPlaying || Timelines.CatchTimeline.Time >= FlashAt, ct);
            // The flash stays as the cover, until the result opens it.
            await cover.FadeOut(FlashSeconds, Color.White);
            await playing;
        }
        finally
        {
            _isPlayingFishingResult = false;
        }
    }

    public async Task PlayFishingResultSmallBase(
        FishResult fishResult,
        FishResult fishResultAfter,
        TimelinePlayer timeline,
        ResultItem item,
        FishCatch fishCatch,
        CancellationTokenSource skip,
        CancellationToken ct = default
    )
    {
        HoldPlayer();
        soundManager.PlaySE(VodoSoundNames.SeResultLandfish01);
        fishResultAfter.SetUpFishResult(item, 0, null, null);
        fishResult.PlaySequence(0.3f);
        // A score up to 9 gives 0, from 10 to 99 gives 1, and from 100 gives 2.
        var coins =
            item.EarnScoreNum > 99 ? 2
            : item.EarnScoreNum > 9 ? 1
            : 0;
        CutSceneUtility.BindingTargetObject(timeline, "Board", fishResult);
        CutSceneUtility.BindingTargetObject(timeline, "BoardAfter", fishResultAfter);
        // The stage has two particle systems for each size of haul.
        CutSceneUtility.BindingTargetObject(timeline, "Splash Activation Track", stage.CoinGetParticles[2 * coins]);
        // A score of 50 has size 1 and so takes the systems at 2 and 3; the order of the stage's
        // list matters.
        CutSceneUtility.BindingTargetObject(timeline, "Output Activation Track", stage.CoinGetParticles[2 * coins + 1]);
        if (fishResult.Flare != null)
            fishResult.Flare.Active = item.Rarity > 1;
        ShowBooster(timeline, locationManager.CurrentPhaseCategory == PhaseCategory.Boss);
        var playing = Play(timeline, ct);
        // Only a player's touch can skip the result, and it is ignored while the presenter reports
        // that the run goes on by taps.
        if (playerManager.IsPlayer)
            CutSceneUtility.SetTouchCancel(skip, 1000, isIgnored: () => fishingPresenter.HasRunOnTaps);
        await CutSceneUtility.WaitUntilCancelled(timeline, "Jump/ResultFinish", skip, isForceCancel: true);
        // The value is flipped rather than set to true, so that each result makes a change that
        // followers can notice.
        if (playerManager.IsOwner)
            CloseSignal.SetValue(!CloseSignal.GetReactivePropertyOfHost().CurrentValue);
        footerMedals.SetActiveUpdateFooterMedal(true);
        View?.BetSpeedUI.UISlideAnimation.Hide().Forget();
        DisplayPictureBookProgressGauge(fishCatch).Forget();
        PlayResultMedalSE(item.Rarity);
        // The steps above may run before the timeline has ended; the method itself ends only after
        // it.
        await playing;
        // If another cut scene has begun meanwhile, the player may only act again at its end.
        if (!IsPlayingCutScene)
            FreePlayer();
    }

    /// <summary>The celebration goes on until it is closed.</summary>
    public async Task PlayFishingResultBellwick(
        FishCatch fishCatch,
        bool isMuteBoosterBadge,
        CancellationTokenSource close,
        CancellationToken ct = default
    )
    {
        var timeline = Timelines.CelebrateTimeline;
        VodoCameraEffectUtility.SetCameraEffect(false);
        equipRodManager.SetEnableRodVisible(false);
        HoldPlayer();
        _isPlayingFishingResult = true;
        try
        {
            ShowBooster(timeline, !isMuteBoosterBadge && locationManager.CurrentPhaseCategory == PhaseCategory.Boss);
            // Mutes the boat track of every slot but the catcher's, so that only that boat appears
            // in the celebration.
            for (var slot = 0; slot < CutSceneUtility.Slots; slot++)
                CutSceneUtility.SetEnableMute(
                    timeline,
                    CutSceneUtility.GetBoatTrackName(slot),
                    slot != playerManager.GetPlayerSlotNumSafe(fishCatch.UserId)
                );
            ShowMissions(timeline, fishCatch);
            var playing = PlaySkippable(timeline, CelebrationEnd, close, ct);
            // Opens the white cover left by PlayFishCatch, once the celebration is already playing
            // behind it.
            cover.FadeIn(PartyFadeSeconds).Forget();
            locationManager.EnableArea.Value = false;
            await playing;
        }
        finally
        {
            // Runs on cancellation as well; otherwise the area would stay hidden and the player
            // held.
            locationManager.EnableArea.Value = true;
            _isPlayingFishingResult = false;
            FreePlayer();
            equipRodManager.SetEnableRodVisible(true);
            CurrentLocation?.SetEnableLocationExecute(true);
        }
    }

    /// <summary>
    /// The catch is taken as already counted: with 5 of 20 fish the gauge goes from 0.2 to 0.25.
    /// Without a book, with a total of 0 or without a view there is nothing to show, and the task
    /// is already complete.
    /// </summary>
    public Task DisplayPictureBookProgressGauge(FishCatch fishCatch) =>
        fishCatch.PicturebookInfo is { TotalFishNum: > 0 } book && View is { } view
            ? view.DisplayPictureBookProgressGauge(
                (book.CatchFishNum - 1f) / book.TotalFishNum,
                (float)book.CatchFishNum / book.TotalFishNum,
                book.LocationUnlockNum > 0
            )
            : Task.CompletedTask;

    public async Task PlayPictureBookCompleteAsync(long medalNum, string areaNameKey, CancellationToken ct)
    {
        var timeline = Timelines.PictureBookCompleteTimeline;
        HoldPlayer();
        // Without medals the counter is left alone, and the three tracks below are muted.
        if (medalNum >= 1)
        {
            var counter = stage.PictureBookCompleteCoinText;
            counter.Value = medalNum;
            counter.CountingDuration = VodoMathUtility.GetDoCountDuration(0, medalNum);
            counter.DoCount(Defines.CoinTag, null);
        }
        foreach (var track in (string[])["Book", "Medal1", "Medal2"])
            CutSceneUtility.SetEnableMute(timeline, track, medalNum < 1);
        stage.AreaNameText.Text = GameLocalizer.GetString(areaNameKey);
        // A player continues with a touch; for viewers it goes on by itself after a few seconds.
        await PlayUnlockDirectionTimelineAsync(timeline, "Jump/PictureBookFinish", playerManager.IsPlayer ? null : UnlockSeconds, ct);
        FreePlayer();
    }

    /// <summary>Waits until a result that is closing has ended.</summary>
    public Task WaitChokaComplete() =>
        App.Frame.Until(
            () => !Timelines.FishingResultSmallTimeline.IsPlaying && !Timelines.CelebrateTimeline.IsPlaying,
            MaxClosingSeconds,
            stage.Lifetime
        );

    private void ShowBooster(TimelinePlayer timeline, bool isShown)
    {
        CutSceneUtility.BindingTargetObject(timeline, BoosterTrack, stage.BossBoosterBadgeBg);
        CutSceneUtility.SetEnableMute(timeline, BoosterTrack, !isShown);
        // Colour and text are copied from the footer at this moment, so the badge doesn't follow
        // later changes of the boost.
        stage.BossBoosterBadgeBg.Color = footer.CurrentBoostColor;
        stage.BossBoosterBadgeText.Text = VodoMathUtility.GetBoostValueFormat(footer.CurrentBoost);
    }

    private void ShowMissions(TimelinePlayer timeline, FishCatch fishCatch)
    {
        // Starts with all three muted, so that what an earlier catch has shown doesn't come back;
        // the branches below open what applies.
        foreach (var track in (string[])["RewardGet_Frame", "RewardGet_Cap", "Reward_Next_Info"])
            CutSceneUtility.SetEnableMute(timeline, track, true);
        var fish = GameLocalizer.GetString(fishCatch.FishInfo?.NameLangKey ?? "");
        // Takes the last completed mission; a null or empty list doesn't match.
        if (fishCatch.CompleteEventMissionList is [.., var done])
        {
            // Slots count from 0, so the catcher in slot 0 is called Player1.
            var player = $"Player{playerManager.GetPlayerSlotNum(fishCatch.UserId) + 1}";
            var bonus = GameLocalizer.GetFormattedString("common_ui_message_release_campaign_achieved", player, fish, done.FishNum);
            stage.CapBonusText.Text = bonus;
            stage.FrameBonusText.Text = bonus;
            // Replace empties the image first, so a late picture leaves a gap rather than the
            // reward of an earlier catch.
            stage.EventRewardSprite.Replace(cancel => LoadReward(done, cancel)).Forget();
            stage.EventFrameRewardSprite.Replace(cancel => LoadReward(done, cancel)).Forget();
            // The timeline has no track for medals, which our missions pay: they use the one for clothes.
            CutSceneUtility.SetEnableMute(
                timeline,
                done.RewardType == RewardType.Frame.RewardTypeName() ? "RewardGet_Frame" : "RewardGet_Cap",
                false
            );
            // The reward takes precedence over the booster badge. ShowBooster sets the same mute,
            // so it has to be called before this method.
            CutSceneUtility.SetEnableMute(timeline, BoosterTrack, true);
        }
        // A catch counts for whoever has made it, and this text doesn't say for whom.
        if (fishCatch.ResultOf(playerManager.GetMonitorPlayerPumloId())?.ProgressEventMissionList is not [.., var open])
            return;
        // With 10 fish needed and 7 caught, the text says 3.
        stage.RewardProgressText.Text = GameLocalizer.GetFormattedString(
            "common_ui_message_release_campaign_remaining_achievement_conditions",
            fish,
            open.NeedFishNum - open.FishNum
        );
        CutSceneUtility.SetEnableMute(timeline, "Reward_Next_Info", false);
    }

    /// <summary>
    /// The item's sprite is asked for only when the reward type gives none.
    /// </summary>
    private async Task<Sprite?> LoadReward(EventMission mission, CancellationToken cancel) =>
        await resourceManager.GetRewardSpriteTask(mission.RewardType, mission.RewardId, cancel)
        ?? await resourceManager.GetRewardItemSprite(mission.RewardId, cancel);

    /// <summary>
    /// Rarities 1 and 2 share a sound, 3 has its own, and 4 and 5 share another. Outside 1 to 5
    /// nothing is played.
    /// </summary>
    private void PlayResultMedalSE(int rarity)
    {
        if (rarity is >= 1 and <= 5)
            soundManager.PlaySE(
                rarity < 3 ? VodoSoundNames.SeResultMedal01
                : rarity == 3 ? VodoSoundNames.SeResultMedal02
                : VodoSoundNames.SeResultMedal03
            );
    }
}
