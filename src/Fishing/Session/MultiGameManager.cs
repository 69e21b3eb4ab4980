namespace Tesmira.Fishing;

/// <summary>Starts the fishing game in a live, and ends all that it has begun.</summary>
public sealed class MultiGameManager(
    Container container,
    MultiGameService multiGameService,
    MultiGameClientService clientService,
    MultiGameResourceManager resourceManager,
    MatchManager matchManager,
    SynchronizeCommunicator communicator,
    LiveService liveService,
    VodoResourceManager vodoResourceManager,
    SoundManager soundManager,
    SynchronizedViewManager viewManager,
    SplashPresenter splashPresenter,
    AppFeatures app
) : IMultiGameManager
{
    private readonly Subject<Unit> _onQuit = new();
    private readonly CancellationTokenSource _end = new();
    private LiveGamingMedia _media = new();
    private GameSession? _session;

    public Observable<Unit> OnQuit => _onQuit;
    public bool HasStage => _session is not null;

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

    /// <summary>A failed start ends the game, and the user is told.</summary>
    private async Task Run(Func<Task> start)
    {
        try
        {
            await start();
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
        app.KeepInterfaceVisible(cancel);
        // Loads in the background while the relay responds.
        var loading = resourceManager.LoadAssetAsync<ObjectTemplate>(game.ServiceName, "Prefabs/VodoBase.prefab", cancel);
        await GameLocalizer.Initialize(game.ServiceName, resourceManager, ["en", "ja"], cancel);
        // Shown before the relay responds, which may take a while.
        splashPresenter.InitializeSplash(_media.MediaId);
        await communicator.Initiallize(game, _media.OwnerStreamer.PumloId, [.. liveService.CollabUsers], cancel);
        cancel.ThrowIfCancellationRequested();
        communicator.ReleaseFunc = Release;
        viewManager.Init();
        vodoResourceManager.OnError = ForceEndGame;
        soundManager.ServiceName = game.ServiceName;
        vodoResourceManager.ServiceName = game.ServiceName;

        var template = await loading;
        cancel.ThrowIfCancellationRequested();
        if (resourceManager.InstantiatePrefab(template) == null)
            throw new InvalidOperationException("The fishing game is incomplete.");
        // Its services use what stands on the stage, so they are made only now.
        _session = container.Construct<GameSession>();
        _session.Open(game, _media.OwnerStreamer.Nickname, ForceEndGame, SignIn, cancel);
        await _session.SignIn(cancel);
    }

    private void SignIn() => Run(() => _session!.SignIn(_end.Token)).Forget();

    private void EndSession()
    {
        viewManager.Dispose();
        _session?.End();
        matchManager.End();
        matchManager.Dispose();
        clientService.Close();
        resourceManager.Dispose();
        communicator.Dispose();
    }
}
