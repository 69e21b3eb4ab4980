namespace Tesmira.Fishing;

/// <summary>Lets a player move one of the stage's cameras with their fingers.</summary>
public sealed class FreeCamera(Camera screen, StageObjects stage, PlayerManager playerManager)
{
    /// <summary>Shows the camera's view while the zoomer is on.</summary>
    public IDisposable Attach(MultiGameCameraZoomer zoomer, Func<StageObjects, VirtualCamera> which)
    {
        var camera = which(stage);
        zoomer.SetTouchCamera(screen, camera.Owner);
        var subscription = zoomer
            .OnCameraEnabledAsObservable.Skip(1)
            .Where(_ => camera != null)
            // When on, it has priority over the main camera, which is one above the default.
            .Subscribe(isOn => camera.Priority = StageObjects.DefaultCameraPriority + (isOn ? 2 : -1));
        zoomer.SetEnableShareBehaviour(playerManager.GetGameRole());
        return Disposable.Combine(subscription, Disposable.Create(() => camera.Priority = StageObjects.DefaultCameraPriority - 1));
    }
}
