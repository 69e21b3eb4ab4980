namespace Tesmira.Features;

/// <summary>
/// Night falls for a firework show. On a stage, a veil behind the people hides the background. In a room or a world, walls and ground would cut the veil:
/// there the light goes, and the veil hangs before the sky.
/// </summary>
public sealed class Nightfall : Component
{
    /// <summary>As long as the veil.</summary>
    private const float Seconds = 19;
    private const float FadeSeconds = 0.9f;

    /// <summary>In metres from the camera: behind all that stands in a world.</summary>
    private const float SkyDistance = 250;

    /// <summary>What is left of the light. Faces are still seen.</summary>
    private static readonly Color Night = new(0.5f, 0.5f, 0.7f);

    [Authored]
    private readonly SceneObject _veil;

    [Inject]
    private readonly LightColorService _lightColorService;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    private double _beginTime;

    /// <summary>After the gift has taken its place in the picture.</summary>
    protected override int LateOrder => 51;

    private static bool HasSurroundings =>
        App.Scene.GetAll<AvatarModerator>().Any(static avatar => avatar.AvatarType == AvatarType.Other && avatar.Loader.IsVisible);

    protected override void OnEnable() => _beginTime = App.Time.Now;

    protected override void OnLate()
    {
        if (!HasSurroundings || _mainCameraService.GetMainCamera() is not { } camera)
            return;
        var age = (float)(App.Time.Now - _beginTime);
        Dim(Math.Clamp(Math.Min(age, Seconds - age) / FadeSeconds, 0, 1));

        var screen = camera.PixelSize;
        var distance = camera.ToScreen(Owner.Position).Z;
        _veil.Position = camera.ToWorld(new Vector3(screen / 2, SkyDistance));
        _veil.LocalScale = SkyDistance / distance * Vector3.One;
    }

    protected override void OnDisable() => Dim(0);

    private void Dim(float share)
    {
        var left = Color.Lerp(Color.White, Night, share);
        App.Graphics.LightColor = Part(_lightColorService.GlobalLightColor.CurrentValue);
        App.Graphics.AmbientColor = Part(_lightColorService.AmbientLightColor.CurrentValue);

        Color Part(Color light) => new(light.R * left.R, light.G * left.G, light.B * left.B, light.A);
    }
}
