namespace Tesmira.Features;

/// <summary>Ends the live, and leaves its window when it is over.</summary>
public sealed class LiveViewModel(
    LivePlayController livePlayController,
    LoadingManager loadingManager,
    ErrorHandler errorHandler,
    LiveNavigator liveNavigator,
    LiveClientRenderingViewer liveClientRenderingViewer
)
{
    private const int PhotoSize = 720;

    private StopLiveResult _stopLiveResult;
    private bool _isStopping;

    /// <summary>Who only watches may leave without being asked.</summary>
    public bool IsViewer => liveClientRenderingViewer.Active;
    public ReadOnlyReactiveProperty<bool> Loading => loadingManager.Loading;
    public ReadOnlyReactiveProperty<bool> OnAir => livePlayController.OnAir;
    public Observable<PumloError> PumloErrorResponse => errorHandler.OnError;

    /// <summary>Nothing takes this back: a live that was told to end ends, even when its window closes meanwhile.</summary>
    public async Task StopLiveAsync()
    {
        // An error of the stop itself asks for a stop again.
        if (_isStopping)
            return;
        _isStopping = true;
        loadingManager.SetLoading(true);
        try
        {
            _stopLiveResult = await livePlayController.StopLiveAsync(CancellationToken.None);
        }
        finally
        {
            _isStopping = false;
            // Otherwise the window is covered until it has gone.
            if (OnAir.CurrentValue)
                loadingManager.SetLoading(false);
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
        livePlayController.OpenLiveResultsView(_stopLiveResult.MediaId, fromDirectLiveList: false, photo);
        photo.Destroy();
    }

    /// <summary>The avatar as it stands there, without the interface.</summary>
    private static async Task<RenderTarget> TakeLiveResultsPhotoAsync(CancellationToken cancellationToken)
    {
        var photo = new RenderTarget(PhotoSize, PhotoSize, depthBits: 24);
        var camera = App.Scene.MainCamera!.Owner.Copy().Require<Camera>();
        (camera.Main, camera.Target) = (false, photo);
        try
        {
            await App.Frame.Yield(Stage.EndOfFrame, cancellationToken);
            return photo;
        }
        finally
        {
            camera.Owner.Destroy();
        }
    }
}
