namespace Tesmira.Features;

/// <summary>Lets those who watch a live see the stage as its owner has framed it.</summary>
public sealed class SarnetCameraSync(ElasticMotionSyncService syncService)
{
    internal static readonly TimeSpan ReadInterval = TimeSpan.FromMilliseconds(50);
    private readonly ReactiveProperty<CameraData?> _latestCameraData = new();
    private readonly SerialDisposable _reading = new();
    private SceneObject? _camera;
    private bool _isSender;
    private string _cameraOwnerPumloId = "";

    /// <summary>Emits every pose that is read, even an unchanged one.</summary>
    public ReadOnlyReactiveProperty<CameraData?> LatestCameraData => _latestCameraData;

    /// <summary>Sets the camera whose pose is sent.</summary>
    public void StandBy(SceneObject? cameraTransform) => _camera = cameraTransform;

    public void StartSync(bool isSender, string cameraOwnerPumloId)
    {
        _isSender = isSender;
        _cameraOwnerPumloId = cameraOwnerPumloId;
        _reading.Disposable = isSender ? null : Observable.Interval(ReadInterval).Subscribe(_ => ReceiveMotion(cameraOwnerPumloId));
    }

    public void StopSync() => _reading.Disposable = null;

    /// <param name="place">Where the camera should stand for others.</param>
    public void SendMotion(Vector3 place)
    {
        if (_isSender && _camera != null)
            syncService.GetCurrentCameraTrackBuilder()?.EnqueueCameraMotion(_cameraOwnerPumloId, place, _camera.LocalAngles);
    }

    public void ReceiveMotion(string targetPumloId)
    {
        if (syncService.GetCurrentCameraTrackConsumer(targetPumloId)?.GetCameraData(targetPumloId) is { } pose)
            _latestCameraData.OnNext(pose);
    }
}
