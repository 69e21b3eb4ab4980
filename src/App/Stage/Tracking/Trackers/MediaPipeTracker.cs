using Tesmira.Landmarks;

namespace Tesmira.Features;

/// <summary>
/// What the view's own trackers share: they open the camera, send its frames to the models at a steady pace, and solve the head from the newest face.
/// When the face leaves, its last pose stays.
/// </summary>
public abstract class MediaPipeTracker(MediaPipeWebCam webCam, INativeInterfaceOutput nativeInterfaceOutput, bool withBody) : IFaceTracker
{
    private const int TargetFps = 30;

    /// <summary>For this many seconds after a face is lost, its last sample is solved again, so that the filters settle on it.</summary>
    private const float HeadSolverStopThreshold = 3;
    private const int SecondsBetweenReports = 60;
    private readonly ReactiveProperty<TrackingFace> _face = new();
    private readonly LandmarkGraph _graph = new(withBody);
    private readonly MediaPipeHeadSolver _headSolver = new();
    private readonly Vector3[] _aspectFixLandmarks = new Vector3[FaceLandmarker.PointCount];
    private readonly List<Rates> _ratesLog = [];
    private CancellationTokenSource? _run;
    private MediaPipeDebugWindow? _debugWindow;
    private LandmarkResult? _lastWithFace;
    private Rates _rates;
    private Rates _latestRates;
    private NormalizedRect _faceRect;
    private int _sendLogCounter;
    private float _timer;
    private float _sendTimer;
    private float _faceNotUpdatedTimer;

    public ReadOnlyReactiveProperty<TrackingFace> TrackingFace => _face;
    public abstract string TrackingSystemName { get; }

    /// <summary>The camera's image with the landmarks; created on first use, and hidden at first.</summary>
    public SceneObject DebugWindow
    {
        get
        {
            if (_debugWindow == null)
                _debugWindow = App.Assets.Load<ObjectTemplate>(DebugWindowPath)!.Create().Require<MediaPipeDebugWindow>();
            return _debugWindow.Owner;
        }
    }

    protected abstract string DebugWindowPath { get; }

    /// <summary>Whether a face has been seen in this run.</summary>
    protected bool HasFace => _lastWithFace is not null;

    /// <summary>Whether the face has been gone for so long that the user has probably left.</summary>
    protected bool IsFaceLost => _faceNotUpdatedTimer >= HeadSolverStopThreshold;

    public virtual void Setup() { }

    public void StartTracking(FaceTrackingOption option)
    {
        if (_run is not null)
            return;
        _run = new CancellationTokenSource();
        RunAsync(Math.Clamp(option.PreferredVideoFramesPerSecond, 1, TargetFps), _run.Token).Forget();
    }

    public void StopTracking() => CancellationTokenSourceHelper.SafeRelease(ref _run);

    public void TearDown()
    {
        StopTracking();
        _graph.Dispose();
        if (_debugWindow != null)
            _debugWindow.Owner.Destroy();
    }

    /// <summary>Called when the camera has started. Its frames arrive until the token is cancelled.</summary>
    protected virtual void OnRun(CancellationToken untilStopped) { }

    protected virtual void OnLandmarks(LandmarkResult landmarks) { }

    protected abstract void OnCameraFrameSent();

    /// <summary>Once a minute, with the mean numbers of face results and of frames in a second.</summary>
    protected abstract void OnMinute(float solverFps, float frameFps);

    protected void Send(Dictionary<string, object?> message) => nativeInterfaceOutput.SendEvent(message);

    protected void PublishFace()
    {
        if (_lastWithFace is not ({ } width, { } height, { } face, _, _, _))
            return;
        if (!IsFaceLost)
        {
            var size = new Vector2(width, height);
            var aspect = size / Math.Min(width, height);
            for (var i = 0; i < _aspectFixLandmarks.Length; i++)
                _aspectFixLandmarks[i] = new Vector3(
                    aspect * (face.Points[i].AsVector2() / size - new Vector2(0.5f)),
                    face.Points[i].Z / width - 0.5f * aspect.X * aspect.Y
                );
            _faceRect = new NormalizedRect(face.Roi.Center.X / width, face.Roi.Size / width, face.Roi.Size / height, face.Roi.Angle);
            _headSolver.UpdateLandmarks(_aspectFixLandmarks, _faceRect);
        }
        _face.OnNext(new TrackingFace(_headSolver.HeadPosition, _headSolver.HeadRotation, _headSolver.BlendShapes));
    }

    private async Task RunAsync(int fps, CancellationToken untilStopped)
    {
        _lastWithFace = null;
        var feed = await webCam.StartInput(fps, untilStopped);
        Send(NativeEventUserEventLog.MakeViewItemMediaPipeResolution(feed.Size.Width, feed.Size.Height));
        App.Frame.Each(Stage.Update).Subscribe(_ => Update(feed, 1f / fps)).RegisterTo(untilStopped);
        OnRun(untilStopped);
    }

    private void Update(CameraFeed feed, float interval)
    {
        var seconds = App.Time.Delta;
        _timer += seconds;
        _sendTimer += seconds;
        _faceNotUpdatedTimer += seconds;
        _rates.Frames++;
        // Taken before the next camera frame is sent, because the graph works on one at a time.
        if (_graph.Take(feed) is { } landmarks)
            Take(landmarks, feed);
        if (_sendTimer > interval)
        {
            _sendTimer %= interval; // missed camera frames are not sent later
            _rates.CameraFrames++;
            _graph.Send(feed);
            OnCameraFrameSent();
        }
        if (_timer > 1)
            EndSecond();
    }

    private void Take(LandmarkResult landmarks, CameraFeed feed)
    {
        if (landmarks.Face is not null)
        {
            _lastWithFace = landmarks;
            _faceNotUpdatedTimer = 0;
            _rates.Faces++;
        }
        OnLandmarks(landmarks);
        if (_debugWindow != null && _debugWindow.Owner.Active)
            _debugWindow.Show(feed.Texture, landmarks, _headSolver, _latestRates.Faces, _latestRates.CameraFrames, _faceRect);
    }

    private void EndSecond()
    {
        _timer--;
        _latestRates = _rates;
        _rates = default;
        _headSolver.SetFpsForLpfAfactor(_latestRates.Faces);
        _ratesLog.Add(_latestRates);
        _sendLogCounter++;
        if (_sendLogCounter <= SecondsBetweenReports)
            return;
        _sendLogCounter -= SecondsBetweenReports;
        OnMinute((float)_ratesLog.Average(rates => rates.Faces), (float)_ratesLog.Average(rates => rates.Frames));
        _ratesLog.Clear();
    }

    /// <summary>How many of each there were in one second.</summary>
    private record struct Rates(int Frames, int CameraFrames, int Faces);
}
