namespace Tesmira.Features;

/// <summary>The view's own face tracker, which the host's settings may choose in place of the host's.</summary>
public sealed class MediaPipeFaceTracker(
    MediaPipeWebCam webCam,
    INativeInterfaceOutput nativeInterfaceOutput,
    EventLogger eventLogger,
    MediaPipeFaceTracker.Report report
) : MediaPipeTracker(webCam, nativeInterfaceOutput, withBody: false)
{
    public override string TrackingSystemName => "MediaPipeFaceTracker";

    protected override string DebugWindowPath => "Tesmira/Prefabs/MediaPipeDebugWindow";

    public override void Setup() => eventLogger.LogFaceTrackingStart(this);

    protected override void OnCameraFrameSent() => PublishFace();

    protected override void OnMinute(float solverFps, float frameFps)
    {
        if (!report.IsSolveFpsSent)
            Send(NativeEventUserEventLog.MakeViewItemMediaPipeAverageFps(solverFps));
        report.IsSolveFpsSent = true;
    }

    /// <summary>The rate is reported once in a run of the app, however many trackers come and go.</summary>
    public sealed class Report
    {
        public bool IsSolveFpsSent { get; set; }
    }
}
