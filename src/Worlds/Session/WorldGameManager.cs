/*
 * Takes a world from loading to its running state and back down. Start creates the context,
 * subscribes to connection results and connects; the first good result leads through OnConnect to
 * SetupRunnerAsync, which begins a match or waits for the last phase and then initializes the
 * runner. Helpers may be set at any time: they are kept in fields and passed on once the context
 * exists. Later connections leave the runner alone, and Release tears everything down.
 */
using System.Text.Json;

namespace Tesmira.Worlds;

/// <summary>Starts and ends a world, whatever is in it: loads it, connects, finds its state, and hands over to its runner.</summary>
public sealed class WorldGameManager<TContext>(
    IAppPumloIdHolder user,
    IWorldLiveService liveService,
    LiveEventHelper liveEventHelper,
    MultiGameClientService client,
    MatchManager matchManager,
    MainCameraService mainCameraService,
    WorldDisposer worldDisposer,
    IWorldGameRunner<TContext> gameRunner,
    IWorldGameContextFactory<TContext> contextFactory
) : IMultiGameManager2, IMultiGameCollabHelper, IMultiGameGiftHelper, IMultiGameAvatarStageHelper
    where TContext : class, IWorldGameContext
{
    private static readonly TimeSpan MatchInterval = TimeSpan.FromSeconds(5);

    /// <summary>How long to wait for the match's last phase, which the relay sends right after the match.</summary>
    private static readonly TimeSpan PhaseGrace = TimeSpan.FromSeconds(1);

    private readonly Subject<Unit> _onQuit = new();
    /// <summary>
    /// Cancelled only at the end of Release; it bounds the start and the subscriptions made there,
    /// while _setup bounds a single attempt to set up the runner.
    /// </summary>
    private readonly CancellationTokenSource _released = new();
    private CancellationTokenSource? _setup;
    private CollabHelper? _collabHelper;
    private GiftManager? _giftManager;
    private AvatarStageController? _avatarStageController;
    private TContext? _context;
    /// <summary>
    /// Set once the setup has its phase and never cleared. From then on a new connection result
    /// can't initialize the runner again.
    /// </summary>
    private bool _isRunning;

    /// <summary>Completes with the error when the world can't start, and never otherwise: a world doesn't end by itself.</summary>
    public Observable<Unit> OnQuit => _onQuit;

    public bool HasStage => _isRunning;

    private bool IsOwner => liveService.MediaOwnerPumloId.CurrentValue == user.PumloId;

    private string[] GuestIds => [.. liveService.CollabUsers.Select(static guest => guest.PumloId)];

    public void Start(LiveGamingMedia media, LiveGame game) =>
        throw new NotSupportedException("IMultiGameManager.Start(Media,LiveGame) is not supported!");

    public void Start(SceneObject root, LiveGamingMedia media, LiveGame game) =>
        QuitOnFailureAsync(StartAsync(root, media, game, _released.Token)).Forget();

    /// <summary>
    /// Before the context exists only the field is set, and StartAsync hands it over later. Null is
    /// passed on to an existing context too, which takes the helper away again.
    /// </summary>
    public void SetCollabHelper(CollabHelper? collabHelper)
    {
        _collabHelper = collabHelper;
        _context?.SetCollabHelper(collabHelper);
    }

    public void SetGiftManager(GiftManager? giftManager)
    {
        _giftManager = giftManager;
        _context?.SetGiftManager(giftManager);
    }

    public void SetAvatarStageController(AvatarStageController? avatarStageController)
    {
        _avatarStageController = avatarStageController;
        _context?.SetAvatarStageController(avatarStageController);
    }

    /// <summary>
    /// The runner hears of the release first, before the disposer ends the services of the
    /// container that it is bound in. The client closes only after the match manager has ended.
    /// </summary>
    public void Release()
    {
        gameRunner.OnWorldRelease();
        worldDisposer.Dispose();
        CancellationTokenSourceHelper.SafeRelease(ref _setup);
        _context?.Dispose();
        matchManager.End();
        matchManager.Dispose();
        client.Close();
        _released.Cancel();
    }

    private async Task QuitOnFailureAsync(Task step)
    {
        try
        {
            await step;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            // Subscribers get the error as the end of OnQuit. Cancellation is filtered out above,
            // so a release during loading isn't reported as a failure.
            _onQuit.OnCompleted(error);
        }
    }

    private async Task StartAsync(SceneObject root, LiveGamingMedia media, LiveGame game, CancellationToken cancel)
    {
        // The context must be there before the client connects, because SetupRunnerAsync uses it
        // without a null check.
        _context = await contextFactory.CreateContextAsync(root, media, game, cancel);
        if (_collabHelper is not null)
            _context.SetCollabHelper(_collabHelper);
        if (_giftManager != null)
            _context.SetGiftManager(_giftManager);
        if (_avatarStageController != null)
            _context.SetAvatarStageController(_avatarStageController);

        matchManager.Setup();
        // Subscribed before Connect, so that the first connection result can't be missed.
        client
            .OnReceiveMessage.Where(static message => message.Type == MultiGameMessageType.SystemConnectionResult)
            .Subscribe(message => OnConnect(message.System?.ConnectionResult))
            .RegisterTo(cancel);
        client.Connect(game.WebSocketEndpoint);
        if (IsOwner)
            Observable.Interval(MatchInterval).Merge(liveEventHelper.OnCollabStatusChanged).Subscribe(_ => UpdateMatch()).RegisterTo(cancel);
    }

    private void OnConnect(SystemConnectionResult? result)
    {
        if (_isRunning)
        {
            // A relay that has restarted knows no match, and without one it keeps no state for an owner who returns.
            if (IsOwner && result is { Code: 0, Role: "" })
                matchManager.Begin(user.PumloId, GuestIds);
            return;
        }
        // A connection that comes back before the runner has started begins the setup anew under a
        // new token. A null result or a code other than 0 starts nothing, and the world waits for
        // the next result.
        var cancel = CancellationTokenSourceHelper.Recreate(ref _setup);
        if (result is { Code: 0 })
            QuitOnFailureAsync(SetupRunnerAsync(isMatchAlreadyStarted: !string.IsNullOrEmpty(result.Role), cancel)).Forget();
    }

    private async Task SetupRunnerAsync(bool isMatchAlreadyStarted, CancellationToken cancel)
    {
        // Read once, so that the way to the phase and the runner's role agree even if the live's
        // owner changes during the wait.
        var isOwner = IsOwner;
        // An owner without a match begins one and has no earlier phase. With a match already
        // started, an owner takes the first phase received, or null one second after the match
        // arrives. Anyone else waits for a phase without a time limit, until cancelled.
        var prevGamePhase = await (isOwner && !isMatchAlreadyStarted ? BeginMatchAsync(cancel) : WaitForPhaseAsync(isOwner, cancel));
        mainCameraService.NotifySceneChange();
        _isRunning = true;
        gameRunner.Initialize(isOwner, _context!, prevGamePhase);
    }

    private async Task<JsonElement?> BeginMatchAsync(CancellationToken cancel)
    {
        // Listens before the first request goes out, and completes at once if a match is already
        // known.
        var matched = matchManager.Match.WhereNotNull().FirstAsync(cancel);
        // Asks immediately and then every five seconds, with the guests of that moment, until the
        // method is left by a match or by cancellation.
        using var asking = Observable.Timer(TimeSpan.Zero, MatchInterval).Subscribe(_ => matchManager.Begin(user.PumloId, GuestIds));
        await matched;
        return null;
    }

    /// <summary>Returns the last phase, or null for an owner who returns to a match that never had one.</summary>
    private Task<JsonElement?> WaitForPhaseAsync(bool isOwner, CancellationToken cancel) =>
        client
            .OnReceiveMessage.Where(static message => MultiGameUtil.IsGamePhase(message))
            .Select(static message => message.Game?.Phase)
            .Merge(matchManager.Match.Skip(1).Where(_ => isOwner).Delay(PhaseGrace).Select(static _ => (JsonElement?)null))
            .FirstAsync(cancel);

    private void UpdateMatch()
    {
        // Compared as sets, so order and duplicates don't count: members a, b against guests b, a
        // send nothing, against guests b, c they send a request. It is repeated at each interval
        // until the match shows the same users.
        if (
            matchManager.Match.CurrentValue is { } match
            && !(match.Members ?? []).Select(static member => member.PumloId).ToHashSet().SetEquals(GuestIds)
        )
            client.SendSystemMatchMemberUpdateRequest(match.Id, GuestIds);
    }
}
