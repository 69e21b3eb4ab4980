/*
 * Plays timelines over the stage and puts the stage back in order afterwards. The public methods
 * bind avatars and objects to a timeline, set its texts and mutes, and then pass it to Play,
 * directly or through PlaySaying for a timeline with a word on it and PlaySkippable for one that
 * can be cut short. Play shows the timeline's owner, waits until the timeline stops and hides the
 * owner again, holding one count in _playing meanwhile. Scenes that must keep the player from
 * fishing call HoldPlayer before they start. Binding has to come before Play, because the timeline
 * runs from that call on.
 */
namespace Tesmira.Fishing;

/// <summary>Plays the game's cut scenes: prepares each, waits for its end, and restores the stage, even when the scene is cut short.</summary>
public sealed partial class CutSceneController(
    SoundManager soundManager,
    PlayerManager playerManager,
    LocationManager locationManager,
    SynchronizedViewManager viewManager,
    EquipRodManager equipRodManager,
    CutSceneUtility cutSceneUtility,
    VodoResourceManager resourceManager,
    AreaDataPresenter areaDataPresenter,
    FishingPlayerBehaviourController playerBehaviourController,
    FishingPresenter fishingPresenter,
    VodoFooter footer,
    StageObjects stage,
    VodoAvatarController avatars,
    ScreenTransitionController cover,
    VodoFooterMedalPresenter footerMedals
)
{
    public const string RequestCancelFishResultSynchronizedValueKey = "fishResultCloseForAudienceSV";
    /// <summary>
    /// The marker that PlayTeamBattleResultAsync passes as the jump target for when the scene is
    /// closed early.
    /// </summary>
    private const string CelebrationEnd = "Jump/Celebrate_End";
    /// <summary>
    /// Counted from the start of the unlock timeline, not from the loading of its sprite, so a slow
    /// load doesn't shorten the scene.
    /// </summary>
    private const int UnlockSeconds = 5;

    /// <summary>The part of the battle's finish that counts down.</summary>
    private const double CountDownSeconds = 3;

    private readonly Subject<Unit> _forceCancel = new();
    /// <summary>
    /// A counter and not a flag, because scenes can overlap: with two running, the end of the first
    /// must not report the water as free.
    /// </summary>
    private readonly BooleanCounter _playing = new();
    private bool _isPlayingStartBoss;
    private bool _isPlayingFishingResult;

    /// <summary>
    /// Narrower than IsWaterCovered: a level-up or a battle sign leaves this false, while the start
    /// of a boss phase sets both. FishResultPresenter waits on it before it opens a full result.
    /// </summary>
    public bool IsPlayingCutScene => _isPlayingStartBoss || _isPlayingFishingResult;

    /// <summary>Whether anything plays over the water, from a short sign to a celebration.</summary>
    public bool IsWaterCovered => _playing.Value.CurrentValue;

    public Observable<Unit> OnForceCancelDirectingAsObservable => _forceCancel;

    /// <summary>Fires when the owner closes a result, which closes it for everybody: viewers can't skip one themselves.</summary>
    public Observable<bool> OnOwnerClosedResult => CloseSignal.GetReactivePropertyOfHost().Skip(1);

    /// <summary>Toggled to send the signal; the value itself means nothing.</summary>
    private SynchronizedValue<bool> CloseSignal =>
        field ??= new(RequestCancelFishResultSynchronizedValueKey, isRemained: true, allowViewerSending: false, false);

    private StageTimeLines Timelines => stage.StageTimeLine;
    /// <summary>
    /// `?.` and `is { }` look at the bare reference and ignore an overloaded `==`. The comparison
    /// here turns a controller that only compares equal to null into a real null, so that callers
    /// can rely on `?.`.
    /// </summary>
    private LocationController? CurrentLocation =>
        locationManager.CurrentLocationController != null ? locationManager.CurrentLocationController : null;

    /// <summary>
    /// Stops no timeline by itself. It notifies the subscribers, such as FishResultPresenter, which
    /// cancel the sources of the scenes they have opened.
    /// </summary>
    public void RequestForceCancel() => _forceCancel.OnNext(default);

    public void BeInGameViewPoint() => cutSceneUtility.PutIntoStandby();

    /// <summary>Hides what a cut scene may have left visible.</summary>
    public void ForceResetDirectingObject()
    {
        if (stage == null)
            return;
        // Hides the children only. The parents keep their state, so an effect shown under them
        // later is not hidden by an inactive parent.
        foreach (var parent in (SceneObject[])[stage.CelebrateEffectParent, stage.ParticleParent, stage.Effect2DParent])
        foreach (var child in parent.Children)
            child.Active = false;
        // Must follow the hiding: an object that is both a child above and listed here ends up
        // active.
        foreach (var kept in stage.IgnoreReset)
            kept.Active = true;
    }

    /// <summary>Binds the players' avatars to the timelines.</summary>
    public void AttachTimeLines() => cutSceneUtility.BindObjects(avatars.GetAllAnimations(playerManager.GetExistsPlayersPumloIds()));

    public async Task PlayGameStart(CancellationToken ct = default)
    {
        var timeline = Timelines.GameStartTimeline;
        if (CurrentLocation?.GetTargetEnvironment(LocationEnvironment.Cloud) is { } clouds)
        {
            // The cloud track is bound and unmuted only if the location has clouds, and before
            // Play, so that the timeline starts with its target in place.
            CutSceneUtility.BindingTargetObject(timeline, "Cloud", clouds);
            CutSceneUtility.SetEnableMute(timeline, "Cloud", false);
        }
        // Initializes the start animation one second into the scene. Leaving the method disposes
        // the timer, so a scene cancelled earlier than that never triggers it.
        using var posing = Observable.Timer(TimeSpan.FromSeconds(1)).Subscribe(_ => timeline.Owner.Require<GameStartAnimation>().Initialize());
        await Play(timeline, ct);
        BeInGameViewPoint();
    }

    /// <summary>
    /// Leaves the watched avatar idle without running the timeline. The animation is shared only if
    /// this device belongs to a player.
    /// </summary>
    public void SkipGameStart() =>
        avatars.PlayAnimation(playerManager.GetMonitorPlayerPumloId(), VodoAnimationName.Idle, forcePlay: false, isShare: playerManager.IsPlayer);

    public async Task PlayStartBossPhase(
        FishSilhouetteItem fishSilhouetteItem,
        bool isShowPromotion,
        bool isShortMode,
        CancellationToken ct = default
    )
    {
        foreach (var shadow in stage.BossFishShadows)
        {
            // Clears every shape first, so that only the one for the current area's boss remains
            // visible.
            shadow.DisableAllShadow();
            shadow.SetActiveBossShadow((int)areaDataPresenter.CurrentAreaData!.AreaBossAppearFishShadowType);
        }
        VodoCameraEffectUtility.SetCameraEffect(false);
        // Stays off for the whole scene; the finally block turns it on again.
        CurrentLocation?.SetEnableLocationExecute(false);
        stage.FishSilhouette.SetFishImage(fishSilhouetteItem);
        HoldPlayer();
        soundManager.StopBGM(1);
        soundManager.PlaySE(VodoSoundNames.SeBossWarning01);
        var timeline = isShortMode ? Timelines.BossStartShortTimeline : Timelines.BossStartTimeline;
        CutSceneUtility.BindingTargetObject(timeline, "Silhouette", stage.FishSilhouette);
        CutSceneUtility.BindingTargetObject(timeline, "Boss_Info", stage.FishSilhouetteEventInfo);
        // The flag is a mute, hence the negation: with isShowPromotion false the "Boss_Info" track
        // is muted.
        CutSceneUtility.SetEnableMute(timeline, "Boss_Info", !isShowPromotion);
        _isPlayingStartBoss = true;
        try
        {
            await Play(timeline, ct);
            // Reached only if the timeline ran to its stop. A cancelled scene skips the boss music
            // but still goes through the restoring steps below.
            soundManager.PlayBGM(areaDataPresenter.GetNormalBGM(isBoss: true), 0, resumeBgm: false, 0.5f).Forget();
        }
        finally
        {
            // Runs after cancellation too. Without it the player would stay in the waiting state
            // and full results would wait forever on IsPlayingCutScene.
            var cabin = cutSceneUtility.GetBoatObjects().Cabin;
            if (cabin != null)
                cabin.Active = true;
            BeInGameViewPoint();
            FreePlayer();
            _isPlayingStartBoss = false;
            CurrentLocation?.SetEnableLocationExecute(true);
        }
    }

    public async Task PlayLocationUnlockTimelineAsync(LocationEntity entity, CancellationToken ct)
    {
        HoldPlayer();
        // The sprite number is one above the index: location 0 asks for sprite 1.
        var sprite = await resourceManager.GetLocationSprite(entity.AreaId, entity.AreaLocationIndex + 1, ct).NullOnTimeout(ct);
        stage.LocationUnlockDirect.SetLocationDetail(entity, sprite);
        await PlayUnlockDirectionTimelineAsync(Timelines.LocationUnlockTimeline, "Jump/Exit", UnlockSeconds, ct);
        FreePlayer();
    }

    /// <summary>Leaves the player in the waiting state, for the unlocks that follow.</summary>
    public async Task PlayBoatUnlockTimelineAsync(BoatSkin skin, CancellationToken ct)
    {
        HoldPlayer();
        stage.BoatUnlockNameText.Text = GameLocalizer.GetString(skin.ShipNameLangKey ?? "");
        stage.BoatUnlockSprite.Sprite = await resourceManager.GetBoatSelectSprite(skin.ShipSkinId, ct).NullOnTimeout(ct);
        await PlayUnlockDirectionTimelineAsync(Timelines.BoatUnlockTimeLine, "Jump/Exit", UnlockSeconds, ct);
    }

    public Task PlayLevelUpAsync(long medalNum)
    {
        // The tag is followed by the grouped number: 12345 gives "12,345" where the culture groups
        // by commas, and 0 gives "0", not an empty text.
        var coins = $"{Defines.CoinTag}{medalNum:#,0}";
        stage.LevelUpCoinText.Text = coins;
        stage.LevelUpCoinAfterText.Text = coins;
        return Play(Timelines.LevelUpTimeline);
    }

    /// <summary>
    /// Goes through ShowOnce and not Play, so it doesn't count towards IsWaterCovered.
    /// PlayMaxPowerUp does the same.
    /// </summary>
    public Task PlayBossGaugeExplosion(CancellationToken ct)
    {
        soundManager.PlaySE(VodoSoundNames.SeBossgaugeMax01);
        return stage.BossGaugeExplosion.ShowOnce(ct, "2def_BossGauge_Explosion");
    }

    public Task PlayMaxPowerUp(CancellationToken ct) => stage.MaxPowerUp.ShowOnce(ct, "2def_frameBossMagnification_PowerUp");

    public Task PlayTeamBattleStartAsync()
    {
        soundManager.PlaySE(VodoSoundNames.SeBattleStart);
        return Play(Timelines.BattleStartTimeline);
    }

    public Task PlayTeamBattleFinishAsync() => PlaySaying(Timelines.BattleFinishTimeline, "play_sign_finish");

    public Task PlayRivalLeftAsync()
    {
        var timeline = Timelines.BattleFinishTimeline;
        var playing = PlaySaying(timeline, "play_sign_rival_left");
        // Shares the finish timeline but enters it at 3 seconds, past the countdown. The jump
        // comes after PlaySaying because Play restarts the owner and starts the timeline before it
        // returns its task.
        timeline.Time = CountDownSeconds;
        return playing;
    }

    /// <summary>Viewers read whose crew has won or lost.</summary>
    public Task PlayJudgeAnimationAsync(bool isWin)
    {
        equipRodManager.SetEnableRodVisible(false);
        var timeline = isWin ? Timelines.KamomeNoTorbelSanWinTimeline : Timelines.KamomeNoTorbelSanLoseimeline;
        CutSceneUtility.BindingTargetObject(timeline, "Leaders", stage.TeamBattleResultPlayerIcon[0].Owner.Parent);
        var verdict = isWin ? "play_sign_win" : "play_sign_lose";
        // For a win, a viewer gets the label "play_sign_win_crew" filled with the host's nickname,
        // and a player gets plain "play_sign_win" without arguments.
        return playerManager.IsAudience ? PlaySaying(timeline, verdict + "_crew", playerManager.HostNickName) : PlaySaying(timeline, verdict);
    }

    public async Task PlayTeamBattleResultAsync(bool isWin, SceneObject resultUI, CancellationTokenSource closeCts, CancellationToken ct)
    {
        var timeline = isWin ? Timelines.BattleWinTimeline : Timelines.BattleLoseTimeline;
        var host = playerManager.GetHostVodoPumloId();
        CutSceneUtility.BindAvatarsToTimeline(timeline, avatars.GetAnimatorListWithFirstValue(host));
        cutSceneUtility.BindingBattleResultTimeline(timeline);
        equipRodManager.SetEnableRodVisible(false);
        for (var slot = 0; slot < CutSceneUtility.Slots; slot++)
            CutSceneUtility.SetEnableMute(timeline, CutSceneUtility.GetBoatTrackName(slot), false);
        // The stool is raised only for a winning host who is fishing. Any other case sets it to
        // false explicitly, and the finally block lowers it however the scene ends.
        playerBehaviourController.SetStoolHeightEnable(host, isWin && playerManager.GetFishingPlayersPumloIds().Contains(host));
        CutSceneUtility.BindingTargetObject(timeline, "ResultUI", resultUI);
        try
        {
            await PlaySkippable(timeline, CelebrationEnd, closeCts, ct);
        }
        finally
        {
            playerBehaviourController.SetStoolHeightEnable(host, false);
        }
    }

    /// <summary>The timeline has begun as soon as this returns its task, which completes at the end.</summary>
    private async Task Play(TimelinePlayer timeline, CancellationToken ct = default)
    {
        // Held until the method is left, by the end of the timeline, by cancellation or by an
        // error.
        using var playing = _playing.Increment();
        timeline.Owner.Restart();
        timeline.Play();
        try
        {
            await App.Frame.Until(() => !timeline.IsPlaying, ct);
        }
        finally
        {
            // The timeline may be gone by the time the wait ends, so it is checked before its
            // owner is touched. Hiding the owner here also clears a cancelled scene off the
            // screen.
            if (timeline != null)
                timeline.Owner.Active = false;
        }
    }

    /// <summary>
    /// Starts the timeline first and sets the word in the same call, once the owner has been
    /// restarted. The label goes before the arguments, which are formatted into it. It passes no
    /// token, so these signs run until the timeline stops.
    /// </summary>
    private Task PlaySaying(TimelinePlayer timeline, string label, params object?[] args)
    {
        var playing = Play(timeline);
        var word = timeline.Owner.GetBelow<GameLocalizeText>()!;
        word.UpdateLabel(label);
        word.SetFormattedText(args);
        return playing;
    }

    /// <summary>
    /// The two ways to stop differ: skip goes to WaitUntilCancelled together with the marker, while
    /// ct ends the wait in Play. The task follows Play alone, so after a skip it completes only
    /// once the timeline has stopped.
    /// </summary>
    private Task PlaySkippable(TimelinePlayer timeline, string jump, CancellationTokenSource skip, CancellationToken ct)
    {
        var playing = Play(timeline, ct);
        CutSceneUtility.WaitUntilCancelled(timeline, jump, skip, isForceCancel: true).Forget();
        return playing;
    }

    private async Task PlayUnlockDirectionTimelineAsync(
        TimelinePlayer timeline,
        string exitJumpMarkerName,
        int? autoSkipSeconds,
        CancellationToken ct
    )
    {
        // Checked after the caller has loaded its sprite, so that nothing starts if the token was
        // cancelled meanwhile.
        ct.ThrowIfCancellationRequested();
        var skip = new CancellationTokenSource();
        CutSceneUtility.SetTouchCancel(skip, 2000);
        // Touch and timer cancel the same source; whichever comes second has no effect. With null
        // seconds only a touch skips. Disposing the timer keeps it from firing after the scene.
        using var autoSkip = autoSkipSeconds is { } seconds ? Observable.Timer(TimeSpan.FromSeconds(seconds)).Subscribe(_ => skip.Cancel()) : null;
        await PlaySkippable(timeline, exitJumpMarkerName, skip, ct);
    }

    /// <summary>
    /// Not awaited: the scene's preparation goes on while the state changes. FreePlayer is the
    /// counterpart and sets its state at once.
    /// </summary>
    private void HoldPlayer() => playerManager.SetWaitPlayerState().Forget();

    private void FreePlayer() => playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
}
