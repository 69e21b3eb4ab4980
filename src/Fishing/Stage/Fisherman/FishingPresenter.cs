namespace Tesmira.Fishing;

/// <summary>The steps of the user's own cast that the windows follow.</summary>
public enum OwnCastStep
{
    TooFewMedals,
    Cast,
    FloatOnWater,
    Ready,
    FewMedalsLeft,

    /// <summary>A fight was cut off, and the user has their bet back.</summary>
    BetReturned,
}

/// <summary>The hub of a trip: has a fisherman for each player, stakes the user's medals, and sends bites and catches to the server.</summary>
public sealed partial class FishingPresenter(
    Container container,
    PlayerManager playerManager,
    PlayerAvatars playerAvatars,
    FishBehaviourManager fishManager,
    PlayerStatusManager playerStatusManager,
    BetManager betManager,
    MedalManager medalManager,
    VodoDedicatedGameService gameServer,
    VodoDGSConnectStatus connectStatus,
    SoundManager soundManager,
    AreaChangePhaseNotification phaseNotification,
    LocationManager locationManager,
    AreaDataPresenter areaDataPresenter,
    FightFeedback feedback
) : IDisposable
{
    private const float MaxAvatarSeconds = 10;

    private readonly OrderedDictionary<string, FishermanBehaviour> _fishermen = [];
    private CancellationTokenSource? _trip;

    public Subject<OwnCastStep> OnOwnCast { get; } = new();

    /// <summary>Raised while the menus come back after a cast. The user can't cast again before they are there.</summary>
    public BooleanCounter AwaitsMenus { get; } = new();

    /// <summary>Null between trips.</summary>
    public FishingManagerBase? FishingManager { get; private set; }

    /// <summary>True once the user has arrived at the spot and everything is set up.</summary>
    public bool IsReadyToFishing { get; set; }
    public bool CanPlay => playerManager.FishingPlayerState == FishingPlayerState.CanPlay && Celebrant is null;

    /// <summary>Another player who still celebrates a rare catch. Nobody can cast until then, also if they have closed the celebration on their device.</summary>
    public string? Celebrant { get; set; }
    public bool IsTeamBattleMode => areaDataPresenter.IsTeamBattle;
    public bool IsCampaignMode => !IsTeamBattleMode;
    public bool IsHighRollerArea =>
        areaDataPresenter.CurrentAreaData != null && areaDataPresenter.CurrentAreaData.StageAreaType == AreaType.HighRoller;
    public bool IsBossPhase => locationManager.CurrentPhaseCategory == PhaseCategory.Boss;

    private FishermanBehaviour? Own => FishermanOf(GetPumloId());

    /// <summary>Between trips it is cancelled already, so that nothing waits for a trip that is over.</summary>
    private CancellationToken Trip => _trip?.Token ?? new(canceled: true);

    public async Task StartFishingGame()
    {
        if (_trip is not null)
            return;
        IsReadyToFishing = false;
        _trip = new();
        await App.Frame.Until(
            () => playerAvatars.MakeAvatarList(isUpdate: false).Count > 0 && playerManager.GetIsPlayerReady(),
            MaxAvatarSeconds,
            Trip
        );
        FishingManager = IsTeamBattleMode ? container.Construct<TeamBattleManager>() : container.Construct<CampaignManager>();
        FishingManager.StartFishingGame();
        UpdateFishermen();
        Disposable
            .Combine(
                phaseNotification.Notify.Skip(1).Subscribe(_ => ForceReadyAllPlayers()),
                // No fish comes before the celebration is over, whose end may have been lost with a connection.
                fishManager.OnEnableFishShadow.Subscribe(_ => Celebrant = null),
                connectStatus.Notify.Where(status => status == VodoDGSConnectStatus.Status.DisConnected).Subscribe(_ => SoftResetFishing()),
                App.Frame.Each(Stage.Update)
                    .Subscribe(_ =>
                    {
                        UpdateFishermen();
                        ForceReadyIfFishIsGone();
                    })
            )
            .RegisterTo(Trip);
    }

    public void EndFishingGame()
    {
        VibrateStop();
        // An interrupted fight leaves its camera active, which would cover the harbour's too.
        feedback.ResetCamera();
        _trip?.Cancel();
        foreach (var fisherman in _fishermen.Values)
            fisherman.Destroy();
        _fishermen.Clear();
        FishingManager?.EndFishingGame();
        FishingManager?.Dispose();
        FishingManager = null;
        _trip = null;
        IsReadyToFishing = false;
        Celebrant = null;
    }

    public void Dispose() => EndFishingGame();

    public string GetPumloId() => playerManager.GetSelfVodoPlayerPumloId();

    public FishermanBehaviour? FishermanOf(string pumloId) => _fishermen.GetValueOrDefault(pumloId) is { Alive: true } fisherman ? fisherman : null;

    public FishermanState GetFishingState(string pumloId) => FishermanOf(pumloId)?.GetState() ?? FishermanState.None;

    public void PlayAvatarIdleAnimationIfReady(string pumloId) => FishermanOf(pumloId)?.PlayAvatarIdleAnimationIfReady();

    public void ResetCameraIfSelf(string pumloId)
    {
        if (pumloId == GetPumloId())
            feedback.ResetCamera();
    }

    public void ForceReady() => Own?.ForceReady(forceChange: false);

    public void ForceReadyAllPlayers()
    {
        foreach (var id in _fishermen.Keys)
            FishermanOf(id)?.ForceReady(forceChange: true);
    }

    /// <summary>Removes all fish, and makes everybody ready to cast.</summary>
    public void SoftResetFishing()
    {
        fishManager.RemoveFishAll();
        Own?.HideSplashEffects();
        // Nothing else ends the music of an interrupted fight. The end of a battle has its own music.
        if (IsCampaignMode && Own is { IsFighting: true })
            locationManager.PlayFishingBGM();
        ForceReadyAllPlayers();
    }

    private void UpdateFishermen()
    {
        for (var i = _fishermen.Count - 1; i >= 0; i--)
        {
            var (id, fisherman) = _fishermen.GetAt(i);
            if (fisherman != null && playerManager.GetVodoPlayerById(id) is { } player && PlayerManager.IsFishingStatus(player.MatchStatus))
                continue;
            fisherman?.Destroy();
            _fishermen.RemoveAt(i);
        }
        for (var i = 0; i < playerManager.Players.Count; i++)
        {
            var player = playerManager.Players[i];
            if (
                PlayerManager.IsFishingStatus(player.MatchStatus)
                && !_fishermen.ContainsKey(player.PumloId)
                && playerAvatars.GetAvatarTransform(player.PumloId) is { } avatar
            )
            {
                var fisherman = container.Add<FishermanBehaviour>(avatar);
                _fishermen[player.PumloId] = fisherman;
                fisherman.Initialize(player.PumloId).Forget();
            }
        }
    }
}
