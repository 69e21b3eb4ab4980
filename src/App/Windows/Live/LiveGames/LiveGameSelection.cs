namespace Tesmira.Features;

/// <summary>Has the servers start and end the live's game: one at a time, while the owner waits.</summary>
public sealed class LiveGameSelection(
    LiveService liveService,
    MultiGameService multiGameService,
    RoomService roomService,
    MediaRepository mediaRepository,
    LiveCollab liveCollab,
    LiveGameImageUpload imageUpload,
    LoadingManager loadingManager,
    ErrorHandler errorHandler,
    AppDataHolder appDataHolder
)
{
    private LiveWindowLiveGameView _view = null!;

    public bool IsSelecting { get; private set; }

    /// <summary>Only the live's owner decides on its games.</summary>
    public bool IsOwner => liveService.MediaOwnerPumloId.Value == appDataHolder.PumloId;

    public void Initialize(LiveWindowLiveGameView view) => _view = view;

    /// <summary>Replaces the playing game, and tells whether the server has started the new one. A choice during another is dropped.</summary>
    public async Task<bool> SelectLiveGameAsync(LiveGameForPrepare game, CancellationToken cancel)
    {
        cancel.ThrowIfCancellationRequested();
        if (IsSelecting)
            return false;
        IsSelecting = true;
        roomService.WillRoomStart.Value = game.GameId == roomService.RoomLiveGame?.GameId;
        try
        {
            if (liveService.PlayingLiveGameId > 0)
                await LiveGameEndAsync(cancel);
            var collab = await WhileLoadingAsync(liveCollab.UpdateCollabDataAsync(cancel));
            if (collab.Ok)
                return await StartAsync(game, cancel);
            await errorHandler.ThrowError(collab.Error).WaitAsync(cancel);
            return false;
        }
        finally
        {
            roomService.WillRoomStart.Value = false;
            IsSelecting = false;
        }
    }

    public async Task LiveGameEndAsync(CancellationToken cancel)
    {
        var ended = await WhileLoadingAsync(mediaRepository.LiveGameEndAsync(liveService.MediaId.Value, cancel));
        if (ended.Ok)
            Play(new LiveGame());
        else
            errorHandler.ThrowError(ended.Error);
    }

    private async Task<bool> StartAsync(LiveGameForPrepare game, CancellationToken cancel)
    {
        LiveGame? started = null;
        loadingManager.SetLoading(true);
        _view.LiveGameListDialogView.Hide();
        try
        {
            await imageUpload.RunAsync(game, _view, cancel);
            started = await PrepareLiveGameAsync(game, cancel);
            if (started is null)
                return false;
            Play(started);
            return true;
        }
        finally
        {
            _view.HideImageUploadCover();
            // Behind a web game it stays until the host's page is gone.
            loadingManager.SetLoading(started is { Type: not LiveGameType.VantorMulti });
        }
    }

    private async Task<LiveGame?> PrepareLiveGameAsync(LiveGameForPrepare game, CancellationToken cancel)
    {
        if (multiGameService.IsActive.CurrentValue || liveService.OnAirMedia is not { } media)
            return null;
        var started = await mediaRepository.LiveGameStartAsync(media.MediaId, game.GameId, cancel);
        errorHandler.ThrowError(started);
        return started.Ok ? started.Result.LiveGame : null;
    }

    /// <summary>A status that is already on its way must not undo the change.</summary>
    private void Play(LiveGame game)
    {
        liveService.SetPlayingLiveGame(game);
        liveService.IgnoreNextSetPlayingLiveGame();
    }

    private async Task<T> WhileLoadingAsync<T>(Task<T> work)
    {
        loadingManager.SetLoading(true);
        try
        {
            return await work;
        }
        finally
        {
            loadingManager.SetLoading(false);
        }
    }
}
