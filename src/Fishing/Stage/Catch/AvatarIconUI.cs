namespace Tesmira.Fishing;

/// <summary>The live face of a guest who waits in the harbour, seen by a camera of its own.</summary>
public sealed class AvatarIconUI : Component
{
    private const int Pixels = 96;

    private RenderTarget? _texture;
    private SceneObject? _target;
    private bool _isShowing;

    /// <summary>From the head to the camera.</summary>
    [Authored]
    private readonly Vector3 _offset;

    [Authored]
    private readonly Camera _avatarCamera;

    [Authored]
    private readonly TextureImage _face;

    /// <summary>What it says below the face.</summary>
    [Authored]
    public GameLocalizeText Word { get; private set; }

    public string TargetPumloId { get; set; } = "";

    /// <summary>Runs after the avatar's pose, which moves the head that the camera follows.</summary>
    protected override int LateOrder => 40;

    public Task Show()
    {
        if (_texture == null)
            _texture = new RenderTarget(Pixels, Pixels);
        _avatarCamera.Target = _texture;
        _face.Texture = _texture;
        Owner.Active = true;
        _isShowing = true;
        _avatarCamera.Enabled = true;
        Owner.KillTweens();
        return Owner.ScaleTo(Vector3.One, 0.5f).Finished(Lifetime);
    }

    public Task ResumeShow() => _isShowing ? Show() : Task.CompletedTask;

    public void Hide(bool updateStatus)
    {
        _isShowing &= !updateStatus;
        DisableCamera();
        Owner.KillTweens();
        Owner.ScaleTo(Vector3.Zero, 0.3f).Then(() => Owner.Active = false);
    }

    public Task SetCameraEnableWithPosition(SceneObject targetTransform, Vector3 targetRotation)
    {
        // The camera looks back at the face.
        _target = targetTransform;
        _avatarCamera.Owner.Angles = targetRotation + new Vector3(0, 180, 0);
        return Show();
    }

    public void DisableCamera() => _avatarCamera.Enabled = false;

    protected override void OnLate()
    {
        if (_target != null)
            _avatarCamera.Owner.Position = _target.Position + Vector3.Transform(_offset, _avatarCamera.Owner.Rotation);
        else if (_avatarCamera.Enabled)
            Hide(updateStatus: true);
    }

    protected override void OnDestroy()
    {
        if (_texture != null)
            _texture.Destroy();
    }
}
