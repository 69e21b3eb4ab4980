namespace Tesmira.Features;

/// <summary>The room as a game of the live: the way in and out, and back after another game.</summary>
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
        new RoomButtons(bar.Owner, bar.RoomBuildButton, bar.CloseRoomBuild, bar.RoomItemButton, bar.RoomGachaButton, bar.RoomTrashButton).Connect(
            roomService,
            dialogFactory
        );
        Disposable
            .Combine(
                bar.OnRoomBuildButtonTapped.Subscribe(_ => roomService.IsBuildMode.Value = true),
                bar.OnRoomButtonTapped.Do(_ => eventLogger.Log(EventLogs.StreamingRoom)).Subscribe(_ => SelectRoomAsync().Forget()),
                bar.OnNormalStreamingButtonTapped.Subscribe(_ => LeaveRoom()),
                // The room has made way for a game that did not begin.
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

    /// <summary>Before the window ends its game: a room that is left while it loads has not failed.</summary>
    public void Dispose() => _subscriptions.Dispose();

    /// <summary>A live that was in the room goes back there when another game ends. So does one that has just begun.</summary>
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

    /// <summary>The game before the room may quit only after the live has gone on to the room. That is no failure.</summary>
    private bool HasRoomFailed(LiveGame? quit) =>
        quit is null or { ServiceName: RoomService.ServiceName }
        && roomService.IsRunningInLive.CurrentValue
        && roomService.ShouldShowSplash.CurrentValue
        && liveService.IsOnAir;

    private async Task SelectRoomAsync()
    {
        var playing = liveService.PlayingLiveGameId;
        await roomService.FetchRoomLiveGameAsync(refresh: false, _windowLifetime);
        // The owner may have begun another game meanwhile. The room comes after it.
        if (liveService.PlayingLiveGameId != 0 && liveService.PlayingLiveGameId != playing)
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
        // A world that has quit by itself is ended like any other game.
        if (games.IsOwner && multiGameService.IsActive.CurrentValue)
            LeaveRoom();
    }

    private async Task CheckRoomAsync(LiveButtons buttons)
    {
        // Nobody on air has asked for this, so nobody reads that it fails.
        while (
            roomService.RoomLiveGame is null
            && (await NetworkUtil.RetryAFewTimesAsync(roomService.TryFetchRoomLiveGameAsync, errorHandler, _windowLifetime)).Result is null
        )
            await App.Frame.Delay(RoomEnabledFetchIntervalInSeconds, _windowLifetime);
        buttons.Update();
    }
}
