namespace Tesmira.Features;

/// <summary>
/// Night falls for a firework show. On a stage, a veil behind the people hides the background. In a room or a world, walls and ground would cut the veil:
/// there the light goes, the veil hangs before the sky, and the shells' glow before the camera. Several shows at once share one night. It is never dark
/// in a game on the stage, nor where gifts aren't shown, as in the closet.
/// </summary>
public sealed class Nightfall : GiftBehaviour
{
    /// <summary>In metres from the camera: behind all that stands in a world.</summary>
    private const float SkyDistance = 250;

    /// <summary>In metres from the camera: before the ground at its feet.</summary>
    private const float GlowDistance = 0.4f;

    /// <summary>To each shell of the first show, by each later one.</summary>
    private const int MaxAddedSparks = 80;

    /// <summary>What is left of the light behind an opaque veil. Faces are still seen.</summary>
    private static readonly Color Night = new(0.5f, 0.5f, 0.7f);

    /// <summary>A single particle. The light goes and comes back with it.</summary>
    [Authored]
    private readonly ParticleSystem _veil;

    /// <summary>What each shell throws on everything.</summary>
    [Authored]
    private readonly ParticleSystem _glow;

    [Inject]
    private readonly LightColorService _lightColorService;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    [Inject]
    private readonly LiveService _liveService;

    private bool _isDark;
    private bool _isWhole = true;

    /// <summary>After the gift has taken its place in the picture.</summary>
    protected override int LateOrder => 51;

    private static bool HasSurroundings =>
        App.Scene.GetAll<AvatarModerator>().Any(static avatar => avatar.AvatarType == AvatarType.Other && avatar.Loader.IsVisible);

    private bool IsFirst => App.Scene.Get<Nightfall>() == this;

    protected override void OnStart() => Share();

    protected override void OnLate()
    {
        Share();
        var hasSurroundings = HasSurroundings;
        // The game's own fireworks, which are no gift, keep their night.
        if (Gift != null && !hasSurroundings && _liveService.PlayingLiveGameId > 0)
            _veil.Owner.Active = false;
        if (!hasSurroundings || !_veil.Running || !_mainCameraService.ShowsGifts || _mainCameraService.GetMainCamera() is not { } camera)
        {
            Lighten();
            return;
        }
        if (IsFirst)
            Dim(_veil.Effect.ColorOverLife.At(_veil.Time / _veil.Effect.Life.X).A);

        var center = camera.PixelSize / 2;
        var distance = camera.ToScreen(Owner.Position).Z;
        _veil.Owner.Position = camera.ToWorld(new Vector3(center, SkyDistance));
        _veil.Owner.LocalScale = SkyDistance / distance * Vector3.One;
        _glow.Owner.Position = camera.ToWorld(new Vector3(center, GlowDistance));
    }

    protected override void OnDisable() => Lighten();

    /// <summary>
    /// Later shows only add some sparks to each shell: several whole ones would be too loud, and too bright to see faces. Once the first is over, the next
    /// goes on as a whole one.
    /// </summary>
    private void Share()
    {
        if (_isWhole == IsFirst)
            return;
        _isWhole = !_isWhole;
        foreach (var sparks in Owner.GetAllBelow<ParticleSystem>())
            sparks.MaxParticles = _isWhole ? sparks.Effect.MaxParticles : MaxAddedSparks;
        if (!_isWhole)
            _glow.MaxParticles = 0;
        Owner.Require<AudioSource>().Volume = _isWhole ? 1 : 0;
    }

    /// <summary>On a stage the light stays as it is: a background may colour it.</summary>
    private void Lighten()
    {
        if (_isDark)
            Dim(0);
        _isDark = false;
    }

    private void Dim(float share)
    {
        _isDark = true;
        var left = Color.Lerp(Color.White, Night, share);
        App.Graphics.LightColor = Part(_lightColorService.GlobalLightColor.CurrentValue);
        App.Graphics.AmbientColor = Part(_lightColorService.AmbientLightColor.CurrentValue);

        Color Part(Color light) => new(light.R * left.R, light.G * left.G, light.B * left.B, light.A);
    }
}
