/*
 * Turns camera frames into the record of numbers that animates the avatar's face. Start launches
 * one loop, which waits for a camera, feeds the landmark graph and passes what FaceMeasures makes
 * of its results to the solver; GetTrackingData only reads the solver's latest record. The token
 * source in _run both marks the tracker as running and ends the loop, so a second Start does
 * nothing until Stop has been called.
 */
namespace Tesmira.Desktop;

/// <summary>The host's own face tracking. The camera is open from <see cref="Start"/> to <see cref="Stop"/>, and only if the user allows it.</summary>
internal sealed class HostTracker : ITrackingCamera, IDisposable
{
    private const int Width = 640;
    private const int Height = 480;
    private const int FrameRate = 30;

    /// <summary>If the camera delivers no frame for this long, the face counts as lost.</summary>
    private const float FaceTimeoutSeconds = 0.5f;
    private const float SecondsBetweenSearches = 2;
    private readonly LandmarkGraph _graph = new(withBody: false);
    private readonly HostFaceSolver _solver = new();
    private CancellationTokenSource? _run;

    public void Start()
    {
        if (_run is not null || HostApp.Current.Settings.MayUseCamera != true)
            return;
        _run = new CancellationTokenSource();
        TrackAsync(_run.Token).Forget();
    }

    public void Stop()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _run);
        _solver.Clear();
    }

    public void SetAutoAdjust(bool auto) => _solver.AutoAdjust = auto;

    public string? GetTrackingData() => _solver.Record;

    public void Dispose()
    {
        Stop();
        _graph.Dispose();
    }

    private async Task TrackAsync(CancellationToken untilStopped)
    {
        CameraDevice? device;
        while ((device = WebCamSelector.Choose(App.CameraDevices.All, isFront: true)) is null)
            await App.Frame.Delay(SecondsBetweenSearches, untilStopped, Clock.Real);
        var feed = App.CameraDevices.Open(device, Width, Height, FrameRate);
        // The loop below has no exit of its own: cancelling the token closes the camera and ends
        // the wait for the next frame.
        untilStopped.Register(feed.Dispose);
        var sinceStep = 0f;
        var sinceLandmarks = 0f;
        while (true)
        {
            sinceStep += App.Time.UnscaledDelta;
            sinceLandmarks += App.Time.UnscaledDelta;
            var landmarks = _graph.Take(feed);
            _graph.Send(feed);
            if (landmarks is not null)
                sinceLandmarks = 0;
            // Landmarks without a face give the solver null at once. Without landmarks, null
            // follows after 0.5 s and then on each frame, since only a result resets
            // sinceLandmarks; the solver needs these repeated steps to ease to neutral.
            if (landmarks is not null || sinceLandmarks >= FaceTimeoutSeconds)
            {
                _solver.Step(landmarks?.Face is { } face ? FaceMeasures.Of(face, landmarks.Width, landmarks.Height) : null, sinceStep);
                sinceStep = 0;
            }
            await App.Frame.Next(untilStopped);
        }
    }
}
