namespace Tesmira.Features;

/// <summary>Runs the one game or world that the live plays: checks the version, loads it from its bundle, starts and stops it.</summary>
public sealed class MultiGameService(
    Container container,
    IConfiguration configuration,
    DialogFactory dialogFactory,
    SarnetMotionSyncService stream,
    CollabSyncService collabSyncService,
    MainCameraService mainCameraService,
    INativeInterfaceOutput nativeInterfaceOutput
) : IMultiGameService
{
    private const float FirstRetrySeconds = 5;
    private const float MaxRetrySeconds = 80;

    private readonly ReactiveProperty<bool> _isActive = new();
    private readonly Subject<LiveGame?> _onQuit = new();
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private readonly SerialDisposable _quitSubscription = new();
    private CancellationTokenSource? _start;
    private SceneObject? _launcher;
    private Task _failureNotice = Task.CompletedTask;
    private bool _hasShownVersionNotice;

    /// <summary>How often the requested game has failed to start. The user is told only of the first time.</summary>
    private int _failures;

    public ReadOnlyReactiveProperty<bool> IsActive => _isActive;

    /// <summary>The game that has stopped or requests its end; null when none had begun to load.</summary>
    public Observable<LiveGame?> OnQuit => _onQuit;
    public IMultiGameManager? MultiGameManager { get; private set; }
    public LiveGame? LiveGame { get; private set; }
    public bool IsWorld => LiveGame is { IsWorld: true };
    public bool IsRoom => LiveGame?.ServiceName == RoomService.ServiceName;

    private MediaUserType UserType =>
        !stream.IsViewer ? MediaUserType.Streamer
        : collabSyncService.GuestMode.CurrentValue ? MediaUserType.CollabGuest
        : MediaUserType.Viewer;

    /// <summary>Tells developers which asset bundles they have chosen: most often these lack the game.</summary>
    private string FailureDetail =>
        configuration.Env != DeploymentTarget.Development
            ? ""
            : "アセットを読み込めませんでした\nConfigアプリからAssetBundleの指定を確認してください\n現在の設定値 : "
                + (string.IsNullOrEmpty(configuration.AssetBundleVersion) ? "指定なし" : configuration.AssetBundleVersion);

    public void SetCollabHelper(CollabHelper collabHelper) => (MultiGameManager as IMultiGameCollabHelper)?.SetCollabHelper(collabHelper);

    public void SetGiftManager(GiftManager giftManager) => (MultiGameManager as IMultiGameGiftHelper)?.SetGiftManager(giftManager);

    public void SetAvatarTracker(AvatarTracker avatarTracker) => (MultiGameManager as IMultiGameAvatarTrackerHelper)?.SetAvatarTracker(avatarTracker);

    public void SetAvatarStageController(AvatarStageController avatarStageController) =>
        (MultiGameManager as IMultiGameAvatarStageHelper)?.SetAvatarStageController(avatarStageController);

    /// <inheritdoc cref="IMultiGameRounds.MustWait"/>
    public bool MustWait(string pumloId) => (MultiGameManager as IMultiGameRounds)?.MustWait(pumloId) == true;

    public void StartMultiGame(LiveGamingMedia media, LiveGame game)
    {
        if (LiveGame?.GameId == game.GameId)
            return;
        if (LiveGame is not null)
            StopMultiGame(forceQuit: false);
        _failures = 0;
        StartAsync(media, game, CancellationTokenSourceHelper.Recreate(ref _start)).Forget();
    }

    /// <param name="forceQuit">Raises <see cref="OnQuit"/> even if no game had become active.</param>
    public void StopMultiGame(bool forceQuit)
    {
        var game = LiveGame;
        if (_isActive.Value)
            mainCameraService.NotifySceneChange();
        Release();
        if (!_isActive.Value && !forceQuit)
            return;
        _isActive.Value = false;
        _onQuit.OnNext(game);
    }

    public void InjectManager<T>()
        where T : class, IMultiGameManager
    {
        if (MultiGameManager is T)
            return;
        // Bound for this one call, since the next game brings another manager.
        container.Bind<IMultiGameManager>().To<T>().Transient();
        try
        {
            MultiGameManager = container.Resolve<IMultiGameManager>();
        }
        finally
        {
            container.Unbind<IMultiGameManager>();
        }
    }

    private async Task StartAsync(LiveGamingMedia media, LiveGame game, CancellationToken cancel)
    {
        try
        {
            if (game.MinVersion is { Length: > 0 } && Version.Parse(configuration.Version) < Version.Parse(game.MinVersion))
            {
                RefuseOldVersion();
                return;
            }
            LiveGame = game;
            if (_failures == 0)
                nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeViewItemVantorMultiGame(media.MediaId, UserType, game.GameId));
            App.Log.Info($"The game '{game.ServiceName}' loads.");
            await LoadManagerAsync(game.ServiceName, cancel);
            var manager = MultiGameManager ?? throw new InvalidOperationException($"The game '{game.ServiceName}' has no launcher.");
            App.Log.Info($"The game '{game.ServiceName}' starts.");
            // Has to be set before the start: the stage then gives the manager the helpers that it needs.
            _isActive.Value = true;
            if (manager is IMultiGameManager2 rooted)
                rooted.Start(_launcher!, media, game);
            else
                manager.Start(media, game);
            // A game that requests its end goes on until the servers have ended it for everybody.
            _quitSubscription.Disposable = manager.OnQuit.Subscribe(_ => _onQuit.OnNext(game), end => Fail(media, game, end.Exception));
        }
        catch (Exception error) when (!cancel.IsCancellationRequested)
        {
            Fail(media, game, error);
        }
    }

    private async Task LoadManagerAsync(string serviceName, CancellationToken cancel)
    {
        var launcher = await MyResources.LoadMultiGameLauncherAsync(serviceName, _unLoader, cancel);
        var template = launcher != null ? launcher : await MyResources.LoadMultiGameInitializerAsync(serviceName, _unLoader, cancel);
        cancel.ThrowIfCancellationRequested();
        if (template == null)
            return;
        _launcher = container.Instantiate(template);
        if (launcher != null)
            MultiGameManager = _launcher.Get<IMultiGameLauncher>()?.Initialize();
        else
            _launcher.Get<IMultiGameInitializer>()?.Initialize();
    }

    private void RefuseOldVersion()
    {
        if (!stream.IsViewer || !_hasShownVersionNotice)
        {
            var label = UserType == MediaUserType.Viewer ? Label.LiveGameVersionGuardMessageForViewer : Label.LiveGameVersionGuardMessage;
            ShowNoticeAsync(label, "").Forget();
            _hasShownVersionNotice = true;
        }
        if (!stream.IsViewer)
            StopMultiGame(forceQuit: true);
    }

    private void Fail(LiveGamingMedia media, LiveGame game, Exception? error)
    {
        if (error is null)
            return;
        App.Log.Error($"The game cannot start: {error}");
        _failures++;
        if (_failures == 1 && _failureNotice.IsCompleted)
            _failureNotice = ShowNoticeAsync(Label.WorldLaunchFailure, FailureDetail);
        StopMultiGame(forceQuit: _failures == 1);
        if (!stream.IsViewer || LiveGame is not null)
            return;
        // Tries again for viewers: the live's game goes on, and they have no other way to join it. Meanwhile it counts as loading.
        LiveGame = game;
        RetryStartAsync(media, game, CancellationTokenSourceHelper.Recreate(ref _start)).Forget();
    }

    private async Task RetryStartAsync(LiveGamingMedia media, LiveGame game, CancellationToken cancel)
    {
        await NetworkUtil.PauseAsync(_failures, FirstRetrySeconds, MaxRetrySeconds, cancel);
        await StartAsync(media, game, cancel);
    }

    /// <summary>Completes when the user has read the notice.</summary>
    private async Task ShowNoticeAsync(string label, string detail)
    {
        await Interruption.WaitForTurnAsync(CancellationToken.None);
        await dialogFactory.NotifyAsync(Localizer.GetString(label), CancellationToken.None, detail);
    }

    private void Release()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _start);
        _quitSubscription.Disposable = null;
        try
        {
            MultiGameManager?.Release();
        }
        catch (Exception error)
        {
            App.Log.Error($"The game has not ended cleanly: {error}");
        }
        if (_launcher != null)
        {
            // The next world may start before this one is destroyed. Then it has already set its own sky and light, which must stay.
            _launcher.Active = false;
            _launcher.Destroy();
        }
        LiveGame = null;
        MultiGameManager = null;
        _launcher = null;
        _hasShownVersionNotice = false;
        _unLoader.UnloadAll();
    }
}
