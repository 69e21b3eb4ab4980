namespace Tesmira.Features;

/// <summary>Opens the front camera for a tracker, once the host has let go of it.</summary>
public sealed class MediaPipeWebCam(
    INativeInterfaceOutput nativeInterfaceOutput,
    NativeEventInputBroadcaster broadcaster,
    WebCamSelector webCamSelector
)
{
    private const int RequestWidth = 1280;
    private const int RequestHeight = 720;

    /// <summary>Until its first real frame a camera gives tiny ones.</summary>
    private const int ValidWidthBorder = 16;
    private const int MaxRequests = 30;
    private const float SecondsBetweenRequests = 0.1f;
    private const float CameraPollSeconds = 2;
    private bool _isSetup;

    /// <summary>Completes when frames arrive; without a camera it waits for one. Cancelling closes the camera, even afterwards.</summary>
    public async Task<CameraFeed> StartInput(int fps, CancellationToken untilStopped)
    {
        CameraDevice? device;
        webCamSelector.Initialize();
        while (!webCamSelector.TryGetWebCamDevice(isFront: true, out device))
        {
            await App.Frame.Delay(CameraPollSeconds, untilStopped, Clock.Real);
            webCamSelector.Initialize();
        }
        if (!_isSetup)
            await WaitForHostAsync(untilStopped);
        _isSetup = true;
        var feed = App.CameraDevices.Open(device, RequestWidth, RequestHeight, fps);
        untilStopped.Register(feed.Dispose);
        await App.Frame.Until(() => feed.Size.Width > ValidWidthBorder, untilStopped);
        return feed;
    }

    /// <summary>Waits until the host has let go of the cameras. A host that never answers only costs time.</summary>
    private async Task WaitForHostAsync(CancellationToken cancel)
    {
        var isAvailable = false;
        using var answers = broadcaster
            .NativeEventInputCamera.Where(static input => input.EventAction == NativeEventInput.Action.NotifyAvailability)
            .Subscribe(input => isAvailable = input.Param.GetValueOrDefault("front") is true && input.Param.GetValueOrDefault("back") is true);
        Request();
        for (var i = 0; i < MaxRequests && !isAvailable; i++)
        {
            Request();
            await App.Frame.Delay(SecondsBetweenRequests, cancel, Clock.Real);
        }
        await App.Frame.Next(cancel);
        await App.Frame.Next(cancel);

        void Request() => nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeCameraRequestAvailabilityEvent());
    }
}
