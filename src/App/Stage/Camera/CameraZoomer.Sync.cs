namespace Tesmira.Features;

// Synchronising the cameras of a live: the owner sends theirs, and those of the viewers follow it.
public sealed partial class CameraZoomer
{
    private static readonly TimeSpan SyncStreamerInterval = TimeSpan.FromSeconds(1);

    /// <summary>In seconds. Until the others know that a game is over, the usual view would show everybody too large behind its panels.</summary>
    private const double PauseAfterGame = 2;

    private readonly CameraInterpolator _cameraInterpolator = new();
    private readonly SerialDisposable _sending = new();
    private double _sendsAgainAt;

    [Inject]
    private readonly SarnetCameraSync _sarnetCameraSync;

    [Inject]
    private readonly ElasticMotionSyncService _elasticMotionSyncService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    protected override void OnUpdate()
    {
        if (_cameraInterpolator.Update() && !CanMoveCamera && TargetCamera != null)
        {
            TargetCamera.Position = _cameraInterpolator.Position;
            TargetCamera.Rotation = _cameraInterpolator.Rotation;
        }
    }

    private void SetUpSync()
    {
        _sarnetCameraSync.StandBy(TargetCamera);
        _sarnetCameraSync.LatestCameraData.Subscribe(_cameraInterpolator.UpdateCameraKeyframe).AddTo(this);
        _liveService
            .PlayingLiveGame.Pairwise()
            .Where(static games => games.Previous is not null)
            .Subscribe(_ => _sendsAgainAt = App.Time.UnscaledNow + PauseAfterGame)
            .AddTo(this);
        _elasticMotionSyncService.OnActiveProviderChanged.Subscribe(_ => RestartSync()).AddTo(this);
        Disposable.Combine(_sending, Disposable.Create(_sarnetCameraSync.StopSync)).AddTo(this);
    }

    private void RestartSync()
    {
        _sending.Disposable = null;
        _sarnetCameraSync.StopSync();
        if (!_elasticMotionSyncService.IsAvailableCameraSync)
            return;
        _sarnetCameraSync.StartSync(CanMoveCamera, CanMoveCamera ? _appDataHolder.PumloId : _liveService.MediaOwnerPumloId.Value ?? "");
        _sending.Disposable = Observable.Interval(SyncStreamerInterval).Subscribe(_ => SendData());
    }

    private void SendData()
    {
        if (CanMoveCamera && App.Time.UnscaledNow >= _sendsAgainAt)
            _sarnetCameraSync.SendMotion();
        _elasticMotionSyncService.GetCurrentAvatarMotionTrackBuilder(_appDataHolder.PumloId)?.EnqueueAvatarRootRotY(_avatarRotationY.Value);
    }
}
