namespace Tesmira.Features;

/// <summary>Ends the live, and leaves its window when it is over.</summary>
public sealed class LiveViewModel(
    AppDataHolder appDataHolder,
    LivePlayController livePlayController,
    LoadingManager loadingManager,
    ErrorHandler errorHandler,
    LiveNavigator liveNavigator,
    LiveClientRenderingViewer liveClientRenderingViewer,
    CollabHelperService collabHelperService,
    LiveService liveService,
    MediaRepository mediaRepository,
    LiveWhiteBoardService liveWhiteBoardService,
    TakePhoto takePhoto
) : IDisposable
{
    private const float StageLockTimeoutSeconds = 3;

    /// <summary>Longer than for the stage, since what the photo needs may still have to be downloaded.</summary>
    private const float PhotoTimeoutSeconds = 15;
    private const float PrepareTimeoutSeconds = 10;

    private static readonly AppLocal<System.Runtime.CompilerServices.StrongBox<int?>> ResultPoseOverride = new(static () => new());

    private readonly ReactiveProperty<bool> _isStopping = new();
    private readonly SerialDisposable _collabHelperLock = new();
    private readonly SerialDisposable _loadingHold = new();
    private StopLiveResult _stopLiveResult;

    /// <summary>For developers: the pose of every results photo, whatever the server says.</summary>
    public static int? OverrideResultPoseId
    {
        get => ResultPoseOverride.Value.Value;
        set => ResultPoseOverride.Value.Value = value;
    }

    public bool IsViewer => liveClientRenderingViewer.Active;
    public ReadOnlyReactiveProperty<bool> Loading => loadingManager.Loading;

    /// <summary>True from the request to end the live until its window has closed, or until the live goes on.</summary>
    public ReadOnlyReactiveProperty<bool> IsStopping => _isStopping;
    public ReadOnlyReactiveProperty<bool> OnAir => livePlayController.OnAir;
    public Observable<PumloError> PumloErrorResponse => errorHandler.OnError;

    /// <summary>Releases the stage and the loading cover if the window closes while the live is ending, for example after an error.</summary>
    public void Dispose()
    {
        _collabHelperLock.Dispose();
        _loadingHold.Dispose();
    }

    /// <summary>Can't be cancelled: the live ends even if its window closes meanwhile.</summary>
    public async Task StopLiveAsync()
    {
        // An error while the live is ending calls this again.
        if (_isStopping.Value)
            return;
        _isStopping.Value = true;
        _loadingHold.Disposable = loadingManager.Hold();
        try
        {
            _collabHelperLock.Disposable = await LockStageAsync();
            var mediaId = liveService.MediaId.Value;
            var result = await livePlayController.StopLiveAsync(CancellationToken.None);
            // The request failed, or only its response was lost. If the live turns out to have ended, there are results to show.
            if (OnAir.CurrentValue)
                result = new StopLiveResult(true, mediaId, ResultPoseId: 0);
            else
                CloseWhiteBoard();
            if (result.ShouldOpenLiveResults)
                _stopLiveResult = result;
        }
        finally
        {
            // If the live has ended, the cover stays until the window has closed.
            if (OnAir.CurrentValue)
            {
                _collabHelperLock.Disposable = null;
                _isStopping.Value = false;
                _loadingHold.Disposable = null;
            }
        }
    }

    /// <summary>Shows the live's results and then leaves the window, even if there is nothing to show.</summary>
    public async Task GoBackAsync(CancellationToken cancellationToken)
    {
        try
        {
            await WaitForClosetAsync(cancellationToken);
            livePlayController.SendYouTubeViewCloseEvent();
            var prepared = PrepareLiveAsync(cancellationToken);
            if (_stopLiveResult.ShouldOpenLiveResults)
                await OpenLiveResultsViewAsync(cancellationToken);
            await prepared;
        }
        finally
        {
            _collabHelperLock.Disposable = null;
            _loadingHold.Disposable = null;
            // If the window was closed meanwhile, for example by an error, the user is already elsewhere.
            if (!cancellationToken.IsCancellationRequested)
                liveNavigator.Back();
        }
    }

    /// <summary>The closet stays over the ended live while the user decides what becomes of their edits.</summary>
    private async Task WaitForClosetAsync(CancellationToken cancellationToken)
    {
        var router = RootNavigator.GetRouter();
        if (!router.IsOpen(WindowType.Closet))
            return;
        _loadingHold.Disposable = null;
        await App.Frame.Until(() => !router.IsOpen(WindowType.Closet), cancellationToken);
    }

    /// <summary>Locks the stage so that nobody joins or leaves. Gives up after a time: a guest's avatar may never finish loading.</summary>
    private async Task<IDisposable?> LockStageAsync()
    {
        try
        {
            return collabHelperService.CollabHelper is { } stage
                ? await Timeouts.WaitAsync(stage.LockAsync, StageLockTimeoutSeconds, CancellationToken.None)
                : null;
        }
        catch (TimeoutException)
        {
            return null;
        }
    }

    private void CloseWhiteBoard()
    {
        try
        {
            liveWhiteBoardService.CloseBoard(clearStoredMessage: true);
        }
        catch (Exception error)
        {
            App.Log.Warning($"StopLiveAsync() liveWhiteBoard can't close! {error.Message}");
        }
    }

    /// <summary>Fetches which special features the next live may use; none if that fails.</summary>
    private async Task PrepareLiveAsync(CancellationToken cancellationToken)
    {
        var features =
            (await Timeouts.AskAsync(mediaRepository.PrepareLiveAsync, PrepareTimeoutSeconds, cancellationToken)).Result ?? new(false, false, false);
        liveService.IsAvailableLiveGame.Value = features.IsAvailableLiveGame;
        liveService.IsAvailableAprilFool.Value = features.IsAvailableAprilFool;
        liveService.IsAvailableCrRtmpSwitch.Value = features.IsAvailableCrRtmpSwitch;
    }

    private async Task OpenLiveResultsViewAsync(CancellationToken cancellationToken)
    {
        // An empty texture stands for a photo that could not be taken.
        var photo = await TakeLiveResultsPhotoAsync(cancellationToken) ?? new ImageTexture(2, 2);
        livePlayController.OpenLiveResultsView(_stopLiveResult.MediaId, DirectStartLiveLaunchOptions.MatchType(appDataHolder.LaunchOption), photo);
        photo.Destroy();
    }

    /// <summary>Photographs the avatar in its pose for the results. Returns null if that fails.</summary>
    private async Task<ImageTexture?> TakeLiveResultsPhotoAsync(CancellationToken cancellationToken)
    {
        using var unLoader = new AssetBundleMemoryUnLoader();
        try
        {
            return await Timeouts.WaitAsync(TakeAsync, PhotoTimeoutSeconds, cancellationToken);
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            App.Log.Warning($"The results come without a photo: {error.Message}");
            return null;
        }

        async Task<ImageTexture?> TakeAsync(CancellationToken cancel)
        {
            var parameter = await MyResources.LoadLiveResultsImageParameter(OverrideResultPoseId ?? _stopLiveResult.ResultPoseId, unLoader, cancel);
            return parameter == null ? null : await takePhoto.TakePhotoAsync(parameter, default, resetAvatarRotation: false, cancel);
        }
    }
}
