namespace Tesmira.Features;

/// <summary>Has the servers start and end the live's game: one at a time, while the owner waits.</summary>
public sealed class LiveGameSelection(
    LiveService liveService,
    MultiGameService multiGameService,
    RoomService roomService,
    MediaRepository mediaRepository,
    LiveCollab liveCollab,
    LiveGameImageUpload imageUpload,
    LiveGameTitle title,
    LoadingManager loadingManager,
    ErrorHandler errorHandler,
    AppDataHolder appDataHolder,
    NativePluginBroadcaster nativePluginBroadcaster
)
{
    private readonly AsyncLock _selecting = new();
    private readonly BooleanCounter _ending = new();

    /// <summary>Holds the loading cover during a web game, until the host has closed its page.</summary>
    private readonly SerialDisposable _webGameHold = new();
    private LiveWindowLiveGameView _view = null!;

    /// <summary>Counts the requests to start or end a game. A response is ignored if another request was sent after it.</summary>
    private int _requests;

    public bool IsSelecting => _selecting.IsTaken;

    /// <summary>The game that the owner has chosen, until it starts.</summary>
    public LiveGameForPrepare? Selected { get; private set; }

    /// <summary>Whether the running game's end is on its way.</summary>
    public bool IsEnding => _ending.Value.CurrentValue;

    /// <summary>The request to end the game failed. The owner can then end the live instead, and its game with it.</summary>
    public bool HasEndFailed { get; set; }

    /// <summary>Only the live's owner decides on its games.</summary>
    public bool IsOwner => liveService.MediaOwnerPumloId.Value == appDataHolder.PumloId;

    public void Initialize(LiveWindowLiveGameView view, CancellationToken windowLifetime)
    {
        _view = view;
        HasEndFailed = false;
        title.Initialize(windowLifetime);
        nativePluginBroadcaster
            .LiveGameWebView.Where(static isOpen => !isOpen)
            .Subscribe(_ => _webGameHold.Disposable = null)
            .RegisterTo(windowLifetime);
        windowLifetime.Register(() => _webGameHold.Disposable = null);
    }

    /// <summary>Replaces the running game. Returns false if the server didn't start the new one, or if a selection is already running.</summary>
    public Task<bool> SelectLiveGameAsync(LiveGameForPrepare game, CancellationToken cancel) =>
        _selecting.TryGetAsync(turn => ReplaceAsync(game, turn), cancel);

    public async Task LiveGameEndAsync(CancellationToken cancel)
    {
        using var ending = _ending.Increment();
        var request = ++_requests;
        var ended = await WhileLoadingAsync(mediaRepository.LiveGameEndAsync(liveService.MediaId.Value, cancel));
        if (request != _requests)
            return;
        HasEndFailed = !errorHandler.Accepts(ended);
        if (!HasEndFailed)
            Play(new LiveGame());
    }

    private async Task<bool> ReplaceAsync(LiveGameForPrepare game, CancellationToken cancel)
    {
        Selected = game;
        roomService.WillRoomStart.Value = game.GameId == roomService.RoomLiveGame?.GameId;
        try
        {
            if (liveService.PlayingLiveGameId > 0)
                await LiveGameEndAsync(cancel);
            var collab = await WhileLoadingAsync(liveCollab.UpdateCollabDataAsync(cancel));
            return await errorHandler.AcceptsAsync(collab, cancel) && await StartAsync(game, cancel);
        }
        finally
        {
            Selected = null;
            roomService.WillRoomStart.Value = false;
        }
    }

    private async Task<bool> StartAsync(LiveGameForPrepare game, CancellationToken cancel)
    {
        _view.LiveGameListDialogView.Hide();
        try
        {
            await imageUpload.RunAsync(game, _view, cancel);
            using var waiting = loadingManager.Hold();
            if (await PrepareLiveGameAsync(game, cancel) is not { } started)
                return false;
            Play(started);
            if (started.Type != LiveGameType.VantorMulti)
                _webGameHold.Disposable = loadingManager.Hold();
            return true;
        }
        finally
        {
            _view.HideImageUploadCover();
        }
    }

    private async Task<LiveGame?> PrepareLiveGameAsync(LiveGameForPrepare game, CancellationToken cancel)
    {
        if (multiGameService.IsActive.CurrentValue || liveService.OnAirMedia is not { } media)
            return null;
        var request = ++_requests;
        var started = await mediaRepository.LiveGameStartAsync(media.MediaId, game.GameId, cancel);
        // A status may have started the game before this response came, and the owner may have ended it since.
        if (request != _requests)
            return null;
        // The live may have ended meanwhile. Its game must not start in the next live.
        return errorHandler.Accepts(started) && liveService.MediaId.Value == media.MediaId ? started.Result.LiveGame : null;
    }

    /// <summary>Switches to the game. The next two statuses with another one are ignored: they may be older, and would undo the change.</summary>
    private void Play(LiveGame game)
    {
        HasEndFailed = false;
        liveService.SetPlayingLiveGame(game);
        liveService.IgnoreNextSetPlayingLiveGame();
    }

    private async Task<T> WhileLoadingAsync<T>(Task<T> work)
    {
        using var waiting = loadingManager.Hold();
        return await work;
    }
}
