namespace Tesmira.Features;

/// <summary>The camera through which one member of a talk is seen.</summary>
public interface ICameraSource
{
    /// <summary>Moves the camera to this height, if this device controls it.</summary>
    void ResetPositionY(float y);

    Observable<CameraData> OnReceiveCameraData();
}

/// <summary>The user's own camera, every frame.</summary>
public sealed class LocalCameraSource(SceneObject camera) : ICameraSource
{
    public void ResetPositionY(float y) => camera.LocalPosition = camera.LocalPosition with { Y = y };

    public Observable<CameraData> OnReceiveCameraData() =>
        App.Frame.Each(Stage.Update).Select(_ => new CameraData(camera.LocalPosition, camera.LocalRotation));
}

/// <summary>Another member's camera, as received in their packets. Only that member can move it.</summary>
public sealed class RemoteCameraSource(string targetPumloId, ElasticMotionSyncService syncService) : ICameraSource
{
    public void ResetPositionY(float y) { }

    public Observable<CameraData> OnReceiveCameraData() =>
        Observable.Create<CameraData>(observer =>
        {
            var poses = new CameraInterpolator();
            return Disposable.Combine(
                App.Frame.Each(Stage.Update)
                    .Where(_ => poses.Update())
                    .Subscribe(_ => observer.OnNext(new CameraData(poses.Position, poses.Rotation))),
                Observable
                    .Interval(SarnetCameraSync.ReadInterval)
                    .Subscribe(_ =>
                        poses.UpdateCameraKeyframe(syncService.GetCurrentCameraTrackConsumer(targetPumloId)?.GetCameraData(targetPumloId))
                    )
            );
        });
}
