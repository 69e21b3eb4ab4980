namespace Tesmira.Features;

/// <summary>Runs the user's room, or a showroom, without a live. A window makes one and disposes it when it closes.</summary>
public sealed class OfflineRoomHelper(
    RoomService roomService,
    OfflineWorldService offlineWorldService,
    IConfiguration configuration,
    AppDataHolder appDataHolder,
    DialogFactory dialogFactory
) : IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly Subject<Unit> _onRoomSetupFailed = new();
    private FurnitureGachaShowroomView _view = null!;
    private RoomSplashView _splash = null!;
    private SceneObject? _worldRoot;
    private CancellationTokenSource? _start;

    /// <summary>Emits when the room couldn't be opened, after the user has closed the notice about it, if there was one.</summary>
    public Observable<Unit> OnRoomSetupFailed => _onRoomSetupFailed;

    public void Initialize(FurnitureGachaShowroomView view, RoomSplashView splash)
    {
        _view = view;
        _splash = splash;
        roomService.IsRoomInitialized.Skip(1).Where(static isReady => isReady).Subscribe(_ => splash.Owner.Active = false).AddTo(_subscriptions);
        roomService.OnRoomInitializeProgressChanged.Subscribe(splash.SetProgress).AddTo(_subscriptions);
        offlineWorldService.OnFailed.Subscribe(_ => roomService.NotifyRoomFailed()).AddTo(_subscriptions);
        roomService
            .OnRoomFailed.Where(_ => _start is not null)
            .Subscribe(_ => FailAsync(Label.RoomLoadingFailed, _start!.Token).Forget())
            .AddTo(_subscriptions);
    }

    /// <param name="placements">Those of a showroom; null for the user's own room.</param>
    public void Start(RoomShowroomPlacements? placements, bool skipAvailabilityCheck)
    {
        roomService.Reset();
        if (placements is not null)
            roomService.SetShowroomPlacements(placements);
        StartShowroomAsync(skipAvailabilityCheck, CancellationTokenSourceHelper.Recreate(ref _start)).Forget();
    }

    public void Restart(RoomShowroomPlacements? placements)
    {
        roomService.Reset();
        _splash.Owner.Active = true;
        _splash.Clear();
        Clear();
        StartNextFrameAsync(CancellationTokenSourceHelper.Recreate(ref _start)).Forget();

        // Waits a frame, because the old room resets the service once more when it is destroyed.
        async Task StartNextFrameAsync(CancellationToken cancel)
        {
            await App.Frame.Next(cancel);
            Start(placements, skipAvailabilityCheck: true);
        }
    }

    public void Dispose()
    {
        if (_subscriptions.IsDisposed)
            return;
        _subscriptions.Dispose();
        Clear();
    }

    private void Clear()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _start);
        offlineWorldService.Stop();
        if (_worldRoot != null)
            _worldRoot.Destroy();
        _worldRoot = null;
    }

    private async Task StartShowroomAsync(bool skipAvailabilityCheck, CancellationToken cancel)
    {
        try
        {
            if (!skipAvailabilityCheck && !await IsRoomAvailableAsync(cancel))
                return;
            var media = new Media
            {
                OwnerStreamer = new() { PumloId = appDataHolder.PumloId, Nickname = "_" },
            };
            var game = new LiveGame { ServiceName = RoomService.ServiceName, UiType = LiveGameUiType.UiType2 };
            if (_worldRoot == null)
                _worldRoot = new SceneObject("_WORLD_ROOT_");
            if (!await offlineWorldService.StartAsync(media, game, _worldRoot, _view, _view, _view, cancel))
                roomService.NotifyRoomFailed();
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            App.Log.Error(error);
            roomService.NotifyRoomFailed();
        }
    }

    private async Task<bool> IsRoomAvailableAsync(CancellationToken cancel)
    {
        await roomService.FetchRoomLiveGameAsync(refresh: true, cancel);
        if (roomService.IsAvailableVersion(configuration.Version))
            return true;
        if (roomService.RoomLiveGame is null)
            _onRoomSetupFailed.OnNext(default);
        else
            await FailAsync(Label.LiveGameVersionGuardMessage, cancel);
        return false;
    }

    private async Task FailAsync(string label, CancellationToken cancel)
    {
        // When the program exits, pending errors are cancelled, and the room fails too. No frame follows, so nothing is shown.
        await App.Frame.Next(cancel);
        await dialogFactory.NotifyAsync(Localizer.GetString(label), cancel);
        _onRoomSetupFailed.OnNext(default);
    }
}
