/*
 * Holds three independent components that dress a scene. `MotionRandom` and `CloudsVolume` do
 * their setup once at the start, and the clouds then pass their height to the material every
 * frame. `EnvironmentManager` writes its authored wind values into global shader state whenever it
 * is enabled.
 */
namespace Tesmira.Fishing;

/// <summary>Starts the animation beside it at a random point, so that copies do not move in step.</summary>
[Needs(typeof(Animator))]
public sealed class MotionRandom : Component
{
    protected override void OnStart()
    {
        var animator = Owner.Require<Animator>();
        // Restarts the current state of layer 0 at a fraction of its length from 0 up to, but not
        // including, 1.
        animator.Play(animator.State().Name, 0, Random.Shared.NextSingle());
    }
}

/// <summary>A bank of cloud, as a stack of slices that its material fills.</summary>
public sealed class CloudsVolume : Component
{
    [Authored]
    private readonly int _volumeSamples = 50;

    [Authored]
    private readonly float _volumeSize = 500;

    [Authored]
    private readonly Mesh _quadMesh;

    [Authored]
    private readonly Material _cloudsMaterial;

    protected override void OnStart()
    {
        // With the defaults this is 500 / 50 / 2 = 5, so the stack spans about half of
        // `_volumeSize`.
        var spacing = _volumeSize / _volumeSamples / 2;
        for (var i = 0; i < _volumeSamples; i++)
        {
            // Counts downwards from above the owner: with 50 samples the offsets run from 5 * 25 =
            // 125 to 5 * (25 - 49) = -120. The float divisor keeps an odd count centred on its
            // half.
            var slice = new SceneObject("Slice", Owner) { Position = Owner.Position + Vector3.UnitY * spacing * (_volumeSamples / 2f - i) };
            var renderer = slice.Add<MeshRenderer>();
            renderer.Mesh = _quadMesh;
            // All slices share one material, so the values set in `OnUpdate` reach the whole
            // stack.
            renderer.SharedMaterials = [_cloudsMaterial];
        }
    }

    protected override void OnUpdate()
    {
        // Sent each frame, so the shader's height follows when the owner moves.
        _cloudsMaterial.Set("_cloudsPosition", Owner.Position.Y);
        _cloudsMaterial.Set("_cloudsHeight", _volumeSize);
    }
}

/// <summary>Tells all shaders about the wind of its scene.</summary>
public sealed class EnvironmentManager : Component
{
    [Authored]
    private readonly float _baseWindPower = 3;

    [Authored]
    private readonly float _baseWindSpeed = 1;

    [Authored]
    private readonly float _burstsPower = 0.5f;

    [Authored]
    private readonly float _burstsSpeed = 5;

    [Authored]
    private readonly float _burstsScale = 10;

    [Authored]
    private readonly float _microPower = 0.1f;

    [Authored]
    private readonly float _microSpeed = 1;

    [Authored]
    private readonly float _microFrequency = 3;

    [Authored]
    private readonly float _renderDistance = 30;

    [Authored]
    private readonly bool _showWind;

    /// <summary>
    /// The values are global, so the component enabled last decides them. They are read only here,
    /// so a changed field counts from the next enabling, and they stay set after the component is
    /// disabled.
    /// </summary>
    protected override void OnEnable()
    {
        var globals = App.Graphics.Globals;
        globals.Set("WindPower", _baseWindPower);
        globals.Set("WindSpeed", _baseWindSpeed);
        globals.Set("WindBurstsPower", _burstsPower);
        globals.Set("WindBurstsSpeed", _burstsSpeed);
        globals.Set("WindBurstsScale", _burstsScale);
        globals.Set("MicroPower", _microPower);
        globals.Set("MicroSpeed", _microSpeed);
        globals.Set("MicroFrequency", _microFrequency);
        globals.Set("GrassRenderDist", _renderDistance);
        globals.SetKeyword("_WINDDEBUGVIEW_ON", _showWind);
    }
}
