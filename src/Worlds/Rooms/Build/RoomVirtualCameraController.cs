namespace Tesmira.Worlds;

/// <summary>The room's cameras: the limits and the stored position of the one that follows the avatar, and the change to the build cameras.</summary>
public sealed class RoomVirtualCameraController : Component
{
    private static readonly RoomCameraSaveParameter FullScreenDefault = new(2.8f, new(0, 1.65f, 4), new(15, 180));
    private static readonly RoomCameraSaveParameter HalfScreenDefault = new(2.8f, new(0, 1.65f, 1), new(15, 180));

    [Authored]
    private readonly WorldCameraClampData _worldCameraClampData = new();

    [Authored]
    private readonly CameraBrain _virtualCameraBrain;

    /// <summary>Of the floor, and of the front, left and right wall.</summary>
    [Authored(Count = 4)]
    private readonly List<RoomVirtualCamera> _buildCameras = [];

    /// <summary>Covers the cut between the floor and a wall.</summary>
    [Authored]
    private readonly CanvasGroup _cameraTransition;

    [Authored]
    private readonly float _blendSeconds = 0.4f;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly Preference _preference;

    [Inject]
    private readonly WorldCameraManager _worldCameraManager;

    [Inject]
    private readonly MultiGameResourceManager _resources;

    [Inject]
    private readonly RoomCameraMover _cameraMover;

    private RoomCameraMode? _shown;
    private bool _needToSaveCameraPosition;

    public bool IsPannedByMouse => _buildCameras.Exists(static camera => camera.Running && camera.IsPannedByMouse);

    public void Connect() => _buildCameras.ForEach(static camera => camera.Connect());

    public void SetCameraChaiseSettings(bool isChaise) => _buildCameras.ForEach(camera => camera.IsChaiseHost = isChaise);

    /// <summary>Restores the camera's stored position, and stores the new one when the room closes.</summary>
    public void LoadAndSetCameraPositionFromLocalSave()
    {
        _needToSaveCameraPosition = true;
        SetupCameraPositionFromParameter(RoomCameraSaveParameter.LoadFromPreference(_appDataHolder.PumloId, _preference));
    }

    public void SetupCameraPositionFromParameter(RoomCameraSaveParameter? parameter)
    {
        if (parameter is { IsValid: true })
            _worldCameraManager.SetTpsParameter(parameter.Radius, parameter.LookAtOffset, parameter.Angle);
    }

    public RoomCameraSaveParameter CreateCameraSaveParameter()
    {
        var view = _worldCameraManager.ChosenParameter;
        return new(view.Radius, view.LookAtOffset, view.Angle);
    }

    /// <summary>Switches to the build camera of a surface; null switches back to the avatar.</summary>
    public void SetVirtualCamera(RoomCameraMode? surface)
    {
        if (surface == _shown)
            return;
        var isCut = surface is not null && _shown is not null && (surface == RoomCameraMode.Floor || _shown == RoomCameraMode.Floor);
        if (isCut || surface is null || _shown is null)
            ShowTransition(isCut ? 1 : 0.5f);
        _shown = surface;
        _virtualCameraBrain.BlendSeconds = isCut ? 0 : _blendSeconds;
        foreach (var (index, camera) in _buildCameras.Index())
            camera.Owner.Active = surface == (index == 0 ? RoomCameraMode.Floor : RoomCameraMode.BackWall + index);
    }

    /// <summary>Shifts the room into the upper third of the screen, above a showroom's panel. In a wide window, the panel stands beside it.</summary>
    public IDisposable ShowAbovePanel(Observable<bool> isPanelShown) =>
        isPanelShown
            .CombineLatest(_worldCameraManager.OnShouldCameraUpdate, static (isShown, _) => isShown && App.Screen.Width <= App.Screen.Height)
            .DistinctUntilChanged()
            .Subscribe(Shift);

    /// <summary>Completes when the camera has moved there.</summary>
    public async Task ApplyProfileAvatarCameraParameterAsync(bool isFullScreen, CancellationToken cancel)
    {
        var path = isFullScreen
            ? RoomAdditionalFileNames.ProfileAvatarFullScreenCameraParameter
            : RoomAdditionalFileNames.ProfileAvatarHalfScreenCameraParameter;
        var file = await _resources.LoadAssetAsync<TextAsset>(RoomService.ServiceName, path, cancel);
        SetupCameraPositionFromParameter(
            (file != null ? RoomJson.Read<RoomCameraSaveParameter>(file.Text) : null) ?? (isFullScreen ? FullScreenDefault : HalfScreenDefault)
        );
        await _cameraMover.ShowFacesAsync(cancel);
        await _worldCameraManager.OnAfterCameraUpdated.FirstAsync(cancel);
    }

    protected override void OnCreate()
    {
        _worldCameraManager.SetOverrideDefaultTpsParameter(4, new(0, 1.5f, 0), new(15, 180));
        _worldCameraManager.SetCameraClampData(_worldCameraClampData);
    }

    protected override void OnDestroy()
    {
        if (_needToSaveCameraPosition)
            CreateCameraSaveParameter().SaveToPreference(_appDataHolder.PumloId, _preference);
    }

    private void Shift(bool isAbovePanel)
    {
        var view = _worldCameraManager.VirtualCamera!;
        view.KillTweens();
        Tween.To(() => view.Offset, offset => view.Offset = offset, new Vector3(0, isAbovePanel ? -1.7f : 0, 0), 0.3f).BoundTo(view);
    }

    private void ShowTransition(float alpha)
    {
        _cameraTransition.KillTweens();
        _cameraTransition.Owner.Active = true;
        _cameraTransition.Alpha = alpha;
        _cameraTransition.FadeTo(0, 0.25f).Then(() => _cameraTransition.Owner.Active = false);
    }
}
