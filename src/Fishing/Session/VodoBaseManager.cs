namespace Tesmira.Fishing;

/// <summary>Runs the fishing game on every device of a live: sets it up, and keeps the screen where the watched player is.</summary>
public sealed partial class VodoBaseManager : Component
{
    /// <summary>Ends all that belongs to the present trip.</summary>
    private CancellationTokenSource _fishingCts = new();
    private MaintenancePreProcessor? _maintenancePreProcessor;

    [Authored]
    private readonly SceneObject _screenParentObject;

    [Authored]
    private readonly SceneObject _internalParentObject;

    [Authored]
    private readonly AreaPresenter _areaPresenter;

    [Inject]
    private readonly VodoItemManager _vodoItemManager;

    [Inject]
    private readonly InvitationManager _invitationManager;

    [Inject]
    private readonly SeasonPassManager _seasonPassManager;

    [Inject]
    private readonly PlayerStatusManager _playerStatusManager;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly VodoResourceManager _resourceManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly LocationManager _locationManager;

    [Inject]
    private readonly MedalManager _medalManager;

    [Inject]
    private readonly BetManager _betManager;

    [Inject]
    private readonly FaceTrackingManager _faceTrackingManager;

    [Inject]
    private readonly ScreenTransitionManager _screenTransitionManager;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly FishingPresenter _fishingPresenter;

    [Inject]
    private readonly FishResultPresenter _fishResultPresenter;

    [Inject]
    private readonly FishBehaviourManager _fishBehaviourManager;

    [Inject]
    private readonly RodManager _rodManager;

    [Inject]
    private readonly IPreference _preference;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    public static VodoBaseManager? Instance => App.Scene.Get<VodoBaseManager>(inactiveToo: true);

    [Authored]
    public Camera VodoCamera { get; private set; }

    /// <summary>Ends the whole game.</summary>
    public Action? EndGameCallBack { get; set; }

    public InGameView? InGameView => _viewManager.GetView<InGameView>() is { Alive: true } view ? view : null;

    private bool IsDevelopment => _appDataHolder.NativeConfiguration.Environment != DeploymentTarget.Production;
    private ScreenType CurrentScreen => _screenTransitionManager.CurrentScreenType.CurrentValue;

    public async Task Initialize()
    {
        var invitation = _container.Resolve<LiveGameInviteCodeService>();
        var login = _playerManager.IsPlayer ? await _apiAdapter.PostUserLogin(invitation.GetInviteCode(), Lifetime) : null;
        _sarnetSyncService.OnClosedWebSocket.Subscribe(_ => HandleSarnetError()).AddTo(this);
        NoteSeason(login?.SeasonInfo?.SeasonId ?? 0);
        invitation.ClearInviteCode();
        _betManager.Initialize();
        _locationManager.Initialize();
        var effects = _container.Resolve<EffectManager>();
        await Task.WhenAll([effects.Setup(), _medalManager.Initialize(Lifetime), LoadColors(), .. SetUpMenus(login)]);
        effects.VodoCamera = VodoCamera;
        _playerManager.Initialize(Math.Max(login?.TeamBattleAreaId ?? 0, Defines.VodoDefaultTeamBattleAreaId));
        _fishResultPresenter.Initialize();
        _screenTransitionManager.CurrentScreenType.Subscribe(_faceTrackingManager.EnableFaceTrackingForScene).AddTo(this);
        if (_playerManager.GetGameRole() != RoleType.Member)
        {
            ShareCamera(StageObjects.Instance!.TouchControllCam, "vodo_touch_camera");
            ShareCamera(StageObjects.Instance.BellwickCamera, "vodo_touch_bellwick_camera");
        }
        _screenTransitionManager
            .CurrentScreenType.Where(screen => screen == ScreenType.Marina)
            .Subscribe(_ => _teamBattleResultPresenter.OnClose())
            .AddTo(this);
        _container.Resolve<BoatManager>().Initialize();
        _matchingManager.Initialize(Lifetime);
        _locationManager.CurrentPhaseCategoryNum.Skip(1).Subscribe(_ => _medalManager.ResetMedalQuickViewPhaseHistory()).AddTo(this);
        if (IsDevelopment)
            _container.Add<DebugTesters>(Owner);
        FollowScreens().Forget();
    }

    public void SetMaintenancePreProcessor(MaintenancePreProcessor processor) => _maintenancePreProcessor = processor;

    /// <summary>The screen to change to; none while the right one shows.</summary>
    public BattleMode GetMatchBattleMode() =>
        (_playerManager.GetMonitorPlayer()?.GetBattleMode(), CurrentScreen) switch
        {
            (BattleMode.TeamBattle, not ScreenType.Battle) => BattleMode.TeamBattle,
            (BattleMode.Campaign, not ScreenType.Location) => BattleMode.Campaign,
            (BattleMode.None, not ScreenType.Marina) => BattleMode.InMarina,
            _ => BattleMode.None,
        };

    public bool IsMatchBattleMode(BattleMode mode) => GetMatchBattleMode() == mode;

    /// <summary>Ends the present trip.</summary>
    public void Release()
    {
        _soundManager.StopAllmanagementSE();
        var ended = _fishingCts;
        _fishingCts = new();
        // Cancelled last, because listeners run at once and must not find a token that has ended.
        ended.Cancel();
        _fishBehaviourManager.Dispose();
        _fishingPresenter.EndFishingGame();
        _rodManager.Dispose();
        _matchingManager.Dispose();
        _playerBehaviourController.Dispose();
        _gameServer.Disconnect();
    }

    protected override void OnCreate()
    {
        _synchronizedSnapShot = new("SnapShot", isRemained: true, allowViewerSending: false, null);
        _resourceManager.ScreenParentObject = _screenParentObject;
        _resourceManager.InternalParentObject = _internalParentObject;
        _viewManager.SetParentObject(_screenParentObject);
    }

    protected override void OnUpdate()
    {
        _faceTrackingManager.Update();
        RestoreIfNeeded();
    }

    protected override void OnDestroy()
    {
        _fishingCts.Cancel();
        VodoUserConfig.OnEndGame();
    }

    /// <summary>What the harbour and the menus need before they first open.</summary>
    private IEnumerable<Task> SetUpMenus(UserLoginResponse? login)
    {
        _container.Resolve<LoginBonusManager>().LoginBonusRewards = login?.LoginBonusReward;
        _container.Resolve<InvitationRewardManager>().InvitationRewardInfo = login?.InvitationRewardInfo;
        _container.Resolve<VodoTesmiraCoinManager>().Initialize(Lifetime);
        _vodoItemManager.Initialize(Lifetime);
        _invitationManager.SetMedalRewardProvidedByInvited(login?.ReceivedMedalNum ?? 0);
        _invitationManager.SetMedalRewardMedalWhenInvite(login?.MedalRewardWhenInvite ?? 0);
        return [_invitationManager.Initialize(Lifetime), _seasonPassManager.UpdateRewardListAsync(Lifetime), _playerStatusManager.InitializeAsync()];
    }

    private async Task LoadColors() =>
        (await _resourceManager.InstantiateAdditionalPrefab("Container/VodoColorContainer", _internalParentObject, Lifetime))?.Active = true;

    private void NoteSeason(int seasonId)
    {
        var known = _preference.GetInt(Defines.VodoCurrentSeasonId);
        if (known != 0 && known == seasonId)
            return;
        _preference.SetInt(Defines.VodoCurrentSeasonId, seasonId);
        _preference.SetInt(Defines.VodoShowInviteRewardUp, 0);
        _preference.SyncSave();
    }

    private void ShareCamera(VirtualCamera camera, string id) =>
        camera.Owner.Require<SynchronizedTransform>().SetId(_playerManager.GetHostVodoPumloId(), id);

    private async Task FollowScreens()
    {
        while (true)
        {
            await App.Frame.Until(() => _playerManager.GetIsPlayerReady() && GetMatchBattleMode() != BattleMode.None, Lifetime);
            var mode = GetMatchBattleMode();
            if (mode != BattleMode.InMarina && await TryEnter(mode))
                continue;
            _fishResultPresenter.RequestCancelFishResult();
            if (_playerManager.IsAudience && VodoFooterMedalPresenter.Instance is { } medals)
            {
                medals.SetActiveUpdateFooterMedal(true);
                medals.MedalCountUpComplete();
            }
            _playerManager.ForceResetDirectingObject();
            await TransitionMarinaSequence();
        }
    }

    /// <summary>When a step fails, this device goes back to the harbour, and with the owner everybody does.</summary>
    private async Task<bool> TryEnter(BattleMode mode)
    {
        try
        {
            ClearGameEvenQueue();
            var player = _playerManager.GetMonitorPlayer()!;
            await (mode == BattleMode.Campaign ? TransitionLocationSequence(player) : TransitionBattleSequence(player));
            return true;
        }
        catch (Exception error) when (Alive)
        {
            App.Log.Warning($"The trip could not begin: {error}", this);
            _playerManager.EndFishing();
            return false;
        }
    }
}
