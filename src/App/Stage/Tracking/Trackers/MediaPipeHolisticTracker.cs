using Tesmira.Landmarks;

namespace Tesmira.Features;

/// <summary>Follows face, arms and fingers. It publishes nothing until it has seen a face.</summary>
public sealed class MediaPipeHolisticTracker(MediaPipeWebCam webCam, INativeInterfaceOutput nativeInterfaceOutput)
    : MediaPipeTracker(webCam, nativeInterfaceOutput, withBody: true),
        IHolisticTracker
{
    private readonly ReactiveProperty<FullIKMotion?> _fullIK = new();
    private MediaPipeHolisticFullIKMotionSolver? _fullIKMotionSolver;
    private MediaPipeHolisticLandmarkSet _landmarks;
    private bool _trackingValueUpdatedNeeded;
    private float _trackingUpdateTimer;

    /// <summary>For head, left hand, right hand and any hand: 1 while it is seen.</summary>
    private Vector4 _seen;

    /// <summary>For how many seconds each of them was seen since the last report.</summary>
    private Vector4 _durations;

    public ReadOnlyReactiveProperty<FullIKMotion?> TrackingFullIK => _fullIK;
    public override string TrackingSystemName => "MediaPipeHolisticTracker";

    protected override string DebugWindowPath => "Tesmira/Prefabs/MediaPipeHolisticDebugWindow";

    public void SetTargetAvatar(SceneObject solverParent, Animator avatarAnimator) =>
        _fullIKMotionSolver = new MediaPipeHolisticFullIKMotionSolver(
            avatarAnimator,
            solverParent.Get<MediaPipePoseSolver>() ?? solverParent.Add<MediaPipePoseSolver>(),
            new MediaPipeHandSolver(avatarAnimator)
        );

    protected override void OnRun(CancellationToken untilStopped)
    {
        // Otherwise arms that were up when the last run ended would stay up while only a face is seen.
        _landmarks = default;
        _trackingUpdateTimer = 0;
        App.Frame.Each(Stage.Fixed).Subscribe(_ => Publish()).RegisterTo(untilStopped);
    }

    protected override void OnLandmarks(LandmarkResult landmarks)
    {
        _landmarks = _landmarks.Follow(landmarks);
        var (_, _, face, _, left, right) = landmarks;
        _seen = new Vector4(Count(face), Count(left), Count(right), Count(left ?? right));

        static float Count(object? part) => part is null ? 0 : 1;
    }

    protected override void OnCameraFrameSent() => _trackingValueUpdatedNeeded = true;

    protected override void OnMinute(float solverFps, float frameFps)
    {
        Send(
            NativeEventUserEventLog.MakeViewItemMediaPipeHolisticAverageFps(
                solverFps,
                frameFps,
                _durations.X,
                _durations.Y,
                _durations.Z,
                _durations.W
            )
        );
        _durations = Vector4.Zero;
    }

    private void Publish()
    {
        if (!HasFace)
            return;
        _trackingUpdateTimer += App.Time.FixedStep;
        if (!_trackingValueUpdatedNeeded)
            return;
        PublishFace();
        // The arms of somebody who waved and left would stay up.
        if (IsFaceLost)
            _landmarks = default;
        if (_fullIKMotionSolver?.Solve(_landmarks) is { } motion)
        {
            _fullIK.OnNext(motion);
            _durations += _trackingUpdateTimer * _seen;
        }
        _trackingUpdateTimer = 0;
        _trackingValueUpdatedNeeded = false;
    }
}
