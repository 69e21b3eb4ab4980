namespace Tesmira.Fishing;

/// <summary>Starts the fishing game in a live, and ends all that it has begun.</summary>
public sealed class MultiGameManager(
    MultiGameService multiGameService,
    MultiGameClientService clientService,
    MultiGameResourceManager resourceManager,
    MatchManager matchManager,
    SynchronizeCommunicator communicator,
    LiveService liveService,
    UserAvatarService userAvatarService,
    VodoResourceManager vodoResourceManager,
    SoundManager soundManager,
    PlayerManager playerManager,
    SynchronizedViewManager viewManager,
    SplashPresenter splashPresenter,
    GameServers servers,
    AppFeatures app
) : IMultiGameManager
{
    private readonly Subject<Unit> _onQuit = new();
    private readonly CancellationTokenSource _end = new();
    private LiveGamingMedia _media = new();
    private VodoBaseManager? _vodoBase;
    private bool _isHeldByMaintenance;

    public Observable<Unit> OnQuit => _onQuit;

    public void Start(LiveGamingMedia media, LiveGame game)
    {
        _media = media;
        Run(() => StartAsync(game, _end.Token)).Forget();
    }

    public void ForceEndGame()
    {
        if (!_end.IsCancellationRequested)
            multiGameService.StopMultiGame(forceQuit: false);
    }

    public void Release()
    {
        if (_end.IsCancellationRequested)
            return;
        try
        {
            // Cancelling runs callbacks synchronously, and one that throws must not prevent the rest of the clean-up.
            _end.Cancel();
            EndSession();
        }
        finally
        {
            app.Restore();
            soundManager.StopBGM();
            soundManager.Dispose();
        }
    }

    /// <summary>
    /// A failed start ends the game, and the user is told. During a maintenance it waits behind the maintenance dialog instead, if the server's
    /// response has opened one: a server that is merely unavailable announces no maintenance.
    /// </summary>
    private async Task Run(Func<Task> start)
    {
        try
        {
            await start();
        }
        catch (InMaintenanceException) when (servers.IsInMaintenance)
        {
            _isHeldByMaintenance = true;
        }
        catch (Exception error)
        {
            if (!_end.IsCancellationRequested)
                _onQuit.OnCompleted(error);
        }
    }

    private async Task StartAsync(LiveGame game, CancellationToken cancel)
    {
        app.PauseGifts(cancel);
        // Loads in the background while the relay responds.
        var loading = resourceManager.LoadAssetAsync<ObjectTemplate>(game.ServiceName, "Prefabs/VodoBase.prefab", cancel);
        await GameLocalizer.Initialize(game.ServiceName, resourceManager, ["en", "ja"], cancel);
        // Shown before the relay responds, which may take a while.
        splashPresenter.InitializeSplash();
        await communicator.Initiallize(game, _media.OwnerStreamer.PumloId, [.. liveService.CollabUsers], cancel);
        cancel.ThrowIfCancellationRequested();
        communicator.ReleaseFunc = Release;
        viewManager.Init();
        vodoResourceManager.OnError = ForceEndGame;
        soundManager.ServiceName = game.ServiceName;
        vodoResourceManager.ServiceName = game.ServiceName;

        var template = await loading;
        cancel.ThrowIfCancellationRequested();
        var vodoBase = resourceManager.InstantiatePrefab(template);
        _vodoBase = vodoBase != null ? vodoBase.Require<VodoBaseManager>() : throw new InvalidOperationException("The fishing game is incomplete.");
        _vodoBase.EndGameCallBack = ForceEndGame;
        _vodoBase.SetMaintenancePreProcessor(servers.Open(game, ForceEndGame, ResumeStart, cancel));
        await SignInAsync(cancel);
    }

    private async Task SignInAsync(CancellationToken cancel)
    {
        await servers.SignIn(cancel);
        app.PauseAvatars();
        playerManager.HostNickName = _media.OwnerStreamer.Nickname;
        await _vodoBase!.Initialize();
        cancel.ThrowIfCancellationRequested();
        app.SetMainCamera(_vodoBase.VodoCamera);
    }

    private void ResumeStart()
    {
        if (!_isHeldByMaintenance)
            return;
        _isHeldByMaintenance = false;
        Run(() => SignInAsync(_end.Token)).Forget();
    }

    private void EndSession()
    {
        if (playerManager.GetSelfVodoPlayer() is { } self)
        {
            if (playerManager.IsOwner && self.MatchStatus == MatchStatus.Exist)
                servers.ReportMatchResult(playerManager.GetGameIdentifier()).Forget();
            if (!playerManager.IsAudience)
                userAvatarService.RefreshAsync(CancellationToken.None).Forget();
        }
        viewManager.Dispose();
        if (_vodoBase != null)
        {
            _vodoBase.Release();
            // Components that haven't started yet must not do so any more: their services are about to end.
            _vodoBase.Owner.Active = false;
            _vodoBase.Owner.Destroy();
        }
        matchManager.End();
        matchManager.Dispose();
        servers.Dispose();
        clientService.Close();
        resourceManager.Dispose();
        communicator.Dispose();
        playerManager.Dispose();
    }
}
