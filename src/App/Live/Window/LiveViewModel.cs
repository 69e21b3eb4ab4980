namespace Tesmira.Features;

/// <summary>Ends the live, and leaves its window when it is over.</summary>
public sealed class LiveViewModel(
    AppDataHolder appDataHolder,
    LivePlayController livePlayController,
    LoadingManager loadingManager,
    ErrorHandler errorHandler,
    LiveNavigator liveNavigator,
    LiveClientRenderingViewer liveClientRenderingViewer,
    TakePhoto takePhoto
)
{
    private readonly ReactiveProperty<bool> _isStopping = new();
    private StopLiveResult _stopLiveResult;

    /// <summary>Who only watches may leave without being asked.</summary>
    public bool IsViewer => liveClientRenderingViewer.Active;
    public ReadOnlyReactiveProperty<bool> Loading => loadingManager.Loading;

    /// <summary>From the order to end the live until its window has gone, or the live goes on.</summary>
    public ReadOnlyReactiveProperty<bool> IsStopping => _isStopping;
    public ReadOnlyReactiveProperty<bool> OnAir => livePlayController.OnAir;
    public Observable<PumloError> PumloErrorResponse => errorHandler.OnError;

    /// <summary>Nothing takes this back: a live that was told to end ends, even when its window closes meanwhile.</summary>
    public async Task StopLiveAsync()
    {
        // An error of the stop itself asks for a stop again.
        if (_isStopping.Value)
            return;
        _isStopping.Value = true;
        loadingManager.SetLoading(true);
        try
        {
            _stopLiveResult = await livePlayController.StopLiveAsync(CancellationToken.None);
        }
        finally
        {
            // Otherwise the window is covered until it has gone.
            if (OnAir.CurrentValue)
            {
                _isStopping.Value = false;
                loadingManager.SetLoading(false);
            }
        }
    }

    /// <summary>Shows how the live went, and leads on. The way on is open even when nothing can be shown.</summary>
    public async Task GoBackAsync(CancellationToken cancellationToken)
    {
        try
        {
            if (_stopLiveResult.ShouldOpenLiveResults)
                await OpenLiveResultsViewAsync(cancellationToken);
        }
        finally
        {
            loadingManager.SetLoading(false);
            liveNavigator.Back();
        }
    }

    private async Task OpenLiveResultsViewAsync(CancellationToken cancellationToken)
    {
        var photo = await TakeLiveResultsPhotoAsync(cancellationToken);
        livePlayController.OpenLiveResultsView(_stopLiveResult.MediaId, DirectStartLiveLaunchOptions.MatchType(appDataHolder.LaunchOption), photo);
        if (photo != null)
            photo.Destroy();
    }

    /// <summary>The avatar in a pose for the end of a live; null when it cannot be had.</summary>
    private async Task<ImageTexture?> TakeLiveResultsPhotoAsync(CancellationToken cancellationToken)
    {
        using var unLoader = new AssetBundleMemoryUnLoader();
        var parameter = await MyResources.LoadLiveResultsImageParameterAsync(_stopLiveResult.ResultPoseId, unLoader, cancellationToken);
        return parameter == null ? null : await takePhoto.TakePhotoAsync(parameter, default, resetAvatarRotation: false, cancellationToken);
    }
}
