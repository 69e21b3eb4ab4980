namespace Tesmira.Features;

/// <summary>
/// Keeps the owner's buttons in step with the live: which of them are shown depends on its game, the room and the camera. The owner switches
/// between talking and walking in the room here, and opens the camera.
/// </summary>
public sealed class LiveButtons(
    LiveService liveService,
    PcLive pcLive,
    MultiGameService multiGameService,
    LiveWindowWorldUIService worldUIService,
    RoomService roomService,
    YouTubeService youTubeService,
    AbstractPresenterFactory windows,
    ShortsCameraService shortsCameraService,
    LiveClosetStatus closet,
    ScreenshotService screenshotService,
    UIManager uiManager,
    NativeEventInputBroadcaster broadcaster,
    EventLogger eventLogger
)
{
    private readonly ReactiveProperty<bool> _isWalking = new();
    private LiveGameUiToolKitView _bar = null!;
    private SelfTimer _selfTimer = null!;
    private bool _prefersTalking;

    /// <summary>Whether the owner steers an avatar, through a world or the room.</summary>
    public ReadOnlyReactiveProperty<bool> IsWalking => _isWalking;

    public void Initialize(LiveGameUiToolKitView bar, SelfTimer selfTimer, CancellationToken windowLifetime)
    {
        _bar = bar;
        _selfTimer = selfTimer;
        shortsCameraService.EnableShortsCamera.Value = false;
        Disposable
            .Combine(
                Observable
                    .Merge(
                        multiGameService.IsActive,
                        worldUIService.ShouldShowWorldUI,
                        roomService.IsRoomInitialized,
                        roomService.IsBuildMode,
                        roomService.IsInventoryUiShown,
                        closet.IsOpen,
                        App.Frame.Watch(() => uiManager.IsAvailableGachaCanvas),
                        shortsCameraService.EnableShortsCamera
                    )
                    .Subscribe(_ => Update()),
                liveService.PlayingLiveGame.Subscribe(_ => ChooseTalking(true)),
                bar.OnRoomCommentSwitchToWorldButtonTapped.Do(_ => eventLogger.Log(EventLogs.MoveModeButton)).Subscribe(_ => ChooseTalking(false)),
                bar.OnRoomCommentSwitchToBoothButtonTapped.Do(_ => eventLogger.Log(EventLogs.StreamingModeButton))
                    .Subscribe(_ => ChooseTalking(true)),
                bar.OnCameraButtonTapped.Subscribe(_ => UseCamera(windowLifetime)),
                bar.OnCloseShortsCameraButtonTapped.Subscribe(_ => ShowShortsCamera(false)),
                multiGameService.IsActive.Where(static isActive => !isActive).Subscribe(_ => ShowShortsCamera(false)),
                broadcaster
                    .NativeEventInputShortsCamera.Where(static input => input.EventAction == NativeEventInput.Action.ToggleUI)
                    .Select(static input => input.Param.GetValueOrDefault("isEnabled") as bool?)
                    .Where(static isEnabled => isEnabled is not null)
                    .Subscribe(isEnabled => ShowShortsCamera(isEnabled == true))
            )
            .RegisterTo(windowLifetime);
    }

    public void Update()
    {
        var now = new LiveButtonsState
        {
            HasStage = !pcLive.HidesAvatar,
            HasCloset = windows.Has(WindowType.Closet),
            HasWhiteBoard = liveService.PlayingLiveGame.CurrentValue is not { HasCards: true },
            HasYouTube = youTubeService.AvailableYouTube,
            HasRoom = roomService.RoomLiveGame is not null,
            Layout = liveService.PlayingLiveGameId > 0 ? liveService.PlayingLiveGameUiType : LiveGameUiType.Default,
            IsGameActive = multiGameService.IsActive.CurrentValue,
            IsWorldActive = multiGameService.IsWorld,
            HasAvatarInWorld = worldUIService.IsShown,
            IsInRoom = roomService.IsRunningInLive.CurrentValue,
            IsRoomReady = roomService.IsRoomInitialized.Value,
            IsDecorating = roomService.IsBuildMode.Value,
            IsInventoryShown = roomService.IsInventoryUiShown.Value,
            IsCameraOpen = shortsCameraService.EnableShortsCamera.Value,
            IsDressing = closet.IsOpen.Value,
            IsRevealing = uiManager.IsAvailableGachaCanvas,
            PrefersTalking = _prefersTalking,
        };
        _bar.Show(now);
        _isWalking.Value = now.IsWalking;
    }

    private void ChooseTalking(bool isTalking)
    {
        _prefersTalking = isTalking;
        Update();
    }

    private void UseCamera(CancellationToken cancel)
    {
        if (liveService.PlayingLiveGameUiType == LiveGameUiType.UiType2)
            ShowShortsCamera(true);
        else
            TakePhotoAsync(cancel).Forget();
    }

    private async Task TakePhotoAsync(CancellationToken cancel)
    {
        if (_selfTimer.IsRunning)
            return;
        await _selfTimer.RunAsync(cancel);
        await screenshotService.TakeScreenshotAsync(cancel);
    }

    private void ShowShortsCamera(bool isOpen)
    {
        shortsCameraService.EnableShortsCamera.Value = isOpen;
        if (isOpen)
            eventLogger.Log(EventLogs.ShortsCameraButton);
    }
}

/// <summary>What decides which of the owner's buttons are shown, and where the comments are.</summary>
public readonly record struct LiveButtonsState
{
    /// <summary>False in a live from a PC that hides the avatar. Games and the room bring a stage of their own.</summary>
    public bool HasStage { get; init; }
    public bool HasCloset { get; init; }

    /// <summary>False in a game, whose cards take the whiteboard's place.</summary>
    public bool HasWhiteBoard { get; init; }
    public bool HasYouTube { get; init; }
    public bool HasRoom { get; init; }

    /// <summary>How much of the window the live's game takes.</summary>
    public LiveGameUiType Layout { get; init; }

    /// <summary>Whether a game or a world runs in this program.</summary>
    public bool IsGameActive { get; init; }
    public bool IsWorldActive { get; init; }

    /// <summary>False while the world loads; until then the live looks as before.</summary>
    public bool HasAvatarInWorld { get; init; }
    public bool IsInRoom { get; init; }
    public bool IsRoomReady { get; init; }
    public bool IsDecorating { get; init; }
    public bool IsInventoryShown { get; init; }
    public bool IsCameraOpen { get; init; }
    public bool IsDressing { get; init; }

    /// <summary>Whether the owner's draw is revealed, which takes all touches.</summary>
    public bool IsRevealing { get; init; }

    /// <summary>In the room: whether the owner stands in front of the camera to talk, instead of walking about.</summary>
    public bool PrefersTalking { get; init; }

    public bool IsWalking => HasAvatarInWorld && Layout == LiveGameUiType.UiType2 && !(IsInRoom && PrefersTalking && !IsDecorating && !IsCameraOpen);
    public bool HasOwnControls => !IsDecorating && !IsCameraOpen && !IsDressing;
}
