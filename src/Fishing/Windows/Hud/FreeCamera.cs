namespace Tesmira.Fishing;

internal static class FreeCamera
{
    /// <summary>Lets the zoomer move a camera of the stage, and shows that camera's view while the zoomer is on.</summary>
    public static IDisposable AttachCamera(this MultiGameCameraZoomer zoomer, Camera screen, VirtualCamera camera, RoleType role)
    {
        zoomer.SetTouchCamera(screen, camera.Owner);
        var subscription = zoomer
            .OnCameraEnabledAsObservable.Skip(1)
            .Where(_ => camera != null)
            .Subscribe(isOn =>
            {
                camera.FieldOfView = screen.FieldOfView;
                // When on, it has priority over the main camera, which is one above the default.
                camera.Priority = StageObjects.DefaultCameraPriority + (isOn ? 2 : -1);
            });
        zoomer.SetEnableShareBehaviour(role);
        return Disposable.Combine(subscription, Disposable.Create(() => camera.Priority = StageObjects.DefaultCameraPriority - 1));
    }
}
