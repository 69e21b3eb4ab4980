/*
 * Keeps this device's game in line with the one the live is playing, and passes the owner's wishes
 * on to the server. Taps, native events, quits and world switches become calls to
 * LiveGameSelection. Its result reaches this class through liveService.PlayingLiveGame, whose
 * handler resets the controls, stops the old game and starts the new one. Initialize must run
 * before anything else, since it sets the view and prepares the helpers that the handlers use;
 * Dispose undoes it in a fixed order.
 */
using System.Text.Json;

namespace Tesmira.Features;

/// <summary>The games of a live. Its owner has the server start and end one; every device runs what the live is playing.</summary>
public sealed class LiveWindowLiveGamePresenter(
    LiveGameSelection games,
    LiveButtons buttons,
    LiveRoomEntry roomEntry,
    LiveWorldControls worldControls,
    WorldMoveNotice moveNotice,
    LiveService liveService,
    MultiGameService multiGameService,
    RoomService roomService,
    CollabConfig collabConfig,
    SendStream sendStream,
    SarnetMotionSyncService stream,
    WorldSwitcher worldSwitcher,
    LiveWindowWorldUIService worldUIService,
    DialogFactory dialogFactory,
    NativeEventInputBroadcaster broadcaster,
    INativeInterfaceOutput nativeInterfaceOutput
) : IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly ReactiveProperty<LiveView.LiveType> _liveType = new();
    /// <summary>
    /// Held while a request to end the game waits for its dialog and the server, so repeated taps
    /// on the close button don't open a second dialog.
    /// </summary>
    private readonly AsyncLock _ending = new();
    private LiveWindowLiveGameView _view = null!;
    /// <summary>
    /// Null before the first status, which therefore counts as a change even if no game is playing.
    /// </summary>
    private int? _lastGameId;

    public ReadOnlyReactiveProperty<LiveView.LiveType> LiveType => _liveType;

    public Observable<Unit> OnShouldShowAudienceSettingView => worldUIService.OnShouldShowWorldSetting;

    public bool IsAvailableLiveGame =>
        !collabConfig.IsAprilFoolCollabNum(liveService.CollabSettingNum.Value) && liveService.IsAvailableLiveGame.Value;

    public void Initialize(LiveGameUiToolKitView bar, LiveWindowLiveGameView view, Observable<Unit> onCloseLiveGame, CancellationToken cancel)
    {
        _view = view;
        games.Initialize(view, cancel);
        buttons.Initialize(bar, view.SelfTimer, cancel);
        worldControls.Initialize(bar, view, buttons, cancel);
        roomEntry.Initialize(bar, buttons, cancel);
        moveNotice.Initialize(cancel);
        bar.OnLiveGameButtonTapped.Subscribe(_ => ShowLiveGameList()).AddTo(_subscriptions);
        onCloseLiveGame.Subscribe(_ => _ending.TryRunAsync(RequestLiveGameEndAsync, cancel).Forget()).AddTo(_subscriptions);
        // The native list returns the chosen game as JSON. Text that can't be read becomes null in
        // Read and is dropped, so the running game goes on.
        broadcaster
            .NativeEventInputLiveGame.Where(static input => input.EventAction == NativeEventInput.Action.Select)
            .Select(static input => Read(input.Param.GetValueOrDefault("json") as string))
            .WhereNotNull()
            .Subscribe(game => ChooseAsync(game, cancel).Forget())
            .AddTo(_subscriptions);
        // Closing the native game view ends the game without a dialog. Ownership and being on air
        // are checked when the event comes, not when the window opens.
        broadcaster
            .NativeEventInputLiveGameView.Where(input => input.EventAction == NativeEventInput.Action.Closed && games.IsOwner && liveService.IsOnAir)
            .Subscribe(_ => games.LiveGameEndAsync(cancel).Forget())
            .AddTo(_subscriptions);
        multiGameService.OnQuit.Where(MustEndAfter).Subscribe(_ => games.LiveGameEndAsync(cancel).Forget()).AddTo(_subscriptions);
        // Subscribed only after the view is set and the helpers are initialised, because the
        // handler uses the view, the world controls and the room entry.
        liveService.PlayingLiveGame.Subscribe(ProcessLiveGamePlayingStatusChange).AddTo(_subscriptions);
        worldSwitcher.SetSwitchWorldFunc(
            async (world, token) =>
            {
                // Either token cancels the switch: the caller's own, or the one that ends with the
                // window.
                using var linked = CancellationTokenSource.CreateLinkedTokenSource(token, cancel);
                // A world's script runs on the device of the user who triggered it, but only the live's owner can switch worlds.
                return games.IsOwner && await games.SelectLiveGameAsync(world, linked.Token);
            }
        );

        // Taken out of the service so that it is used once, even if the check below rejects it. It
        // also has to be cleared because the room entry doesn't return to the room while it is
        // set.
        var chosen = liveService.AutoStartLiveGame;
        liveService.AutoStartLiveGame = null;
        // Only a game that one person can play starts by itself, and only if the live has none
        // yet. A chosen game with a MinMember of 2 is forgotten.
        if (chosen is { GameId: > 0, MinMember: 1 } && liveService.PlayingLiveGameId == 0)
            games.SelectLiveGameAsync(chosen, cancel).Forget();
    }

    /// <summary>Also stops the running game, which mustn't outlive the window.</summary>
    public void Dispose()
    {
        // The subscriptions go first, so that the quit caused by StopMultiGame below isn't taken
        // for one after which the server must end the live's game.
        _subscriptions.Dispose();
        roomEntry.Dispose();
        worldSwitcher.SetSwitchWorldFunc(null);
        multiGameService.StopMultiGame(forceQuit: false);
    }

    private static LiveGameForPrepare? Read(string? json)
    {
        try
        {
            return ServerJson.Read<LiveGameForPrepare>(json ?? "");
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private void ShowLiveGameList()
    {
        // The tap is logged even if games aren't available; only the list depends on that.
        nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentLiveGameIcon());
        if (IsAvailableLiveGame)
            nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeLiveGameListViewOpenEvent());
    }

    /// <summary>
    /// Runs for each status, also when the game is the same as before. The room is reset only when
    /// the id has changed, so a repeated status doesn't disturb a room that is running.
    /// </summary>
    private void ProcessLiveGamePlayingStatusChange(LiveGame? game)
    {
        var isRoom = game?.ServiceName == RoomService.ServiceName;
        if (_lastGameId != liveService.PlayingLiveGameId)
            roomService.Reset();
        _lastGameId = liveService.PlayingLiveGameId;
        worldControls.Reset(isRoom);
        if (LiveGame.IsEmpty(game))
            _view.ChangeCommentShowingStatus(true);
        if (!stream.IsViewer)
        {
            var uiType = LiveGame.IsEmpty(game) ? LiveGameUiType.Default : game.UiType;
            _view.SetShowingLiveGameUiLayer(uiType == LiveGameUiType.UiType1);
            // The room doesn't count as a world here: a game with UiType2 gives World, but the
            // room with the same type gives Default. Viewers skip this block, so their value stays
            // as it was.
            _liveType.Value = uiType == LiveGameUiType.UiType2 && !isRoom ? LiveView.LiveType.World : LiveView.LiveType.Default;
        }
        StartOrStopLiveGame(game);
        // Only after the old game was stopped, because no game starts while another is running.
        if (LiveGame.IsEmpty(game))
            roomEntry.ReselectRoomLiveGameIfNeeded();
    }

    private void StartOrStopLiveGame(LiveGame? game)
    {
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeWorldSetInfoUrlEvent(""));
        // A running game is stopped only if its id differs from the live's. A repeated status for
        // game 5 leaves game 5 running, while a change to game 7 or to none stops it.
        if (multiGameService.LiveGame is { } running && running.GameId != liveService.PlayingLiveGameId)
            multiGameService.StopMultiGame(forceQuit: false);
        // Comes after the stop, so an old game ends even when there is nothing to start or the
        // live isn't on air.
        if (LiveGame.IsEmpty(game) || LiveGamingMedia.From(liveService.OnAirMedia) is not { } media)
            return;
        // The two types take different ways: one runs in this device's multiplayer service, the
        // other is started through the send stream by its address. Other types start nothing here.
        if (game.Type == LiveGameType.VantorMulti)
            multiGameService.StartMultiGame(media, game);
        else if (game.Type == LiveGameType.WebMulti)
            sendStream.StartLiveGame(game.Url, game.Type);
    }

    /// <summary>Whether the server must end the live's game because this one has quit.</summary>
    private bool MustEndAfter(LiveGame? quit) =>
        games.IsOwner && liveService is { OnAirMedia: not null, WillStopLive.Value: false, PlayingLiveGameId: > 0 } && !liveService.HasReplaced(quit);

    /// <summary>Another game ends the running one for all who play it. Asks first if they would lose something, and its end isn't already on the way.</summary>
    private async Task ChooseAsync(LiveGameForPrepare game, CancellationToken cancel)
    {
        // The conditions are tried in order, and the dialog opens only if the first three are
        // false: the running game has progress to lose, isn't the room, and isn't already ending.
        // If the user then declines, nothing is selected.
        if (
            multiGameService.MultiGameManager is not { HasProgress: true }
            || multiGameService.IsRoom
            || games.IsEnding
            || await ConfirmEndAsync(cancel, game)
        )
            await games.SelectLiveGameAsync(game, cancel);
    }

    private async Task RequestLiveGameEndAsync(CancellationToken cancel)
    {
        // Remembered before the dialog opens. If game 5 was running and the live has moved on to
        // game 8 by the time the user agrees, the ids differ and game 8 goes on.
        var endingGameId = liveService.PlayingLiveGameId;
        // If the game ended while the dialog was open, the live may be back in the room, which must not be ended.
        if (await ConfirmEndAsync(cancel) && liveService.PlayingLiveGameId == endingGameId)
            await games.LiveGameEndAsync(cancel);
    }

    /// <param name="next">The game that follows; it may be the same.</param>
    private Task<bool> ConfirmEndAsync(CancellationToken cancel, LiveGameForPrepare? next = null) =>
        multiGameService is not { IsWorld: true, LiveGame: { } world } ? dialogFactory.ConfirmGameEndAsync(cancel)
        : next is null || next.GameId == world.GameId ? dialogFactory.ConfirmWorldExitAsync(world.Name, cancel)
        : dialogFactory.ConfirmWorldChangeAsync(world.Name, next.Name, cancel);
}
