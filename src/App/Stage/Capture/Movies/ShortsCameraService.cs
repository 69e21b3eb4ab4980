namespace Tesmira.Features;

/// <summary>Short movies of a live: recorded into the cache, and processed until the host's preview is closed.</summary>
public sealed class ShortsCameraService : IDisposable
{
    /// <summary>After this time the camera is free again, even if the host has never reported that its preview was closed.</summary>
    private static readonly TimeSpan MaxProcessingTime = TimeSpan.FromSeconds(30);

    private readonly MovieCaptureService _capture;
    private readonly ReactiveProperty<bool> _isProcessing = new();
    private readonly IDisposable _subscriptions;

    public ShortsCameraService(MovieCaptureService capture, IMovieAudioMixer audioMixer)
    {
        _capture = capture;
        var timeUp = _isProcessing.Select(static isOn => isOn ? Observable.Timer(MaxProcessingTime) : Observable.Never<Unit>()).Switch();
        var aborted = capture.IsAborted.Where(static isAborted => isAborted).AsUnitObservable();
        _subscriptions = Disposable.Combine(
            capture.CurrentCaptureState.Where(static state => state == CaptureState.WaitFileWriting).Subscribe(_ => _isProcessing.Value = true),
            Observable.Merge(aborted, audioMixer.OnMovieProcessingCompleted(), timeUp).Subscribe(_ => _isProcessing.Value = false),
            // A movie that is being recorded is finished before the program ends.
            App.UnsavedWork.ReportDraft(() =>
            {
                StopCapture();
                return Task.CompletedTask;
            }),
            // A live goes on in a minimised window, and so does its movie.
            App.Lifecycle.Suspended.Where(static isSuspended => isSuspended).Subscribe(_ => AbortCapture()),
            // The back key or a game's end can close the camera during a recording, which hides all other buttons until it stops.
            EnableShortsCamera.Skip(1).Where(static isOn => !isOn).Subscribe(_ => StopCapture())
        );
    }

    /// <summary>Whether the live window shows the camera.</summary>
    public ReactiveProperty<bool> EnableShortsCamera { get; } = new();

    public ReadOnlyReactiveProperty<bool> IsCapturing => _capture.IsCapturing;
    public ReadOnlyReactiveProperty<CaptureProgress> CaptureProgress => _capture.CurrentCaptureProgress;
    public ReadOnlyReactiveProperty<bool> IsMovieProcessing => _isProcessing;

    public void StartCapture() => _capture.StartCaptureMovie(OutputPath.Cache);

    public void StopCapture() => _capture.StopCaptureMovie();

    public void AbortCapture() => _capture.AbortCaptureMovie();

    public void Dispose() => _subscriptions.Dispose();
}
