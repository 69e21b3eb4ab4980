namespace Tesmira.Features;

/// <summary>The camera that films the background. Of several starts and stops the latest wins.</summary>
public sealed class WebCam(IAppPermission permission, INativeInterfaceOutput output, NativeEventInputBroadcaster input) : IDisposable
{
    private const int CameraRequestWidth = 1920;
    private const int CameraRequestHeight = 1080;
    private const int CameraRequestFps = 30;

    /// <summary>One request a frame. After that the camera opens even if the host has never answered.</summary>
    private const int MaxAvailabilityRequests = 100;

    private CancellationTokenSource? _setup;
    private CameraFeed? _feed;

    public IReadOnlyList<CameraDevice> WebCamDevices => field ??= App.CameraDevices.All;

    /// <summary>Whether the camera faces the user. Its picture is mirrored then.</summary>
    public bool IsFrontFacing { get; private set; }

    /// <summary>The newest picture; null while there is none.</summary>
    public Texture? Texture => _feed?.Texture;

    /// <summary>Whether there is a camera, and the user has allowed it.</summary>
    public bool CanPlay => permission.HasCameraPermission() && WebCamSelector.Choose(WebCamDevices, IsFrontFacing) is not null;

    /// <summary>Whether a camera can film more than the user. The webcam of a desk can't.</summary>
    public bool SeesSurroundings => CanPlay && WebCamDevices.Any(static device => !device.FacesUser);

    public bool CanToggleCamera() => WebCamDevices.DistinctBy(static device => device.FacesUser).Count() > 1;

    public void Play(bool front)
    {
        Stop();
        if (permission.HasCameraPermission() && WebCamSelector.Choose(WebCamDevices, front) is { } device)
            OpenAsync(device, CancellationTokenSourceHelper.Recreate(ref _setup)).Forget();
    }

    public void Stop()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _setup);
        _feed?.Dispose();
        _feed = null;
    }

    /// <summary>Stops, and returns the last picture as it was shown; null while there is none.</summary>
    public ImageTexture? ShootPhoto()
    {
        if (Texture is not { } picture)
            return null;
        using var photo = new Collage(picture.Width, picture.Height);
        photo.DrawCropped(picture, mirror: IsFrontFacing);
        Stop();
        return photo.Read();
    }

    public void Dispose() => Stop();

    private async Task OpenAsync(CameraDevice device, CancellationToken cancel)
    {
        var isAvailable = false;
        using var answers = input
            .NativeEventInputCamera.Where(static message => message.EventAction == NativeEventInput.Action.NotifyAvailability)
            .Subscribe(message => isAvailable = message.Param.GetValueOrDefault("front") is true && message.Param.GetValueOrDefault("back") is true);
        for (var requests = 0; !isAvailable && requests <= MaxAvailabilityRequests; requests++)
        {
            output.SendEvent(NativeEventOutput.MakeCameraRequestAvailabilityEvent());
            await App.Frame.Next(cancel);
        }
        // Gives face tracking a frame to release the camera.
        await App.Frame.Next(cancel);
        _feed = App.CameraDevices.Open(device, CameraRequestWidth, CameraRequestHeight, CameraRequestFps);
        IsFrontFacing = device.FacesUser;
    }
}
