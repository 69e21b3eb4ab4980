namespace Tesmira.Fishing;

/// <summary>Runs the fishing game on every device of a live: sets it up, and keeps the screen where the watched player is.</summary>
public sealed class VodoBaseManager : Component
{
    [Authored]
    private readonly SceneObject _screenParentObject;

    [Authored]
    private readonly ViewerBoard _viewerBoard;

    [Authored]
    private readonly SceneObject _internalParentObject;

    [Authored]
    private readonly AreaPresenter _areaPresenter;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly SarnetMotionSyncService _stream;

    [Inject]
    private readonly VodoResourceManager _resourceManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly ScreenTransitionManager _screenTransitionManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly FaceTrackingManager _faceTrackingManager;

    [Inject]
    private readonly FishingTrip _trip;

    [Inject]
    private readonly GameServerConnection _connection;

    [Inject]
    private readonly SessionSnapshot _snapshot;

    [Inject]
    private readonly GameEventPlayer _events;

    [Inject]
    private readonly HarbourReturn _return;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    public static VodoBaseManager? Instance => App.Scene.Get<VodoBaseManager>(inactiveToo: true);

    [Authored]
    public Camera VodoCamera { get; private set; }

    /// <summary>Ends the whole game.</summary>
    public Action? EndGameCallBack
    {
        get => _connection.EndGame;
        set => _connection.EndGame = value;
    }

    public InGameView? InGameView => _viewManager.InGameView;

    public async Task Initialize()
    {
        _stream.OnClosedWebSocket.Subscribe(_ => _connection.OnNetworkError()).AddTo(this);
        var angler = _container.Construct<AnglerLogin>();
        var play = _container.Construct<PlaySetUp>();
        var login = await angler.LogIn(Lifetime);
        await Task.WhenAll([.. play.Load(Lifetime), .. angler.SetUpMenus(login, Lifetime)]);
        play.Begin(login?.TeamBattleAreaId ?? 0, VodoCamera, Lifetime);
        if (_appDataHolder.NativeConfiguration.Environment != DeploymentTarget.Production)
            _container.Add<DebugTesters>(Owner);
        SwitchScreens().Forget();
    }

    public void SetMaintenancePreProcessor(MaintenancePreProcessor processor) => _connection.Maintenance = processor;

    /// <summary>The screen to change to; none while the right one shows.</summary>
    public BattleMode GetMatchBattleMode() =>
        (_playerManager.GetMonitorPlayer()?.GetBattleMode(), _screenTransitionManager.CurrentScreenType.CurrentValue) switch
        {
            (BattleMode.TeamBattle, not ScreenType.Battle) => BattleMode.TeamBattle,
            (BattleMode.Campaign, not ScreenType.Location) => BattleMode.Campaign,
            (BattleMode.None, not ScreenType.Marina) => BattleMode.InMarina,
            _ => BattleMode.None,
        };

    public bool IsMatchBattleMode(BattleMode mode) => GetMatchBattleMode() == mode;

    /// <summary>Ends the current trip.</summary>
    public void Release() => _trip.End();

    protected override void OnCreate()
    {
        _resourceManager.ScreenParentObject = _screenParentObject;
        _resourceManager.InternalParentObject = _internalParentObject;
        _viewManager.SetParentObject(_screenParentObject, _viewerBoard.Owner);
    }

    protected override void OnUpdate()
    {
        _faceTrackingManager.Update();
        _snapshot.RestoreIfNeeded();
    }

    protected override void OnDestroy()
    {
        _trip.Dispose();
        VodoUserConfig.OnEndGame();
    }

    private async Task SwitchScreens()
    {
        while (true)
        {
            await App.Frame.Until(() => _playerManager.GetIsPlayerReady() && GetMatchBattleMode() != BattleMode.None, Lifetime);
            var mode = GetMatchBattleMode();
            if (PurchaseScreens.IsAnyOpen)
            {
                _deviceUtil.ShowToast(GameLocalizer.GetString("play_message_follow_later"), ToastStyle.pink);
                await App.Frame.Until(static () => !PurchaseScreens.IsAnyOpen, Lifetime);
                // The others don't wait, and may be back by now. Whoever stayed on the water still leaves it, as the others may be on another trip.
                if (mode != BattleMode.InMarina)
                    continue;
            }
            var trip = _trip.Token;
            if (mode != BattleMode.InMarina && await Attempt(() => Enter(mode)))
                continue;
            // A cancelled trip isn't ended here: the next one may have begun by now.
            if (mode != BattleMode.InMarina && !trip.IsCancellationRequested)
                _playerManager.EndFishing();
            await Attempt(ReturnToMarina);
        }
    }

    private async Task Enter(BattleMode mode)
    {
        _events.Clear();
        var player = _playerManager.GetMonitorPlayer()!;
        // If the trip ends while it is still being entered, this cancels whatever the entry waits for.
        using var recall = App
            .Frame.Each(Stage.Update)
            .Where(_ => _playerManager.GetMonitorPlayer() is { } watched && watched.GetBattleMode() != mode)
            .Take(1)
            .Subscribe(_ => _trip.End());
        await (mode == BattleMode.Campaign ? _container.Construct<SpotEntry>().Enter(player) : _container.Construct<BattleEntry>().Enter(player));
    }

    private async Task ReturnToMarina()
    {
        await _return.EndTrip();
        if (_screenTransitionManager.CurrentScreenType.CurrentValue == ScreenType.Marina)
            _areaPresenter.ShowMarina();
        else
            _screenTransitionManager.LoadMarinaScreen();
    }

    /// <summary>Logs a change that fails, so that later changes of screen still happen.</summary>
    private async Task<bool> Attempt(Func<Task> change)
    {
        try
        {
            await change();
            return true;
        }
        catch (Exception error) when (Alive)
        {
            App.Log.Warning($"The screen did not change: {error}", this);
            // A change that fails immediately is retried immediately: without this wait, the frame would never end.
            await App.Frame.Next(Lifetime);
            return false;
        }
    }
}
