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
    private const float MostSecondsForStage = 3;

    /// <summary>Longer than for the stage, since what the photo needs may still have to be downloaded.</summary>
    private const float MostSecondsForPhoto = 15;
    private const float MostSecondsForNextLive = 10;

    private static readonly AppLocal<System.Runtime.CompilerServices.StrongBox<int?>> ResultPoseOverride = new(static () => new());

    private readonly ReactiveProperty<bool> _isStopping = new();
    private readonly SerialDisposable _collabHelperLock = new();
    private readonly SerialDisposable _waitForEnd = new();
    private StopLiveResult _stopLiveResult;

    /// <summary>For developers: the pose of every results photo, whatever the server says.</summary>
    public static int? OverrideResultPoseId
    {
        get => ResultPoseOverride.Value.Value;
        set => ResultPoseOverride.Value.Value = value;
    }

    public bool IsViewer => liveClientRenderingViewer.Active;
    public ReadOnlyReactiveProperty<bool> Loading => loadingManager.Loading;

    /// <summary>From the order to end the live until its window has gone, or the live goes on.</summary>
    public ReadOnlyReactiveProperty<bool> IsStopping => _isStopping;
    public ReadOnlyReactiveProperty<bool> OnAir => livePlayController.OnAir;
    public Observable<PumloError> PumloErrorResponse => errorHandler.OnError;

    /// <summary>Nobody waits for a live whose window has gone, as when an error has closed the view in the middle of its end.</summary>
    public void Dispose()
    {
        _collabHelperLock.Dispose();
        _waitForEnd.Dispose();
    }

    /// <summary>Nothing takes this back: a live that was told to end ends, even when its window closes meanwhile.</summary>
    public async Task StopLiveAsync()
    {
        // An error of the stop itself asks for a stop again.
        if (_isStopping.Value)
            return;
        _isStopping.Value = true;
        _waitForEnd.Disposable = loadingManager.Hold();
        try
        {
            _collabHelperLock.Disposable = await KeepStageAsync();
            var mediaId = liveService.MediaId.Value;
            var result = await livePlayController.StopLiveAsync(CancellationToken.None);
            // Perhaps only the answer was lost. When a status or a second try tells that the servers have ended it, there are results.
            if (OnAir.CurrentValue)
                result = new StopLiveResult(true, mediaId, ResultPoseId: 0);
            else
                CloseWhiteBoard();
            if (result.ShouldOpenLiveResults)
                _stopLiveResult = result;
        }
        finally
        {
            // Otherwise the window is covered until it has gone.
            if (OnAir.CurrentValue)
            {
                _collabHelperLock.Disposable = null;
                _isStopping.Value = false;
                _waitForEnd.Disposable = null;
            }
        }
    }

    /// <summary>Shows how the live went, and leads on. The way on is open even when nothing can be shown.</summary>
    public async Task GoBackAsync(CancellationToken cancellationToken)
    {
        try
        {
            livePlayController.SendYouTubeViewCloseEvent();
            var prepared = PrepareLiveAsync(cancellationToken);
            if (_stopLiveResult.ShouldOpenLiveResults)
                await OpenLiveResultsViewAsync(cancellationToken);
            await prepared;
        }
        finally
        {
            _collabHelperLock.Disposable = null;
            _waitForEnd.Disposable = null;
            // Whoever has closed the window meanwhile, as an error does, has led on already.
            if (!cancellationToken.IsCancellationRequested)
                liveNavigator.Back();
        }
    }

    /// <summary>Nobody comes or goes until the window has gone. A guest whose avatar does not load cannot hold up the end.</summary>
    private async Task<IDisposable?> KeepStageAsync()
    {
        try
        {
            return collabHelperService.CollabHelper is { } stage
                ? await Patience.WaitAsync(stage.LockAsync, MostSecondsForStage, CancellationToken.None)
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

    /// <summary>Learns what the next live may do; after a failure that is nothing special.</summary>
    private async Task PrepareLiveAsync(CancellationToken cancellationToken)
    {
        var may =
            (await Patience.AskAsync(mediaRepository.PrepareLiveAsync, MostSecondsForNextLive, cancellationToken)).Result ?? new(false, false, false);
        liveService.IsAvailableLiveGame.Value = may.IsAvailableLiveGame;
        liveService.IsAvailableAprilFool.Value = may.IsAvailableAprilFool;
        liveService.IsAvailableCrRtmpSwitch.Value = may.IsAvailableCrRtmpSwitch;
    }

    private async Task OpenLiveResultsViewAsync(CancellationToken cancellationToken)
    {
        // An empty texture stands for a photo that could not be taken.
        var photo = await TakeLiveResultsPhotoAsync(cancellationToken) ?? new ImageTexture(2, 2);
        livePlayController.OpenLiveResultsView(_stopLiveResult.MediaId, DirectStartLiveLaunchOptions.MatchType(appDataHolder.LaunchOption), photo);
        photo.Destroy();
    }

    /// <summary>The avatar in a pose for the end of a live; null when it cannot be had.</summary>
    private async Task<ImageTexture?> TakeLiveResultsPhotoAsync(CancellationToken cancellationToken)
    {
        using var unLoader = new AssetBundleMemoryUnLoader();
        try
        {
            return await Patience.WaitAsync(TakeAsync, MostSecondsForPhoto, cancellationToken);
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
