namespace Tesmira.Features;

/// <summary>What the rest of the program knows about the room: whether it is running, what the user does in it, and where its buttons are.</summary>
public sealed class RoomService : IDisposable
{
    public const string ServiceName = "world_room";

    private const int FetchRoomLiveGameRetryCount = 5;

    private readonly GameRepository _gameRepository;
    private readonly RoomWhiteBoardService _roomWhiteBoardService;
    private readonly Preference _preference;
    private readonly ErrorHandler _errorHandler;
    private readonly IDisposable _subscriptions;
    private readonly ReactiveProperty<bool> _hasFailed = new();
    private readonly Subject<float> _onProgress = new();
    private readonly Subject<Unit> _onItemButton = new();
    private readonly Subject<Unit> _onPutAwayAll = new();
    private readonly Subject<Unit> _onGachaButton = new();

    public RoomService(
        GameRepository gameRepository,
        LiveService liveService,
        RoomWhiteBoardService roomWhiteBoardService,
        Preference preference,
        ErrorHandler errorHandler,
        OfflineWorldStatus offlineWorld
    )
    {
        _gameRepository = gameRepository;
        _roomWhiteBoardService = roomWhiteBoardService;
        _preference = preference;
        _errorHandler = errorHandler;
        IsRunningInLive = liveService.PlayingLiveGame.Select(IsRoom).ToReadOnlyReactiveProperty();
        IsRunningOffline = offlineWorld.LiveGame.Select(IsRoom).ToReadOnlyReactiveProperty();
        IsRunning = IsRunningInLive.CombineLatest(IsRunningOffline, static (inLive, offline) => inLive || offline).ToReadOnlyReactiveProperty();
        ShouldShowSplash = IsRunningInLive
            .CombineLatest(
                liveService.WillStopLive,
                WillRoomStart,
                IsRoomInitialized,
                _hasFailed,
                static (runs, stops, willStart, isReady, hasFailed) => !stops && (runs ? !isReady && !hasFailed : willStart)
            )
            .ToReadOnlyReactiveProperty();
        _subscriptions = Disposable.Combine(
            IsRoomInitialized.Where(static isReady => isReady).Subscribe(_ => WasRoomStreaming = true),
            liveService.MediaId.Subscribe(_ => SeatInLive = ""),
            ShouldShowSplash,
            IsRunning,
            IsRunningInLive,
            IsRunningOffline
        );
    }

    public ReactiveProperty<bool> IsBuildMode { get; } = new();
    public ReactiveProperty<bool> IsInventoryUiShown { get; } = new();
    public ReactiveProperty<bool> IsRoomInitialized { get; } = new();

    /// <summary>The room has been chosen for a live, and the server has not started it yet.</summary>
    public ReactiveProperty<bool> WillRoomStart { get; } = new();
    public ReactiveProperty<bool> IsTakingPhoto { get; } = new();
    public ReactiveProperty<bool> ShouldHideUiTemporarily { get; } = new();
    public ReadOnlyReactiveProperty<bool> IsRunningInLive { get; }
    public ReadOnlyReactiveProperty<bool> IsRunningOffline { get; }
    public ReadOnlyReactiveProperty<bool> IsRunning { get; }
    public ReadOnlyReactiveProperty<bool> ShouldShowSplash { get; }

    /// <summary>The furniture of a showroom that is shown in place of the user's room, or null.</summary>
    public RoomShowroomPlacements? ShowroomPlacements { get; private set; }
    public bool IsShowroomMode => ShowroomPlacements is not null;
    public Camera? RoomCamera { get; set; }

    /// <summary>Null where rooms are not available.</summary>
    public LiveGameForPrepare? RoomLiveGame { get; private set; }

    /// <summary>Whether the live goes back to the room when another game ends.</summary>
    public bool WasRoomStreaming
    {
        get => _preference.GetBool(PreferenceKey.WasRoomStreaming);
        set => _preference.SetBool(PreferenceKey.WasRoomStreaming, value);
    }

    /// <summary>Where the user last sat in the room of this live; empty if they stood. After a game they sit there again.</summary>
    public string SeatInLive { get; set; } = "";

    /// <summary>From 0 to 1, while the furniture loads.</summary>
    public Observable<float> OnRoomInitializeProgressChanged => _onProgress;

    /// <summary>The room cannot be loaded. Its window tells the user and closes it.</summary>
    public Observable<Unit> OnRoomFailed => _hasFailed.Skip(1).Where(static hasFailed => hasFailed).AsUnitObservable();
    public Observable<Unit> OnRoomItemButtonTapped => _onItemButton;
    public Observable<Unit> OnPutAwayAllDialogOkTapped => _onPutAwayAll;
    public Observable<Unit> OnRoomGachaButtonTapped => _onGachaButton;

    /// <summary>The controls of the window that shows the room.</summary>
    internal RoomButtons? Buttons { private get; set; }

    public void PrepareLive(bool enableRoom) => WasRoomStreaming = enableRoom;

    public void SetShowroomPlacements(RoomShowroomPlacements placements) => ShowroomPlacements = placements;

    public void Reset()
    {
        ShowroomPlacements = null;
        _hasFailed.Value = false;
        ShouldHideUiTemporarily.Value = false;
        IsRoomInitialized.Value = false;
        IsBuildMode.Value = false;
        IsTakingPhoto.Value = false;
        _roomWhiteBoardService.Reset();
    }

    /// <summary>Call it when the window closes. If the next window has already set its own buttons, they stay.</summary>
    internal void Forget(RoomButtons buttons) => Buttons = Buttons == buttons ? null : Buttons;

    public SceneObject? GetDocumentRootVisualElement() => Buttons?.Root;

    /// <summary>In pixels of the screen; null while the button is not shown.</summary>
    public Rect? GetBuildModeButtonBound() => BoundOf(Buttons?.Build) ?? BoundOf(Buttons?.Menu?.Entry) ?? BoundOf(Buttons?.Menu?.Opener);

    public Rect? GetRoomGachaButtonBound() => BoundOf(Buttons?.Gacha);

    public Rect? GetRoomItemButtonBound() => BoundOf(Buttons?.Item);

    public Rect? GetRemoveAllItemButtonBound() => BoundOf(Buttons?.Trash);

    public void NotifyRoomItemButtonTapped() => _onItemButton.OnNext(default);

    public void NotifyPutAwayAllDialogOkTapped() => _onPutAwayAll.OnNext(default);

    public void NotifyRoomGachaButtonTapped() => _onGachaButton.OnNext(default);

    public void NotifyRoomInitializeProgress(float progress) => _onProgress.OnNext(progress);

    public void NotifyRoomFailed() => _hasFailed.Value = true;

    /// <param name="refresh">Sends the request even when the answer is known.</param>
    public async Task FetchRoomLiveGameAsync(bool refresh, CancellationToken token)
    {
        token.ThrowIfCancellationRequested();
        if (refresh || RoomLiveGame is null)
            RoomLiveGame = (
                await NetworkUtil.SilentRetryAsync(
                    cancel => _gameRepository.GetGameInfoAsync(ServiceName, cancel),
                    FetchRoomLiveGameRetryCount,
                    giveUpRetry: true,
                    _errorHandler,
                    token
                )
            ).Result;
    }

    /// <summary>Fetches <see cref="RoomLiveGame"/> without retries, for a window that lets the user retry.</summary>
    public async Task<APIResponse<LiveGameForPrepare?>> TryFetchRoomLiveGameAsync(CancellationToken token)
    {
        var response = await _gameRepository.GetGameInfoAsync(ServiceName, token);
        if (response.Ok)
            RoomLiveGame = response.Result;
        return response;
    }

    /// <summary>Whether a program of this version may open the room that was fetched.</summary>
    public bool IsAvailableVersion(string version) =>
        RoomLiveGame is { } game && (string.IsNullOrEmpty(game.MinVersion) || Version.Parse(version) >= Version.Parse(game.MinVersion));

    public void Dispose() => _subscriptions.Dispose();

    private static bool IsRoom(LiveGame? game) => game?.ServiceName == ServiceName;

    private static Rect? BoundOf(Button? button) => button != null && button.Running ? button.Owner.Rect.OnScreen() : null;
}
