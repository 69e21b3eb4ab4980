namespace Tesmira.Features;

/// <summary>Lets a world or a game put its own camera in the place of the stage's.</summary>
public sealed class MainCameraService
{
    private readonly Subject<Unit> _onSceneChanging = new();
    private Camera? _sceneMainCamera;
    private Camera? _overrideMainCamera;

    /// <summary>Whether gifts are in the picture: not in the closet, nor while decorating.</summary>
    public bool ShowsGifts => GetMainCamera() is { } camera && (camera.VisibleLayers & LayerValue.GiftLayerMask) != 0;

    /// <summary>Emits before the stage shows another scene, while the camera still sees the old one.</summary>
    public Observable<Unit> OnSceneChanging => _onSceneChanging;

    public void NotifySceneChange() => _onSceneChanging.OnNext(default);

    public void Initialize(Camera? mainCamera) => _sceneMainCamera = mainCamera;

    public Camera? GetMainCamera() => _overrideMainCamera != null ? _overrideMainCamera : _sceneMainCamera;

    /// <summary>Disables the previous camera; the caller must enable the new one. Null restores the stage's camera.</summary>
    public void SetMainCamera(Camera? camera)
    {
        if (_overrideMainCamera != null && _overrideMainCamera != camera)
            _overrideMainCamera.Enabled = false;
        _overrideMainCamera = camera;
        if (_sceneMainCamera != null)
            _sceneMainCamera.Enabled = camera == null;
    }

    public void Reset() => SetMainCamera(null);
}
