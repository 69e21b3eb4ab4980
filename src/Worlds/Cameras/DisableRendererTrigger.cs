namespace Tesmira.Worlds;

/// <summary>
/// Hides what would block the view while the world's camera is inside a volume, at once or by fading it. It is for what <see cref="ClearView"/>
/// doesn't fade, such as wide things, or particles that belong to no thing: the two would show what the other one hides.
/// </summary>
public sealed class DisableRendererTrigger : Component
{
    /// <summary>Hides the targets when the camera enters its bounding box. Leaving the next one shows them again; both may be the same.</summary>
    [Authored]
    private readonly Collider _enterCollider;

    [Authored]
    private readonly Collider _exitCollider;

    [Authored]
    private readonly List<Renderer> _targets = [];

    /// <summary>Whether the targets fade.</summary>
    [Authored]
    private readonly bool _useDitherMaterial;

    [Authored]
    private readonly float _ditherTime = 0.5f;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    private (bool Enter, bool Exit) _wasIn;
    private bool _isHidden;
    private float _opacity = 1;

    protected override void OnUpdate()
    {
        var enter = ContainsCamera(_enterCollider);
        var exit = ContainsCamera(_exitCollider);
        var isHidden = (enter && !_wasIn.Enter) || (_isHidden && !(_wasIn.Exit && !exit));
        _wasIn = (enter, exit);
        if (isHidden == _isHidden)
            return;
        _isHidden = isHidden;
        this.KillTweens();
        if (_useDitherMaterial)
            Tween.Value(_opacity, isHidden ? 0 : 1, _ditherTime, SetOpacity).With(Ease.Linear).BoundTo(this);
        else
            SetShown(!isHidden);
    }

    private bool ContainsCamera(Collider volume) => volume.Bounds.Contains(_cameraManager.Camera.Owner.Position);

    private void SetShown(bool isShown) => _targets.ForEach(target => target.Enabled = isShown);

    private void SetOpacity(float opacity)
    {
        _opacity = opacity;
        foreach (var target in _targets)
            target.Opacity = opacity;
    }
}
