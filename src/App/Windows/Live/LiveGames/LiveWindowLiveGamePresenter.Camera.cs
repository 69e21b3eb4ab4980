/*
 * Decides what the camera button does, and keeps the shorts camera's state, the bar and the room's
 * comment mode in step. The button and the native side's toggle both go through
 * ApplyShortCameraStatus, while the end of a multiplayer game only clears the service's flag.
 */
namespace Tesmira.Features;

// Screenshots and the shorts camera.
public sealed partial class LiveWindowLiveGamePresenter
{
    [Inject]
    private readonly ShortsCameraService _shortsCameraService;

    [Inject]
    private readonly ScreenshotService _screenshotService;

    [Inject]
    private readonly IEventLogger _cameraEvents;

    private void InitializeCamera(CancellationToken cancel)
    {
        _shortsCameraService.EnableShortsCamera.Value = false;
        _bar.OnCameraButtonTapped.Subscribe(_ => UseCamera(cancel)).AddTo(_subscriptions);
        _bar.OnCloseShortsCameraButtonTapped.Subscribe(_ => ApplyShortCameraStatus(false)).AddTo(_subscriptions);
        // The overlay brings its own controls back when a game ends.
        multiGameService
            .IsActive.Where(static isActive => !isActive)
            .Subscribe(_ => _shortsCameraService.EnableShortsCamera.Value = false)
            .AddTo(_subscriptions);
        // A missing or non-boolean "isEnabled" becomes null and is dropped, so a malformed event
        // doesn't close the camera.
        broadcaster
            .NativeEventInputShortsCamera.Where(static input => input.EventAction == NativeEventInput.Action.ToggleUI)
            .Select(static input => input.Param.GetValueOrDefault("isEnabled") as bool?)
            .Where(static isEnabled => isEnabled is not null)
            .Subscribe(isEnabled => ApplyShortCameraStatus(isEnabled == true))
            .AddTo(_subscriptions);
    }

    /// <summary>
    /// The shorts camera opens while the world controls are shown or booth mode is chosen;
    /// otherwise the button takes a screenshot.
    /// </summary>
    private void UseCamera(CancellationToken cancel)
    {
        if (_view.WorldUISwitcher.ShowControlUI || _isShowingBoothCommentInRoom)
            ApplyShortCameraStatus(true);
        else
            _screenshotService.TakeScreenshotAsync(cancel).Forget();
    }

    private void ApplyShortCameraStatus(bool isOpen)
    {
        // Booth mode gives way to world mode while the camera is open and returns when it closes.
        // ChangeCommentUiMode leaves the field alone, so the choice is still known by then.
        if (_isShowingBoothCommentInRoom)
            ChangeCommentUiMode(isBooth: !isOpen);
        _shortsCameraService.EnableShortsCamera.Value = isOpen;
        if (isOpen)
            _cameraEvents.Log(EventLogs.ShortsCameraButton);
        _bar.SetCurrentShortCameraMode(isOpen);
    }
}
