/*
 * Plays what follows a catch that brought a new level, in two parts that the caller starts: the
 * level-up with its footer effects, and then the unlocks. The unlock data is also put into a
 * synchronized value, from which viewers run the same PlayRewardUnlockPerformanceAsync as the
 * owner. Each scene first waits for a running show to end. SetupEvents must run once beforehand,
 * as it creates that value and also subscribes to the levels of the other players, whose rise is
 * shown on a label of the stage.
 */
namespace Tesmira.Fishing;

/// <summary>What a new level brings: its reward, and the boats, spots and gifts that it unlocks. Viewers see the owner's.</summary>
public sealed class InGameLevelUpUIView : Component
{
    private const float LabelSeconds = 2;

    /// <summary>Longer than any show. Should its end never come, the reward is shown all the same.</summary>
    private const float MaxShowSeconds = 60;

    /// <summary>These have cut scenes of their own.</summary>
    private static readonly string[] ShownElsewhere = ["LOCATION", "MEDAL", "SHIP_SKIN"];

    /// <summary>
    /// Null until SetupEvents has run; unlocks before that play locally but reach no viewer.
    /// </summary>
    private SynchronizedValue<RewardUnlockPerformanceBindData?>? _unlocked;

    [Authored]
    private readonly Animator _maxPowerUpGauge;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly BoatManager _boatManager;

    [Inject]
    private readonly CanvasGroupController _canvasGroupController;

    [Inject]
    private readonly CutSceneController _cutSceneController;

    [Inject]
    private readonly HideViewReasonManager _hideReasons;

    [Inject]
    private readonly LocationManager _locationManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly StageObjects _stage;

    [Inject]
    private readonly VodoFooterMedalPresenter _footerMedals;

    [Inject]
    private readonly VodoFooterEffect _footerEffect;

    /// <summary>
    /// Drops the listed categories whatever their case, so "medal" goes as well as "MEDAL". A null
    /// list stays null, and the list passed in isn't changed.
    /// </summary>
    public static List<RewardData>? WithoutOwnCutScene(List<RewardData>? rewards) =>
        rewards?.FindAll(reward => !ShownElsewhere.Contains(reward.ItemCategory, StringComparer.OrdinalIgnoreCase));

    public void SetupEvents()
    {
        _unlocked = Synchronized.Retained<RewardUnlockPerformanceBindData?>("InGameLevelUpUIView_RewardUnlockPerformance");
        // The players are listed once, at this call. Pairwise compares each level with the one
        // before: 0 to 5 is a level that has just become known and stays silent, 5 to 6 is shown,
        // and a fall is ignored.
        foreach (
            var id in _playerManager.GetCampaignPlayers().Select(player => player.PumloId).Where(id => !_playerManager.IsOwnSelfVodoPlayerPumloId(id))
        )
            _playerManager
                .GetUserLevelById(id)
                .Pairwise()
                .Where(level => level.Previous > 0 && level.Current > level.Previous)
                .Subscribe(level => PlayCollabPlayerLevelUpDirectionAsync(_playerManager.GetPlayerSlotNumSafe(id), level.Current).Forget())
                .AddTo(this);
        // What was unlocked before a viewer joined is not played again.
        if (_playerManager.IsAudience)
            _unlocked
                .GetReactivePropertyOfHost()
                .Skip(1)
                .WhereNotNull()
                .Subscribe(data => PlayRewardUnlockPerformanceAsync(data).Forget())
                .AddTo(this);
    }

    public async Task PlaySelfPlayerUILevelUpDirectionAsync(FishCatch fishCatch)
    {
        // Ends here for a catch without a new level, and for whoever isn't a player.
        if (NewLevelOf(fishCatch) is not { } level)
            return;
        await WaitForShowToEndAsync();
        // Set only after the wait, so that the footer's number doesn't run ahead of the level-up
        // scene.
        _footerMedals.SetFishResultMedalNum(fishCatch.LatestMedalNum);
        _footerMedals.SetActiveUpdateFooterMedal(true);
        // The scene and the footer effects run side by side, and the method ends with the longest.
        // An effect whose value is 0 counts as finished at once.
        await Task.WhenAll(
            _cutSceneController.PlayLevelUpAsync(level.ReceivedRewardMedal),
            level.MedalGeneratorMax > 0 ? _footerEffect.PlayPigGradeUpAsync() : Task.CompletedTask,
            level.ExchangeCoinRate > 0 ? _footerEffect.PlayShopGradeUpAsync() : Task.CompletedTask
        );
    }

    public async Task PlaySelfPlayerUnlockDirectionAsync(FishCatch fishCatch)
    {
        if (NewLevelOf(fishCatch) is not { } level)
            return;
        // Switched off for the whole performance; the finally below switches it on again even when
        // a scene is cancelled or throws.
        _canvasGroupController.SetActive(false);
        try
        {
            // Missing boats and locations become empty lists, because the performance loops over
            // both. The two reward lists may stay null.
            var data = new RewardUnlockPerformanceBindData(
                fishCatch.UnlockedShipInfo ?? [],
                fishCatch.UnlockLocationList?.ConvertAll(LocationEntity.FromUnlocked) ?? [],
                WithoutOwnCutScene(level.FeatureRewardList),
                level.ReceivedRewardList
            );
            // The lists of locations and boats are refreshed in the background; the scenes take
            // their data from the catch and needn't wait.
            if (data.LocationEntity.Count > 0)
                _locationManager.UpdateLocationListAsync(Lifetime).Forget();
            if (data.BoatSkins.Count > 0)
                _boatManager.UpdateBoatSkinAsync(level.FeatureRewardList, Lifetime).Forget();
            // Sent before the owner's own performance starts, so viewers don't have to wait until
            // it is over.
            _unlocked?.SetValue(data);
            await PlayRewardUnlockPerformanceAsync(data);
        }
        finally
        {
            _canvasGroupController.SetActive(true);
        }
    }

    public Task PlayMaxPowerUpDirectionAsync()
    {
        _soundManager.PlaySE(VodoSoundNames.SeGaugeUnlock02);
        return _maxPowerUpGauge.ShowOnce(Lifetime);
    }

    /// <summary>What everybody aboard looks at, such as a boss's entrance, isn't covered by one's own rewards.</summary>
    private Task WaitForShowToEndAsync() =>
        App.Frame.Until(
            () => !_hideReasons.IsActive(HideViewReason.NowTransitionInLocation) && !_cutSceneController.IsPlayingCutScene,
            MaxShowSeconds,
            Lifetime
        );

    /// <summary>
    /// The one gate for both parts of the owner's performance: null means there is nothing to play.
    /// </summary>
    private CatchLevelInfo? NewLevelOf(FishCatch fishCatch) => _playerManager.IsPlayer ? fishCatch.NewLevel : null;

    /// <summary>
    /// Shows boats, then locations, then the reward window, one after another. It runs for the
    /// owner and, through the synchronized value, for viewers.
    /// </summary>
    private async Task PlayRewardUnlockPerformanceAsync(RewardUnlockPerformanceBindData data)
    {
        try
        {
            // A show may begin between any two of them.
            foreach (var boat in data.BoatSkins)
            {
                await WaitForShowToEndAsync();
                await _cutSceneController.PlayBoatUnlockTimelineAsync(boat, Lifetime);
            }
            foreach (var location in data.LocationEntity)
            {
                await WaitForShowToEndAsync();
                await _cutSceneController.PlayLocationUnlockTimelineAsync(location, Lifetime);
            }
            await WaitForShowToEndAsync();
            await _viewManager.OpenGetSeasonPassRewardView(data.SeasonPassFeatureReward, data.SeasonPassReceivedReward, Lifetime);
        }
        finally
        {
            // Lets the player act again even after a failure or cancellation, but not while a cut
            // scene is still playing.
            if (!_cutSceneController.IsPlayingCutScene)
                _playerManager.FishingPlayerState = FishingPlayerState.CanPlay;
        }
    }

    private Task PlayCollabPlayerLevelUpDirectionAsync(int memberIndex, int level)
    {
        // A slot outside the list takes the nearest label: with three labels, -1 becomes 0 and 5
        // becomes 2. The list must not be empty, as Clamp throws when its upper bound is below the
        // lower.
        var label = _stage.CollabPlayerLevelUpUI[Math.Clamp(memberIndex, 0, _stage.CollabPlayerLevelUpUI.Count - 1)];
        _soundManager.PlaySE(VodoSoundNames.SePopupWindow05);
        label.SetUpLevel(level);
        // Bound to the stage's lifetime rather than this component's, since the label belongs to
        // the stage.
        return label.Owner.ShowFor(LabelSeconds, _stage.Lifetime);
    }

    /// <summary>
    /// Travels through the synchronized value to viewers, so it has to carry everything the
    /// performance needs.
    /// </summary>
    public sealed record RewardUnlockPerformanceBindData(
        List<BoatSkin> BoatSkins,
        List<LocationEntity> LocationEntity,
        List<RewardData>? SeasonPassFeatureReward,
        List<RewardData>? SeasonPassReceivedReward
    );
}
