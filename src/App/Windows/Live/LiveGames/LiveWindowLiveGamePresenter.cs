using System.Text.Json;

namespace Tesmira.Features;

/// <summary>The games of a live. Its owner has the server start and end one; every device runs what the live is playing.</summary>
public sealed partial class LiveWindowLiveGamePresenter(
    LiveService liveService,
    MultiGameService multiGameService,
    MediaRepository mediaRepository,
    LiveCollab liveCollab,
    CollabConfig collabConfig,
    SendStream sendStream,
    SarnetMotionSyncService stream,
    WorldSwitcher worldSwitcher,
    LiveGameImageUpload imageUpload,
    LoadingManager loadingManager,
    ErrorHandler errorHandler,
    DialogFactory dialogFactory,
    AppDataHolder appDataHolder,
    NativeEventInputBroadcaster broadcaster,
    INativePluginBroadcaster nativePluginBroadcaster,
    INativeInterfaceOutput nativeInterfaceOutput
) : IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly ReactiveProperty<LiveView.LiveType> _liveType = new();

    /// <summary>The live waits behind a web game until the host's page is gone.</summary>
    private readonly SerialDisposable _webGame = new();
    private LiveGameUiToolKitView _bar = null!;
    private LiveWindowLiveGameView _view = null!;
    private bool _isSelecting;

    public ReadOnlyReactiveProperty<LiveView.LiveType> LiveType => _liveType;

    public bool IsAvailableLiveGame =>
        !collabConfig.IsAprilFoolCollabNum(liveService.CollabSettingNum.Value) && liveService.IsAvailableLiveGame.Value;

    private bool IsOwner => liveService.MediaOwnerPumloId.Value == appDataHolder.PumloId;

    public void Initialize(LiveGameUiToolKitView bar, LiveWindowLiveGameView view, Observable<Unit> onCloseLiveGame, CancellationToken cancel)
    {
        _bar = bar;
        _view = view;
        InitializeCamera(cancel);
        InitializeWorldUI();
        InitializeRoom(cancel);
        bar.OnLiveGameButtonTapped.Subscribe(_ => ShowLiveGameList()).AddTo(_subscriptions);
        onCloseLiveGame.SubscribeAwait(async (_, _) => await RequestLiveGameEndAsync(cancel), AwaitOperation.Drop).AddTo(_subscriptions);
        broadcaster
            .NativeEventInputLiveGame.Where(static input => input.EventAction == NativeEventInput.Action.Select)
            .Select(static input => Read(input.Param.GetValueOrDefault("json") as string))
            .WhereNotNull()
            .Subscribe(game => SelectLiveGameAsync(game, cancel).Forget())
            .AddTo(_subscriptions);
        broadcaster
            .NativeEventInputLiveGameView.Where(input => input.EventAction == NativeEventInput.Action.Closed && IsOwner && liveService.IsOnAir)
            .Subscribe(_ => LiveGameEndAsync(cancel).Forget())
            .AddTo(_subscriptions);
        nativePluginBroadcaster.LiveGameWebView.Where(static isOpen => !isOpen).Subscribe(_ => _webGame.Disposable = null).AddTo(_subscriptions);
        _webGame.AddTo(_subscriptions);
        multiGameService.OnQuit.Where(MustEndAfter).Subscribe(_ => LiveGameEndAsync(cancel).Forget()).AddTo(_subscriptions);
        multiGameService.IsActive.Subscribe(bar.SetIsMultiGame).AddTo(_subscriptions);
        liveService.PlayingLiveGame.Subscribe(ProcessLiveGamePlayingStatusChange).AddTo(_subscriptions);
        worldSwitcher.SetSwitchWorldFunc(
            async (world, token) =>
            {
                using var either = CancellationTokenSource.CreateLinkedTokenSource(token, cancel);
                return await SelectLiveGameAsync(world, either.Token);
            }
        );

        var chosen = liveService.AutoStartLiveGame;
        liveService.AutoStartLiveGame = null;
        if (chosen is { GameId: > 0, MinMember: 1 } && liveService.PlayingLiveGameId == 0)
            SelectLiveGameAsync(chosen, cancel).Forget();
    }

    /// <summary>No game outlives the window.</summary>
    public void Dispose()
    {
        _subscriptions.Dispose();
        worldSwitcher.SetSwitchWorldFunc(null);
        multiGameService.StopMultiGame(forceQuit: false);
    }

    /// <summary>Replaces the playing game, and tells whether the server has started the new one. A choice during another is dropped.</summary>
    public async Task<bool> SelectLiveGameAsync(LiveGameForPrepare game, CancellationToken cancel)
    {
        cancel.ThrowIfCancellationRequested();
        if (_isSelecting)
            return false;
        _isSelecting = true;
        _roomService.WillRoomStart.Value = game.GameId == _roomService.RoomLiveGame?.GameId;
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
            _roomService.WillRoomStart.Value = false;
            _isSelecting = false;
        }
    }

    /// <summary>Empty when the server refuses; then the user is told.</summary>
    public async Task<IReadOnlyList<LiveGame>> GetLiveGameListAsync(CancellationToken cancel)
    {
        var list = await mediaRepository.GetLiveGameListAsync(liveService.MediaId.Value, cancel);
        errorHandler.ThrowError(list);
        return list.Ok ? list.Result : [];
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
        nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeSelectContentLiveGameIcon());
        if (IsAvailableLiveGame)
            nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeLiveGameListViewOpenEvent());
    }

    private void ProcessLiveGamePlayingStatusChange(LiveGame? game)
    {
        var uiType = LiveGame.IsEmpty(game) ? LiveGameUiType.Default : game.UiType;
        ResetWorldUI(uiType);
        ShowRoomOf(game);
        if (LiveGame.IsEmpty(game))
        {
            _bar.SwitchToNormalComment();
            _bar.UpdateCommentSwitchButtonVisibility(LiveGameUiToolKitView.RoomCommentMode.Booth);
            _bar.SetRoomCommentSwitchButtonActive(false);
            _view.ChangeCommentShowingStatus(true);
        }
        if (!stream.IsViewer)
        {
            _view.SetShowingNormalLiveUiLayer(uiType == LiveGameUiType.Default);
            _view.SetShowingLiveGameUiLayer(uiType == LiveGameUiType.UiType1);
            if (uiType == LiveGameUiType.UiType1)
                _bar.SwitchToTopComment();
            else if (uiType == LiveGameUiType.UiType2)
                _bar.SwitchToWorldComment();
            var isRoom = game?.ServiceName == RoomService.ServiceName;
            if (isRoom)
                ChangeCommentUiMode(_isShowingBoothCommentInRoom);
            else
                _bar.HideCommentSwitchButtons();
            _liveType.Value = uiType == LiveGameUiType.UiType2 && !isRoom ? LiveView.LiveType.World : LiveView.LiveType.Default;
        }
        StartOrStopLiveGame(game);
        // Only now, since no game starts while another is running.
        if (LiveGame.IsEmpty(game))
            ReselectRoomLiveGameIfNeeded();
    }

    private void StartOrStopLiveGame(LiveGame? game)
    {
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeWorldSetInfoUrlEvent(""));
        if (multiGameService.LiveGame is { } running && running.GameId != liveService.PlayingLiveGameId)
            multiGameService.StopMultiGame(forceQuit: false);
        if (LiveGame.IsEmpty(game) || LiveGamingMedia.From(liveService.OnAirMedia) is not { } media)
            return;
        if (game.Type == LiveGameType.VantorMulti)
            multiGameService.StartMultiGame(media, game);
        else if (game.Type == LiveGameType.WebMulti)
            sendStream.StartLiveGame(game.Url, game.Type);
    }

    /// <summary>Whether the live's game must end because this one has quit. One that has made way for another must not end that.</summary>
    private bool MustEndAfter(LiveGame? quit) =>
        IsOwner
        && liveService is { OnAirMedia: not null, WillStopLive.Value: false, PlayingLiveGameId: > 0 }
        && (quit is null || quit.GameId == liveService.PlayingLiveGameId);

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
                _webGame.Disposable = loadingManager.Hold();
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
        var started = await mediaRepository.LiveGameStartAsync(media.MediaId, game.GameId, cancel);
        errorHandler.ThrowError(started);
        return started.Ok ? started.Result.LiveGame : null;
    }

    private async Task RequestLiveGameEndAsync(CancellationToken cancel)
    {
        if (_liveType.Value == LiveView.LiveType.World || await ShowConfirmGameEndAsync(cancel))
            await LiveGameEndAsync(cancel);
    }

    private async Task<bool> ShowConfirmGameEndAsync(CancellationToken cancel)
    {
        var dialog = await dialogFactory.MakeConfirmDialogAsync(cancel);
        dialog.SetupButton(Localizer.GetString(Label.CommonOk), Localizer.GetString(Label.CommonCancel), ButtonHighlight.None);
        return await dialog.ShowDialogAsync(Localizer.GetString(Label.LiveGameConfirmEnd), forbidClose: false, cancel);
    }

    private async Task LiveGameEndAsync(CancellationToken cancel)
    {
        var ended = await WhileLoadingAsync(mediaRepository.LiveGameEndAsync(liveService.MediaId.Value, cancel));
        if (ended.Ok)
            Play(new LiveGame());
        else
            errorHandler.ThrowError(ended.Error);
    }

    /// <summary>A status that is already on its way must not undo the change.</summary>
    private void Play(LiveGame game)
    {
        liveService.SetPlayingLiveGame(game);
        liveService.IgnoreNextSetPlayingLiveGame();
    }

    private async Task<T> WhileLoadingAsync<T>(Task<T> work)
    {
        using var waiting = loadingManager.Hold();
        return await work;
    }
}
