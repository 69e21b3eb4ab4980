namespace Tesmira.Features;

/// <summary>Enters and leaves the room, which runs as a game of the live, and returns to it after another game.</summary>
public sealed class LiveRoomEntry(
    LiveGameSelection games,
    RoomService roomService,
    MultiGameService multiGameService,
    LiveService liveService,
    SarnetMotionSyncService stream,
    DialogFactory dialogFactory,
    ErrorHandler errorHandler,
    EventLogger eventLogger
) : IDisposable
{
    private const float RoomEnabledFetchIntervalInSeconds = 60;

    private readonly CompositeDisposable _subscriptions = [];
    private CancellationToken _windowLifetime;

    public void Initialize(LiveGameUiToolKitView bar, LiveButtons buttons, CancellationToken windowLifetime)
    {
        _windowLifetime = windowLifetime;
        new RoomButtons(bar.Owner, bar.RoomBuildButton, bar.CloseRoomBuild, bar.RoomItemButton, bar.RoomGachaButton, bar.RoomTrashButton)
        {
            Menu = (bar.RoomBuildLargeButton, bar.ExtraButton),
        }.Connect(roomService, dialogFactory);
        Disposable
            .Combine(
                bar.OnRoomBuildButtonTapped.Subscribe(_ => roomService.IsBuildMode.Value = true),
                bar.OnRoomButtonTapped.Do(_ => eventLogger.Log(EventLogs.StreamingRoom)).Subscribe(_ => SelectRoomAsync().Forget()),
                bar.OnNormalStreamingButtonTapped.Subscribe(_ => LeaveRoom()),
                // Returns to the room if it was left for a game that then didn't start.
                App.Frame.Watch(() => games.IsSelecting)
                    .Skip(1)
                    .Where(isSelecting => !isSelecting && liveService is { IsOnAir: true, PlayingLiveGameId: 0 })
                    .Subscribe(_ => ReselectRoomLiveGameIfNeeded()),
                multiGameService.OnQuit.Where(HasRoomFailed).Subscribe(_ => roomService.NotifyRoomFailed()),
                roomService.OnRoomFailed.Subscribe(_ => OnRoomFailed())
            )
            .AddTo(_subscriptions);
        if (!stream.IsViewer)
            CheckRoomAsync(buttons).Forget();
    }

    /// <summary>Call it before the window stops its game: otherwise a room that is left while it loads would count as failed.</summary>
    public void Dispose() => _subscriptions.Dispose();

    /// <summary>Returns to the room if the live was there before another game. Also opens it at the start of a live that is to be there.</summary>
    public void ReselectRoomLiveGameIfNeeded()
    {
        if (
            !games.IsOwner
            || games.IsSelecting
            || liveService.WillStopLive.Value
            || liveService.AutoStartLiveGame is not null
            || !roomService.WasRoomStreaming
        )
            return;
        roomService.WasRoomStreaming = false;
        SelectRoomAsync().Forget();
    }

    /// <summary>Whether this quit means that the room couldn't load. The game before the room may quit late: that is no failure.</summary>
    private bool HasRoomFailed(LiveGame? quit) =>
        quit is null or { ServiceName: RoomService.ServiceName }
        && roomService.IsRunningInLive.CurrentValue
        && roomService.ShouldShowSplash.CurrentValue
        && liveService.IsOnAir;

    private async Task SelectRoomAsync()
    {
        var previousGameId = liveService.PlayingLiveGameId;
        await roomService.FetchRoomLiveGameAsync(refresh: false, _windowLifetime);
        // If the owner has started another game meanwhile, the room opens after that game.
        if (liveService.PlayingLiveGameId != 0 && liveService.PlayingLiveGameId != previousGameId)
            roomService.WasRoomStreaming = true;
        else if (roomService.RoomLiveGame is { } room)
            await games.SelectLiveGameAsync(room, _windowLifetime);
    }

    private void LeaveRoom()
    {
        roomService.WasRoomStreaming = false;
        games.LiveGameEndAsync(_windowLifetime).Forget();
    }

    private void OnRoomFailed()
    {
        dialogFactory.MakeNoticeDialog().ShowDialog(Localizer.GetString(Label.RoomLoadingFailed));
        roomService.WasRoomStreaming = false;
        // Only while the room's world is still running. If it has quit, the live's game is ended as after any other quit.
        if (games.IsOwner && multiGameService.IsActive.CurrentValue)
            LeaveRoom();
    }

    private async Task CheckRoomAsync(LiveButtons buttons)
    {
        // Runs in the background, so the user isn't shown its failures.
        while (
            roomService.RoomLiveGame is null
            && (await NetworkUtil.RetryAFewTimesAsync(roomService.TryFetchRoomLiveGameAsync, errorHandler, _windowLifetime)).Result is null
        )
            await App.Frame.Delay(RoomEnabledFetchIntervalInSeconds, _windowLifetime);
        buttons.Update();
    }
}
