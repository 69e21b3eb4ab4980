namespace Tesmira.Features;

/// <summary>The host's own camera and face tracking.</summary>
public interface ITrackingCamera
{
    void Start();

    void Stop();

    void SetAutoAdjust(bool auto);

    /// <summary>The newest record as <see cref="TrackingData.Parse"/> reads it; null or empty while there is none.</summary>
    string? GetTrackingData();
}

/// <summary>The tracker that leaves camera and face tracking to the host, and asks it for the face in every frame.</summary>
public sealed class FirebaseFaceTracker(
    ITrackingCamera faceTracking,
    FaceAutoAdjustSetting faceAutoAdjustSetting,
    IScreenController screenController,
    EventLogger eventLogger
) : IFaceTracker
{
    private readonly ReactiveProperty<TrackingFace> _face = new();
    private readonly AndroidTrackingParser _parser = new();
    private IDisposable? _subscriptions;
    private bool _isTracking;

    public ReadOnlyReactiveProperty<TrackingFace> TrackingFace => _face;
    public string TrackingSystemName => "FirebaseFaceTracker";

    public void Setup()
    {
        _subscriptions = Disposable.Combine(
            faceAutoAdjustSetting.Enable.Subscribe(faceTracking.SetAutoAdjust),
            App.Frame.Each(Stage.Update).Subscribe(_ => Update())
        );
        eventLogger.LogFaceTrackingStart(this);
    }

    public void TearDown() => _subscriptions?.Dispose();

    /// <summary>The host chooses its own frame rate.</summary>
    public void StartTracking(FaceTrackingOption option)
    {
        _isTracking = true;
        faceTracking.Start();
    }

    public void StopTracking()
    {
        _isTracking = false;
        faceTracking.Stop();
    }

    private void Update()
    {
        if (!_isTracking || screenController.IsUIMode || faceTracking.GetTrackingData() is not { Length: > 0 } text)
            return;
        if (_parser.GenerateEachFrameTrackingData(text) is not { } data)
            return;
        var sample = AvatarDataConverter.Convert(data);
        _face.OnNext(new TrackingFace(sample.Position, sample.GetQuaternionEuler(), sample.BlendShape.ToDictionary()));
    }
}

internal static class TrackingEvents
{
    public static void LogFaceTrackingStart(this EventLogger eventLogger, IFaceTracker tracker)
    {
        eventLogger.Environment.SetValue(EventEnvironmentValues.FaceTrackingType, tracker.TrackingSystemName);
        eventLogger.Log(EventLogs.FaceTrackingStart, App.Graphics.DeviceName);
    }
}
