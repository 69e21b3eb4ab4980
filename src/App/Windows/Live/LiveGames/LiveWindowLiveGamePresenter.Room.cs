/*
 * Connects the bar's room buttons to the room service and to the start and end of the live's game.
 * InitializeRoom must run first, since it stores the cancellation token that the later handlers
 * use. The comment mode is kept in a field that outlasts temporary changes by build mode and the
 * camera. WasRoomStreaming marks a room to return to: it is cleared when the owner leaves or the
 * room fails, and used up by the return itself. For the streaming side, a background loop asks for
 * the room until there is one.
 */
namespace Tesmira.Features;

// The room, which a live plays like a game. Its owner switches between talking (booth mode) and walking (world mode).
public sealed partial class LiveWindowLiveGamePresenter
{
    private const float RoomEnabledFetchIntervalInSeconds = 60;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly IEventLogger _roomEvents;

    private CancellationToken _windowLifetime;
    /// <summary>
    /// The mode that the owner has chosen, not always the one on screen: build mode and the shorts
    /// camera show world mode without changing it.
    /// </summary>
    private bool _isShowingBoothCommentInRoom;
    /// <summary>
    /// Null until the first game is handled, so that the first call of ShowRoomOf isn't skipped
    /// even when the live plays no game and the id is 0.
    /// </summary>
    private int? _lastGameId;

    private void InitializeRoom(CancellationToken cancel)
    {
        _windowLifetime = cancel;
        new RoomButtons(
            _bar.Owner,
            _bar.RoomBuildButton,
            _bar.CloseRoomBuild,
            _bar.RoomItemButton,
            _bar.RoomGachaButton,
            _bar.RoomTrashButton
        ).Connect(_roomService, dialogFactory);
        Disposable
            .Combine(
                _bar.OnRoomBuildButtonTapped.Subscribe(_ => _roomService.IsBuildMode.Value = true),
                _bar.OnRoomButtonTapped.Do(_ => _roomEvents.Log(EventLogs.StreamingRoom)).Subscribe(_ => SelectRoomLiveGameAsync().Forget()),
                _bar.OnNormalStreamingButtonTapped.Subscribe(_ => LeaveRoom()),
                _bar.OnRoomCommentSwitchToWorldButtonTapped.Subscribe(_ => ChooseCommentMode(isBooth: false)),
                _bar.OnRoomCommentSwitchToBoothButtonTapped.Subscribe(_ => ChooseCommentMode(isBooth: true)),
                _roomService.IsBuildMode.Merge(_roomService.IsInventoryUiShown).Where(_ => !stream.IsViewer).Subscribe(_ => ShowBuildMode()),
                multiGameService
                    .OnQuit.Where(_ => _roomService.IsRunningInLive.CurrentValue && _roomService.ShouldShowSplash.CurrentValue && liveService.IsOnAir)
                    .Subscribe(_ => _roomService.NotifyRoomFailed()),
                _roomService.OnRoomFailed.Subscribe(_ => OnRoomFailed())
            )
            .AddTo(_subscriptions);
        if (!stream.IsViewer)
            CheckRoomAsync(cancel).Forget();
    }

    /// <summary>
    /// Runs when build mode or the inventory changes, but not for viewers. The bar is updated in
    /// any case, the comment controls only while the room runs in the live.
    /// </summary>
    private void ShowBuildMode()
    {
        var isBuildMode = _roomService.IsBuildMode.Value;
        _bar.ShowBuildMode(isBuildMode, _roomService.IsInventoryUiShown.Value);
        if (!_roomService.IsRunningInLive.CurrentValue)
            return;
        // With booth mode chosen, entering build mode shows world mode, and leaving it brings
        // booth mode back. With world mode chosen, both steps show world mode.
        ChangeCommentUiMode(_isShowingBoothCommentInRoom && !isBuildMode);
        _bar.UpdateRoomBuildModeButtonVisibility(!isBuildMode, liveService.IsOnAir);
        // Must follow ChangeCommentUiMode, which updates the visibility of the same switch
        // buttons.
        if (isBuildMode)
            _bar.HideCommentSwitchButtons();
    }

    /// <summary>Adapts the controls to a game that is the room or is not. It comes before the game is started or stopped.</summary>
    private void ShowRoomOf(LiveGame? game)
    {
        // A repeated status for the same game stops here. Otherwise it would reset the room and
        // overwrite the owner's choice of comment mode.
        if (_lastGameId == liveService.PlayingLiveGameId)
            return;
        var isRoom = game?.ServiceName == RoomService.ServiceName;
        _lastGameId = liveService.PlayingLiveGameId;
        _isShowingBoothCommentInRoom = isRoom && !stream.IsViewer;
        _roomService.Reset();
        _view.WorldUIBridge.SetCameraToggleVisibility(!isRoom);
        _bar.UpdateRoomMode(isRoom, forceUpdate: false, liveService.IsOnAir);
        _bar.UpdateRoomBuildModeButtonVisibility(isRoom, liveService.IsOnAir);
    }

    private void ChooseCommentMode(bool isBooth)
    {
        _isShowingBoothCommentInRoom = isBooth;
        ChangeCommentUiMode(isBooth);
        _roomEvents.Log(isBooth ? EventLogs.StreamingModeButton : EventLogs.MoveModeButton);
    }

    /// <summary>
    /// Applies a mode to the comments, the world controls and the switch buttons together. It
    /// doesn't store the mode, so callers can use it for a temporary change; ChooseCommentMode
    /// stores it.
    /// </summary>
    private void ChangeCommentUiMode(bool isBooth)
    {
        if (isBooth)
            _bar.SwitchToNormalComment();
        else
            _bar.SwitchToWorldComment();
        _view.SetWorldUiUserStatus(isBooth ? LiveUserStatus.Audience : LiveUserStatus.Owner);
        _bar.UpdateCommentSwitchButtonVisibility(isBooth ? LiveGameUiToolKitView.RoomCommentMode.Booth : LiveGameUiToolKitView.RoomCommentMode.World);
    }

    private void LeaveRoom()
    {
        // Cleared before the game ends, because ReselectRoomLiveGameIfNeeded would otherwise take
        // the live straight back to the room.
        _roomService.WasRoomStreaming = false;
        LiveGameEndAsync(_windowLifetime).Forget();
    }

    private void OnRoomFailed()
    {
        dialogFactory.MakeNoticeDialog().ShowDialog(Localizer.GetString(Label.RoomLoadingFailed));
        _roomService.WasRoomStreaming = false;
        // A world that has quit by itself is ended like any other game.
        if (IsOwner && multiGameService.IsActive.CurrentValue)
            LeaveRoom();
    }

    private async Task SelectRoomLiveGameAsync()
    {
        // The room's game has to be fetched before it can be selected. If there is still none
        // afterwards, the tap has no effect.
        await _roomService.FetchRoomLiveGameAsync(refresh: false, _windowLifetime);
        if (_roomService.RoomLiveGame is { } room)
            await SelectLiveGameAsync(room, _windowLifetime);
    }

    /// <summary>A live that was in the room goes back there when another game ends. So does one that has just begun.</summary>
    private void ReselectRoomLiveGameIfNeeded()
    {
        if (!IsOwner || _isSelecting || liveService.WillStopLive.Value || liveService.AutoStartLiveGame is not null || !_roomService.WasRoomStreaming)
            return;
        // Uses up the mark before the selection starts, so one mark leads to one return at most.
        _roomService.WasRoomStreaming = false;
        SelectRoomLiveGameAsync().Forget();
    }

    /// <summary>
    /// Asks again every 60 seconds until the room exists, and tells the bar the result each time.
    /// Cancelling the token ends the wait.
    /// </summary>
    private async Task CheckRoomAsync(CancellationToken cancel)
    {
        while (true)
        {
            await _roomService.FetchRoomLiveGameAsync(refresh: false, cancel);
            _bar.SetIsRoomAvailable(_roomService.RoomLiveGame is not null);
            if (_roomService.RoomLiveGame is not null)
                break;
            await App.Frame.Delay(RoomEnabledFetchIntervalInSeconds, cancel);
        }
        // The entry icon appears only if the room isn't already running or loading and no other
        // multiplayer game is active.
        if (!_roomService.IsRunningInLive.CurrentValue && !multiGameService.IsActive.CurrentValue && !_roomService.ShouldShowSplash.CurrentValue)
            _bar.SetRoomEntryIconActive(true);
    }
}
