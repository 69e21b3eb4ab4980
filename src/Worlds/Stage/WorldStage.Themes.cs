namespace Tesmira.Worlds;

// The change from one theme to the next: the new one's objects have risen before the old ones sink into the ground, while the colours blend.
public sealed partial class WorldStage
{
    private const float ThemeSeconds = 0.7f;

    /// <summary>How deep under the ground they begin to grow, so that nobody sees them flat: treetops would lie on the lawn like pancakes.</summary>
    private const float SunkDepth = 4;

    /// <summary>In metres: so near a treetop touches the camera, which moves on before the picture is drawn.</summary>
    private const float AroundCamera = 0.3f;

    private readonly Dictionary<string, SceneObject> _themeObjects = [];

    [Authored]
    private readonly MeshRenderer? _ground;

    [Inject]
    private readonly WorldThemeManager _themeManager;

    [Inject]
    private readonly LightColorService _lightColorService;

    private WorldTheme? _currentTheme;
    private CancellationTokenSource? _themeChange;

    /// <summary>Shown during the change.</summary>
    private Material? _blendedSky;

    // The world's sky is only shown while this object is active: until the runner starts, the live's stage may be shown.
    private Material? _skyBefore;

    protected override void OnEnable() => _skyBefore = App.Graphics.Sky;

    protected override void OnDisable()
    {
        App.Graphics.Sky = _skyBefore;
        // Without themes, as in a room, the light isn't the stage's.
        if (_currentTheme != null)
            _lightColorService.ResetLightColor();
    }

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _themeChange);
        if (_blendedSky != null)
            _blendedSky.Destroy();
    }

    /// <param name="part">0 shows the colours of the previous theme, 1 those of the new one.</param>
    private void BlendColors(WorldTheme previous, WorldTheme theme, float part)
    {
        if (theme.Skybox != null)
            App.Graphics.Sky = part < 1 && previous.Skybox != null ? BlendSky(previous.Skybox, theme.Skybox, part) : theme.Skybox;
        if (_ground == null || theme.Ground == null)
            return;
        _ground.SharedMaterials = [theme.Ground];
        _ground.OwnValues().Blend(previous.Ground != null ? previous.Ground : theme.Ground, theme.Ground, part);
    }

    private Material BlendSky(Material previous, Material next, float part)
    {
        if (_blendedSky == null)
            _blendedSky = next.Copy();
        _blendedSky.Blend(previous, next, part);
        return _blendedSky;
    }

    private void SetupThemes()
    {
        foreach (var themed in Owner.GetAllBelow<WorldThemeObject>(inactiveToo: true))
            _themeObjects[themed.ThemeKey] = themed.Owner;
        SinkAll(but: null);
        _themeManager
            .CurrentTheme.Where(theme => theme != null && theme != _currentTheme)
            .Subscribe(theme => ChangeThemeAsync(theme!, CancellationTokenSourceHelper.Recreate(ref _themeChange)).Forget())
            .AddTo(this);
    }

    private void SinkAll(SceneObject? but)
    {
        foreach (var themed in _themeObjects.Values)
            if (themed != but)
            {
                SetHeight(themed, 0);
                themed.Active = false;
            }
    }

    private static Tween GrowTo(SceneObject themed, float height) =>
        Tween.To(() => themed.LocalScale.Y, value => SetHeight(themed, value), height, ThemeSeconds).BoundTo(themed);

    private static void SetHeight(SceneObject themed, float height)
    {
        themed.LocalScale = new(1, height, 1);
        themed.LocalPosition = themed.LocalPosition with { Y = -SunkDepth * Math.Max(0, 1 - height) };
        foreach (var part in themed.GetAllBelow<MeshRenderer>(inactiveToo: true))
            part.Enabled = height == 1 || !IsPassingCamera(part.Bounds);
    }

    /// <summary>From inside a treetop that rises or sinks past the camera, one would see nothing else.</summary>
    private static bool IsPassingCamera(Bounds tree)
    {
        if (App.Scene.MainCamera is not { } camera)
            return false;
        var margin = new Vector3(AroundCamera);
        var top = new Bounds(tree.Min with { Y = tree.Center.Y }, tree.Max);
        return top.Touches(new(camera.Owner.Position - margin, camera.Owner.Position + margin));
    }

    private async Task ChangeThemeAsync(WorldTheme theme, CancellationToken cancel)
    {
        WorldDebugLog.AddLog($"Change Theme = {theme.Key}");
        var previous = _currentTheme;
        _currentTheme = theme;
        var leaving = previous == null ? null : _themeObjects.GetValueOrDefault(previous.Key);
        var rising = _themeObjects.GetValueOrDefault(theme.Key);
        SinkAll(but: leaving);
        if (rising != null)
            rising.Active = true;
        if (previous == null)
        {
            // Whoever enters the world finds it complete.
            BlendColors(theme, theme, 1);
            _lightColorService.UpdateGlobalLightColor(theme.Light);
            if (rising != null)
                SetHeight(rising, 1);
            return;
        }
        var change = new Sequence()
            .Insert(0, Tween.Value(0, 1, ThemeSeconds, part => BlendColors(previous, theme, part)))
            .Insert(0, FadeLight(theme.Light));
        if (rising != null)
            change.Insert(0, GrowTo(rising, 1).With(Ease.OutBack));
        if (leaving != null)
            // Slowly first: the new ones stand there before these are gone.
            change.Insert(0, GrowTo(leaving, 0).With(Ease.InCubic));
        await change.Finished(cancel);
        SinkAll(but: rising);
    }

    private Tween FadeLight(Color light) =>
        Tween
            .To(() => _lightColorService.GlobalLightColor.CurrentValue, _lightColorService.UpdateGlobalLightColor, light, ThemeSeconds)
            .BoundTo(Owner);
}
