namespace Tesmira.Features;

/// <summary>Takes screenshots without buttons and panels, and sends them to the host, one at a time.</summary>
public sealed class ScreenshotService : IDisposable
{
    /// <summary>The only part of the interface that screenshots show.</summary>
    public static readonly CullingMaskSettings ScreenshotCullingMaskSettings = new(Layer.ContentUI);

    private readonly List<Camera> _cameras = [];
    private readonly ScreenshotRepositoryRenderTexture _repository;
    private readonly IDisposable _requests;
    private bool _isTaking;

    public ScreenshotService(ScreenshotRepositoryRenderTexture repository, NativeEventInputBroadcaster input, AppLifecycleService lifecycle)
    {
        _repository = repository;
        _requests = input
            .NativeEventInputScreenshot.Where(static request => request.EventAction == NativeEventInput.Action.Take)
            .Subscribe(_ => TakeScreenshotAsync(lifecycle.GetCancellationTokenOnClosing()).Forget());
    }

    /// <summary>Cameras beside the main one that features have added. Screenshots show every camera of the screen, added or not.</summary>
    public IReadOnlyList<Camera> GetCameraList() => _cameras;

    public void AddCamera(Camera camera) => _cameras.Add(camera);

    public void RemoveCamera(Camera camera) => _cameras.Remove(camera);

    public void ResetCamera() => _cameras.Clear();

    public Task TakeScreenshotAsync(CancellationToken cancellationToken) => TakeScreenshotAsync("", cancellationToken);

    /// <param name="shareMessage">Goes to the host with the picture.</param>
    public async Task TakeScreenshotAsync(string shareMessage, CancellationToken cancellationToken)
    {
        cancellationToken.ThrowIfCancellationRequested();
        if (_isTaking)
            return;
        _isTaking = true;
        try
        {
            await OpenEyes.WaitAsync(cancellationToken);
            await _repository.TakeScreenshotAsync(shareMessage, cancellationToken);
        }
        finally
        {
            _isTaking = false;
        }
    }

    public void Dispose() => _requests.Dispose();
}

/// <summary>Renders screenshots separately from the screen, so the interface there is never hidden for them.</summary>
public sealed class ScreenshotRepositoryRenderTexture(
    INativeInterfaceOutput nativeInterfaceOutput,
    LiveService liveService,
    IScreenService screenService,
    AppDataHolder appDataHolder
)
{
    private int MediaId =>
        ClientRenderingViewerLaunchOption.MatchType(appDataHolder.LaunchOption)
            ? ClientRenderingViewerLaunchOption.GetMediaId(appDataHolder.LaunchOption)
            : liveService.OnAirMedia?.MediaId ?? 0;

    public async Task TakeScreenshotAsync(string shareMessage, CancellationToken cancellationToken)
    {
        // The download screen consists of interface only, so all layers are captured.
        var layers = screenService.CurrentScreenName == "AssetDownload" ? uint.MaxValue : ScreenshotService.ScreenshotCullingMaskSettings.Mask;
        using var capture = new ScreenCapture(App.Screen.Width, App.Screen.Height, layers);
        await App.Frame.Next(Stage.EndOfFrame, cancellationToken);
        var picture = new ImageTexture(capture.Width, capture.Height);
        capture.Read(picture.Pixels);
        // Makes all pixels opaque, whatever alpha was drawn last.
        for (var alpha = 3; alpha < picture.Pixels.Length; alpha += 4)
            picture.Pixels[alpha] = byte.MaxValue;
        ScreenshotDebugUI.SetTexture(picture);
        nativeInterfaceOutput.SendTexture(TextureEventOutput.MakeScreenshotTake(MediaId, shareMessage, shouldFlipVertical: false, picture));
        picture.Destroy();
    }
}
