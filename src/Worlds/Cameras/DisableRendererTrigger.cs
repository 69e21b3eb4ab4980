namespace Tesmira.Worlds;

/// <summary>
/// Hides what would block the view while the world's camera is inside a volume, at once or by fading it. It is for what <see cref="ClearView"/>
/// doesn't fade, such as wide things, or particles that belong to no thing: the two would show what the other one hides.
/// </summary>
public sealed class DisableRendererTrigger : Component
{
    /// <summary>The level at which nothing is drawn.</summary>
    private const int MaxDitherLevel = 16;

    /// <summary>Hides the targets when the camera enters its bounding box. Leaving the next one shows them again; both may be the same.</summary>
    [Authored]
    private readonly Collider _enterCollider;

    [Authored]
    private readonly Collider _exitCollider;

    [Authored]
    private readonly List<Renderer> _targets = [];

    /// <summary>Whether the targets fade. Their shaders may read "_DitherLevel", but needn't.</summary>
    [Authored]
    private readonly bool _useDitherMaterial;

    [Authored]
    private readonly float _ditherTime = 0.5f;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    private (bool Enter, bool Exit) _wasIn;
    private bool _isHidden;
    private int _ditherLevel;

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
            Tween
                .Value(_ditherLevel, isHidden ? MaxDitherLevel : 0, _ditherTime, level => SetDitherLevel((int)level))
                .With(Ease.Linear)
                .BoundTo(this);
        else
            SetShown(!isHidden);
    }

    private bool ContainsCamera(Collider volume) => volume.Bounds.Contains(_cameraManager.Camera.Owner.Position);

    private void SetShown(bool isShown) => _targets.ForEach(target => target.Enabled = isShown);

    private void SetDitherLevel(int level)
    {
        _ditherLevel = level;
        foreach (var target in _targets)
        {
            target.OwnValues().Set("_DitherLevel", level);
            target.Opacity = 1 - (float)level / MaxDitherLevel;
        }
    }
}
