namespace Tesmira.Features;

/// <summary>One member of a talk, rendered into a texture by its own camera. That member's device sends the camera's pose.</summary>
public sealed class VosselAvatar : Component
{
    /// <summary>Width by height of a cell that also shows the hands of somebody who waves.</summary>
    private const float WavingAspect = 0.7f;

    [Authored]
    private readonly Camera _targetCamera;

    [Inject]
    private readonly VosselService _vosselService;

    private float _fieldOfView;

    private readonly ReactiveProperty<bool> _isReady = new();

    [Authored]
    public AvatarModerator Avatar { get; private set; }

    [Authored]
    public AvatarBackground Background { get; private set; }

    /// <summary>Becomes true one frame after the first camera pose, and stays so.</summary>
    public ReadOnlyReactiveProperty<bool> IsReady => _isReady;
    public string PumloId { get; set; } = "";

    public void Setup(string pumloId, IAvatarSource? avatarSource, ICameraSource cameraSource)
    {
        PumloId = pumloId;
        var camera = _targetCamera.Owner;
        _fieldOfView = _targetCamera.FieldOfView;
        Background.SetTarget(Avatar.AvatarType);
        Avatar.SetSource(avatarSource);
        Avatar.Controller.SetLookAtTransform(camera);
        // The user's avatar is built once more when the talk is over. Their camera may then already show them in the closet.
        Avatar.OnAvatarConstructed.Where(_ => _vosselService.IsActive).Subscribe(_ => RaiseCameraToHead(cameraSource)).AddTo(this);
        var poses = cameraSource.OnReceiveCameraData().Share();
        poses.Subscribe(pose => (camera.LocalPosition, camera.LocalRotation) = pose).AddTo(this);
        poses.Take(1).DelayFrame(1).Subscribe(_ => _isReady.Value = true).AddTo(this);
    }

    public void LoadAvatar() => Avatar.ReloadAvatarDirect(PumloId);

    public void SetPosition(float x, float y, float z) => Owner.Position = new Vector3(x, y, z);

    public void Show()
    {
        _targetCamera.Enabled = true;
        Avatar.SetVisibility(true);
    }

    public void Hide()
    {
        _targetCamera.Enabled = false;
        Avatar.SetVisibility(false);
    }

    public void SetRenderTargetTexture(RenderTarget? target)
    {
        _targetCamera.Target = target;
        _targetCamera.Enabled = target != null;
        if (target != null)
            _targetCamera.FieldOfView = ChooseFieldOfView((float)target.Width / target.Height);
    }

    protected override void OnDestroy() => Avatar.Release();

    /// <summary>Side by side in a wide window, cells are high and narrow. There the avatar is seen from further away.</summary>
    private float ChooseFieldOfView(float aspect)
    {
        if (App.Screen.Width <= App.Screen.Height || aspect >= WavingAspect)
            return _fieldOfView;
        var halfHeight = MathF.Tan(float.DegreesToRadians(_fieldOfView / 2)) * WavingAspect / aspect;
        return 2 * float.RadiansToDegrees(MathF.Atan(halfHeight));
    }

    private void RaiseCameraToHead(ICameraSource cameraSource)
    {
        if (Avatar.CharacterView.GetTransform("Head") is { } head)
            cameraSource.ResetPositionY(head.Position.Y);
    }

    public sealed class Factory : Factory<VosselAvatar>;
}
