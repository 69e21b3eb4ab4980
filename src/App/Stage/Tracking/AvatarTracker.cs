namespace Tesmira.Features;

/// <summary>
/// Moves the user's avatar as the camera sees the user. It runs one tracker, of the kind that the settings ask for, and passes each of its
/// samples to the avatar on this device and to the viewers.
/// </summary>
public sealed partial class AvatarTracker : Component
{
    private readonly ReactiveProperty<bool> _isFaceTracking = new();
    private readonly ReactiveProperty<bool> _vrikMode = new();
    private readonly CompositeDisposable _trackerSubscriptions = [];

    [Authored]
    private readonly AvatarController _avatarController;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly IAppPermission _appPermission;

    [Inject]
    private readonly EventTrackerTutorial _eventTrackerTutorial;

    [Inject]
    private readonly PcLive _pcLive;

    [Inject]
    private readonly NativePluginBroadcaster _nativePluginBroadcaster;

    [Inject]
    private readonly IScreenController _screenController;

    [Inject]
    private readonly DebugPerformanceConfig _debugPerformanceConfig;

    [Inject]
    private readonly FaceTrackerFactory _faceTrackerFactory;

    [Inject]
    private readonly MediaPipeHolisticService _holisticService;

    private IFaceTracker? _faceTracker;

    /// <summary>Whether tracking has been requested, even if the user has not allowed the camera.</summary>
    private bool _isRequested;

    public static Vector3 DefaultPos => Vector3.Zero;
    public static Vector3 DefaultRot => TrackingFace.DefaultRot;

    public AvatarController AvatarController => _avatarController;

    /// <summary>True while a tracker of the whole body runs.</summary>
    public ReadOnlyReactiveProperty<bool> VrikMode => _vrikMode;

    public string TrackingSystemName => _faceTracker?.TrackingSystemName ?? "";

    private bool MayTrack => (_appPermission.HasCameraPermission() || _developerTracker is not null) && !_pcLive.HidesAvatar;

    /// <summary>Starts tracking; without the user's permission, as soon as that is given.</summary>
    public void StartFaceTracking()
    {
        _isRequested = true;
        if (!MayTrack)
            return;
        var option = new FaceTrackingOption(_debugPerformanceConfig.ForceTrackingFrameRate.Value ?? _screenController.ActualTargetFrameRate);
        if (!IsAutoMotionEnabled)
            CallTracker(tracker => tracker.StartTracking(option));
        _isFaceTracking.Value = true;
    }

    public void StopFaceTracking()
    {
        if (!IsAutoMotionEnabled)
        {
            CallTracker(static tracker => tracker.StopTracking());
            if (_avatarController != null)
                _avatarController.Reset();
        }
        _isRequested = false;
        HasFace = false;
        _lastFace = default;
        _isFaceTracking.Value = false;
    }

    protected override void OnStart()
    {
        _nativePluginBroadcaster.CameraPermission.Subscribe(OnCameraPermission).AddTo(this);
        _holisticService.IsHandTrackingMode.Skip(1).Subscribe(_ => ChangeTracker()).AddTo(this);
        _appDataHolder
            .ExperimentalSettings.Select(static settings => settings.MediaPipeFaceTracking)
            .DistinctUntilChanged()
            .Skip(1)
            .Subscribe(_ => ChangeTracker())
            .AddTo(this);
        _screenController.PreferredTargetFrameRate.Skip(1).DebouncedByFrame().Where(_ => _isFaceTracking.Value).Subscribe(_ => Restart()).AddTo(this);
        SetupFaceTracker();
        if (_isRequested)
            StartFaceTracking();
    }

    protected override void OnDestroy()
    {
        StopFaceTracking();
        _trackerSubscriptions.Dispose();
        _faceTracker?.TearDown();
    }

    /// <summary>The user may answer the request for the camera while no avatar is shown; the camera must not open then.</summary>
    private void OnCameraPermission(bool isAllowed)
    {
        if (_isRequested)
            Restart();
        if (isAllowed)
            _eventTrackerTutorial.AllowCameraPermission();
        else
            _eventTrackerTutorial.DenyCameraPermission();
    }

    private void Restart()
    {
        // A tracker that runs ignores another start, and the new frame rate with it.
        if (_isFaceTracking.Value)
            StopFaceTracking();
        StartFaceTracking();
    }

    private void ChangeTracker()
    {
        if (_faceTracker is null)
            return;
        var wasRequested = _isRequested;
        if (_isFaceTracking.Value)
            StopFaceTracking();
        _trackerSubscriptions.Clear();
        _faceTracker.TearDown();
        SetupFaceTracker();
        if (wasRequested)
            StartFaceTracking();
    }

    private void SetupFaceTracker()
    {
        _faceTracker = _developerTracker?.Invoke() ?? _faceTrackerFactory.Create();
        _faceTracker.Setup();
        FollowFace(_faceTracker);
        if (_faceTracker is not IHolisticTracker holistic)
            return;
        FollowBody(holistic);
        _isFaceTracking.Subscribe(isTracking => _vrikMode.Value = isTracking).AddTo(_trackerSubscriptions);
    }

    /// <summary>A broken tracker must not break the window that asked for it.</summary>
    private void CallTracker(Action<IFaceTracker> tell)
    {
        try
        {
            if (_faceTracker is not null)
                tell(_faceTracker);
        }
        catch (Exception error)
        {
            App.Log.Error(error, this);
        }
    }
}
