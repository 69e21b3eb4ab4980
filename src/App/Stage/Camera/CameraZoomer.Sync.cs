namespace Tesmira.Features;

// Synchronising the cameras of a live: the owner sends theirs, and those of the viewers follow it.
public sealed partial class CameraZoomer
{
    private static readonly TimeSpan SyncStreamerInterval = TimeSpan.FromSeconds(1);

    /// <summary>In seconds. Until the others know that a game is over, the usual view would show everybody too large behind its panels.</summary>
    private const double PauseAfterGame = 2;

    /// <summary>In metres.</summary>
    private const float SameDistance = 0.01f;

    private readonly CameraInterpolator _cameraInterpolator = new();
    private readonly SerialDisposable _sending = new();
    private double _sendsAgainAt;

    /// <summary>How high the broadcaster's camera stands at its preset, as far as this live has shown.</summary>
    private float? _heightOfBroadcaster;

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
            // Whoever zooms or dresses moves it to another distance, which is another height, too. Nearer, it is almost the same.
            var nearer = TargetCamera.LocalPosition.Z - PresetView.Place.Z;
            if (Math.Abs(nearer) < SameDistance || (nearer > 0 && _heightOfBroadcaster is null))
                _heightOfBroadcaster = TargetCamera.LocalPosition.Y;
        }
    }

    private void SetUpSync()
    {
        _sarnetCameraSync.StandBy(TargetCamera);
        _sarnetCameraSync.LatestCameraData.Subscribe(_cameraInterpolator.UpdateCameraKeyframe).AddTo(this);
        _liveService.MediaOwnerPumloId.Subscribe(_ => _heightOfBroadcaster = null).AddTo(this);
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
        if (CanMoveCamera && TargetCamera is { } camera && App.Time.UnscaledNow >= _sendsAgainAt)
            _sarnetCameraSync.SendMotion(PlaceForViewers(camera));
        _elasticMotionSyncService.GetCurrentAvatarMotionTrackBuilder(_appDataHolder.PumloId)?.EnqueueAvatarRootRotY(_avatarRotationY.Value);
    }

    /// <summary>
    /// Where viewers' cameras belong. Their windows may be narrower than the owner's, and would cut off guests whom she sees. So a wide window sends
    /// its camera from farther away, at most from where the usual view shows everybody.
    /// </summary>
    internal Vector3 PlaceForViewers(SceneObject camera)
    {
        var place = camera.LocalPosition;
        if (_liveService.PlayingLiveGameId > 0)
            return place;
        // Before an owner who dresses stands only their own camera. Viewers see everybody, from before the middle of the stage.
        place.X -= PresetView.Place.X;
        var distance = AvatarZ - place.Z;
        var usual = AvatarZ - PresetView.Place.Z;
        if (distance >= usual || _liveService.CollabUsers.Count == 0)
            return place;
        var forward = Vector3.Transform(Vector3.UnitZ, camera.LocalRotation);
        var middle = place.Y + forward.Y / forward.Z * distance;
        var farther = Math.Min(usual / distance, StageLens.Wideness);
        var height = float.Lerp(FindZoomHeight(camera, middle), place.Y, farther);
        return new Vector3(place.X, Math.Max(height, Math.Min(place.Y, BottomY)), AvatarZ - farther * distance);
    }
}
