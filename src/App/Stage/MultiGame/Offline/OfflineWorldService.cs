/*
 * Loads a world's launcher from its bundle, starts the world and tears it down again. StartAsync
 * first stops what runs, raises IsActive, waits until the stage has called the setters, and then
 * loads and launches. Whatever has to be undone goes onto _releases as an action, which Release
 * pops and runs. LiveGame is set only after a world has started, so StartAsync and Stop both read
 * it as the mark of success.
 */
namespace Tesmira.Features;

/// <summary>Runs a world on this device alone, without a live and without the relay.</summary>
public sealed class OfflineWorldService(
    Container container,
    OfflineWorldStatus status,
    OfflineWorldLiveService live,
    ArgumentsTransitionToWorld arguments
) : IMultiGameService, IDisposable
{
    private readonly Subject<Unit> _onFailed = new();

    /// <summary>The actions that release what the running world holds, the newest first.</summary>
    private readonly Stack<Action> _releases = [];
    private CancellationTokenSource? _start;
    /// <summary>
    /// The helpers wait here until Launch, because no manager exists yet when the stage sets them.
    /// </summary>
    private CollabHelper? _collabHelper;
    private GiftManager? _giftManager;
    private AvatarStageController? _avatarStage;

    public ReadOnlyReactiveProperty<bool> IsActive => status.IsActive;
    public ReadOnlyReactiveProperty<LiveGame?> LiveGame => status.LiveGame;

    /// <summary>The world was started, but could not be loaded.</summary>
    public Observable<Unit> OnFailed => _onFailed;

    /// <summary>Binds what an offline world uses in place of the live and the websocket.</summary>
    public static void Install(Container container)
    {
        container.Bind<OfflineWorldService>().Single();
        container.Bind<OfflineWorldLiveService, IWorldLiveService>().To<OfflineWorldLiveService>().Single();
        container.Bind<IMultiGameRepository>().To<OfflineMultiGameRepository>().Single();
    }

    public void SetCollabHelper(CollabHelper collabHelper) => _collabHelper = collabHelper;

    public void SetGiftManager(GiftManager giftManager) => _giftManager = giftManager;

    /// <summary>No world needs the tracker.</summary>
    public void SetAvatarTracker(AvatarTracker avatarTracker) { }

    public void SetAvatarStageController(AvatarStageController avatarStageController) => _avatarStage = avatarStageController;

    /// <summary>Replaces the running world. False when the game has no launcher, or is no world.</summary>
    public async Task<bool> StartAsync(
        Media media,
        LiveGame liveGame,
        SceneObject root,
        IWorldInput worldInput,
        IWorldInformation worldInformation,
        IWorldUI worldUI,
        CancellationToken cancellationToken
    )
    {
        // Also turns IsActive false and drops the old helpers, so that raising it below is a
        // change which subscribers notice even when a world was running.
        Stop();
        _start = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken);
        var cancel = _start.Token;
        // When this becomes true, the stage sets the helpers.
        status.IsActive.Value = true;
        // Skips the wait if the stage has already set the helpers during the assignment above.
        if (!HasHelpers())
            await App.Frame.Until(HasHelpers, cancel);

        var unLoader = new AssetBundleMemoryUnLoader();
        _releases.Push(unLoader.UnloadAll);
        var template = await MyResources.LoadMultiGameLauncherAsync(liveGame.ServiceName, unLoader, cancel);
        // The load may finish although the start has been cancelled meanwhile; going on would
        // launch a world after its Stop.
        cancel.ThrowIfCancellationRequested();
        try
        {
            if (template != null && Launch(container.Instantiate(template, root)))
                status.LiveGame.Value = liveGame;
        }
        finally
        {
            // Still null after a missing template, an unsuitable manager or an exception in
            // Launch; then everything pushed so far is undone.
            if (status.LiveGame.Value is null)
                Release();
        }
        return status.LiveGame.Value is not null;

        bool Launch(SceneObject launcher)
        {
            _releases.Push(() => launcher.Destroy());
            var manager = launcher.Get<IMultiGameLauncher>()?.Initialize();
            // Pushed before the type check, so that a manager of another kind is released too.
            // After a full start the order of release is manager, launcher, bundles.
            _releases.Push(() => manager?.Release());
            if (manager is not IMultiGameManager2 world)
                return false;
            // Requests to quit are ignored; only the end of the stream matters, and only until the
            // start's token is cancelled.
            world.OnQuit.Subscribe(static _ => { }, OnEnded).RegisterTo(cancel);
            arguments.SetArguments(worldInput, worldInformation, worldUI);
            live.SetOnAirMedia(media);
            (world as IMultiGameCollabHelper)?.SetCollabHelper(_collabHelper!);
            (world as IMultiGameGiftHelper)?.SetGiftManager(_giftManager!);
            (world as IMultiGameAvatarStageHelper)?.SetAvatarStageController(_avatarStage!);
            world.Start(launcher, LiveGamingMedia.From(media), new() { UiType = LiveGameUiType.UiType2, ServiceName = liveGame.ServiceName });
            return true;
        }
    }

    public void Stop()
    {
        status.IsActive.Value = false;
        CancellationTokenSourceHelper.SafeRelease(ref _start);
        Release();
        // LiveGame still tells here whether a world had started, so it has to be reset after this
        // check.
        if (status.LiveGame.Value is not null)
            arguments.ClearArguments();
        _collabHelper = null;
        _giftManager = null;
        _avatarStage = null;
        status.LiveGame.Value = null;
    }

    public void Dispose() => Stop();

    /// <summary>
    /// An end without failure changes nothing here. A failure is logged and passed to OnFailed, but
    /// the world keeps its resources until Stop.
    /// </summary>
    private void OnEnded(Result end)
    {
        if (!end.IsFailure)
            return;
        App.Log.Error(end.Exception);
        _onFailed.OnNext(default);
    }

    private bool HasHelpers() => _collabHelper is not null && _giftManager != null && _avatarStage != null;

    private void Release()
    {
        // Each action leaves the stack before it runs, so a repeated call finds nothing to release
        // twice.
        while (_releases.TryPop(out var release))
            release();
    }
}
