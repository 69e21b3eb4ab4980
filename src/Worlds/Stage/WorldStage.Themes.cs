namespace Tesmira.Worlds;

// The change from one theme to the next: the old one's objects sink into the ground and the new one's rise, while sky and ground dim.
public sealed partial class WorldStage
{
    private const float ThemeSeconds = 0.7f;
    private const float DimSeconds = ThemeSeconds / 2;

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

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _themeChange);

    /// <param name="light">1 leaves the colours of sky and ground as they are.</param>
    private void SetDaylight(float light)
    {
        // The sky's shader doubles its tint.
        if (App.Graphics.Sky != null)
            App.Graphics.Sky.Set("_Tint", new Vector4(light / 2));
        if (_ground != null)
            _ground.OwnValues().Set("_Color", new Color(light, light, light));
    }

    /// <summary>A day dims until it is as dark as the evening that follows or precedes it.</summary>
    private static float DaylightAtChange(WorldTheme theme, WorldTheme other) => Brightness(theme.Light) < Brightness(other.Light) ? 1 : 0.5f;

    private static float Brightness(Color light) => light.R + light.G + light.B;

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
        SinkAll(but: leaving);
        if (previous != null)
        {
            var hiding = new Sequence().Insert(DimSeconds, Tween.Value(1, DaylightAtChange(previous, theme), DimSeconds, SetDaylight));
            if (leaving != null)
                // Slowly first: nearly until the new ones rise, there are trees.
                hiding.Insert(0, GrowTo(leaving, 0).With(Ease.InCubic));
            await hiding.Finished(cancel);
            SinkAll(but: null);
        }

        if (theme.Skybox != null)
            App.Graphics.Sky = theme.Skybox;
        if (_ground != null && theme.Ground != null)
            _ground.SharedMaterials = [theme.Ground];
        var rising = _themeObjects.GetValueOrDefault(theme.Key);
        if (rising != null)
            rising.Active = true;
        if (previous == null)
        {
            // Whoever enters the world finds it complete.
            SetDaylight(1);
            _lightColorService.UpdateGlobalLightColor(theme.Light);
            if (rising != null)
                SetHeight(rising, 1);
            return;
        }
        var showing = new Sequence()
            .Insert(0, Tween.Value(DaylightAtChange(theme, previous), 1, DimSeconds, SetDaylight))
            .Insert(0, FadeLight(theme.Light));
        if (rising != null)
            showing.Insert(0, GrowTo(rising, 1).With(Ease.OutBack));
        await showing.Finished(cancel);
    }

    private Tween FadeLight(Color light) =>
        Tween
            .To(() => _lightColorService.GlobalLightColor.CurrentValue, _lightColorService.UpdateGlobalLightColor, light, ThemeSeconds)
            .BoundTo(Owner);
}
