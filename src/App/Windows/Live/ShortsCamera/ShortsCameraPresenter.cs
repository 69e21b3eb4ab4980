/*
 * Connects the mode strip, the record button and the host to the camera services. A click is
 * routed by the current mode, to TakeScreenshot or ToggleCapture. The recording state flows the
 * other way: the button, strip and loading cover follow what ShortsCameraService publishes, so
 * they are also right when a recording ends without a click. OnStart sets photo mode and makes the
 * subscriptions; OnDisable switches the camera off.
 */
namespace Tesmira.Features;

public enum ShortsCameraCaptureMode
{
    /// <summary>
    /// As the first value this is the default of the strip's reactive property, so photo mode has
    /// to be activated explicitly at the start.
    /// </summary>
    Video,
    Photo,
}

/// <summary>The camera over a live: one button that takes a screenshot or records a short movie.</summary>
public sealed class ShortsCameraPresenter : Component, IKeepsUserBusy
{
    private static readonly TimeSpan ScreenshotButtonInterval = TimeSpan.FromMilliseconds(500);

    [Authored]
    private readonly SceneObject _shortsCameraContentLayer;

    [Authored]
    private readonly ShortsCameraRecordButton _shortsCameraRecordButton;

    [Authored]
    private readonly ShortsCameraCaptureModeSwitch _shortsCameraModeSwitch;

    [Authored]
    private readonly SceneObject _loadingCover;

    [Inject]
    private readonly ShortsCameraService _camera;

    [Inject]
    private readonly ScreenshotService _screenshotService;

    [Inject]
    private readonly SarnetMotionSyncService _syncService;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly NativeEventInputBroadcaster _host;

    [Inject]
    private readonly EventLogger _eventLogger;

    /// <summary>Until the host has shown the movie. Nothing covers the button that stops it.</summary>
    bool IKeepsUserBusy.IsUserBusy => _camera.IsCapturing.CurrentValue || _camera.IsMovieProcessing.CurrentValue;

    private bool IsVideo => _shortsCameraModeSwitch.CaptureMode.CurrentValue == ShortsCameraCaptureMode.Video;

    protected override void OnStart()
    {
        var button = _shortsCameraRecordButton;
        var modes = _shortsCameraModeSwitch;
        // Done before the subscription to CaptureMode, whose Skip(1) drops the current value.
        // ChangeMode therefore does not run for the opening mode, and the button is set by hand
        // below.
        modes.Activate(ShortsCameraCaptureMode.Photo, immediate: true);
        button.SetPhotoMode(immediate: true);
        _camera.EnableShortsCamera.Subscribe(isOn => _shortsCameraContentLayer.Active = isOn).AddTo(this);
        modes.CaptureMode.Skip(1).Subscribe(_ => ChangeMode()).AddTo(this);
        // The host opens the camera for those who have taken a photo and want a movie now.
        _host
            .NativeEventInputShortsCamera.Where(static input =>
                input.EventAction == NativeEventInput.Action.ToggleUI && input.Param.GetValueOrDefault("isEnabled") is true
            )
            .Subscribe(_ => modes.Activate(ShortsCameraCaptureMode.Video, immediate: true))
            .AddTo(this);
        // Both subscriptions hear the same clicks, and the mode lets just one act. Photo taps at
        // 0, 200 and 600 ms take two photos, as the second falls within the interval. Video clicks
        // are not throttled, so a movie can be stopped right after it began.
        button.OnClickAsObservable.Where(_ => !IsVideo).ThrottleFirst(ScreenshotButtonInterval).Subscribe(_ => TakeScreenshot()).AddTo(this);
        button.OnClickAsObservable.Where(_ => IsVideo).Subscribe(_ => ToggleCapture()).AddTo(this);
        _camera.IsCapturing.Subscribe(ShowCapturing).AddTo(this);
        _camera.CaptureProgress.Where(_ => IsVideo).Subscribe(progress => button.SetMovieCaptureProgress(progress.Ratio)).AddTo(this);
        _camera.IsMovieProcessing.Subscribe(isOn => _loadingCover.Active = isOn).AddTo(this);
        // Logs the length of a movie when its processing begins. Skip(1) leaves out the state
        // found on subscribing.
        _camera
            .IsMovieProcessing.Skip(1)
            .Where(static isOn => isOn)
            .Subscribe(_ => _eventLogger.Log(EventLogs.RecordEnd, _camera.CaptureProgress.CurrentValue.Seconds))
            .AddTo(this);
    }

    protected override void OnDisable()
    {
        _loadingCover.Active = false;
        // Ends a movie, and keeps it: a live can end without its owner, in the middle of a recording.
        _camera.EnableShortsCamera.Value = false;
    }

    /// <summary>
    /// Runs after CaptureMode has changed, so IsVideo already tells the new mode. A recording under
    /// way is aborted first, as it belongs to the mode being left.
    /// </summary>
    private void ChangeMode()
    {
        _camera.AbortCapture();
        if (IsVideo)
            _shortsCameraRecordButton.SetVideoMode(immediate: false);
        else
            _shortsCameraRecordButton.SetPhotoMode(immediate: false);
    }

    private void ShowCapturing(bool isCapturing)
    {
        // The strip is hidden while recording, so that a drag or tap on it cannot change the mode
        // and abort the movie.
        _shortsCameraModeSwitch.Owner.Active = !isCapturing;
        if (isCapturing)
            _shortsCameraRecordButton.StartMovieCapture();
        else
            _shortsCameraRecordButton.StopMovieCapture();
    }

    /// <summary>
    /// Only gives the order and logs the start. The button changes through ShowCapturing, once the
    /// service reports its new state.
    /// </summary>
    private void ToggleCapture()
    {
        if (_camera.IsCapturing.CurrentValue)
        {
            _camera.StopCapture();
            return;
        }
        _camera.StartCapture();
        _eventLogger.Log(EventLogs.RecordButton);
    }

    private void TakeScreenshot()
    {
        // For viewers the host is asked instead, because it must first hide its own interface.
        if (_syncService.IsViewer)
        {
            _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeWorldNotifyTapScreenshotEvent());
            return;
        }
        // Not awaited, so the click returns at once; Lifetime is passed as the token that ends the
        // work.
        _screenshotService.TakeScreenshotAsync(Lifetime).Forget();
        _eventLogger.Log(EventLogs.ScreenshotButton);
    }
}
