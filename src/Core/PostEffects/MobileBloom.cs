/*
 * Runs one BloomImpl on the camera of the same object, driven by the component's lifecycle. The
 * authored properties forward to the effect, so there is no second copy of the settings to keep in
 * step. OnCreate gives the effect its camera and material, OnLate records its commands anew, and
 * OnDisable takes them off the camera.
 */
namespace Tesmira.Core;

/// <summary>Bloom for the camera on the same object. Low quality and a developer's switch turn it off; whichever changed last wins.</summary>
[Needs(typeof(Camera))]
public sealed class MobileBloom : Component
{
    private readonly BloomImpl _bloom = new();

    [Inject]
    private readonly DebugPerformanceConfig? _debugPerformanceConfig;

    [Inject]
    private readonly IScreenController? _screenController;

    /// <inheritdoc cref="BloomImpl.BloomDiffusion"/>
    [Authored]
    public float BloomDiffusion
    {
        get => _bloom.BloomDiffusion;
        set => _bloom.BloomDiffusion = value;
    }

    /// <inheritdoc cref="BloomImpl.BloomColor"/>
    [Authored]
    public Color BloomColor
    {
        get => _bloom.BloomColor;
        set => _bloom.BloomColor = value;
    }

    /// <inheritdoc cref="BloomImpl.BloomAmount"/>
    [Authored]
    public float BloomAmount
    {
        get => _bloom.BloomAmount;
        set => _bloom.BloomAmount = value;
    }

    /// <inheritdoc cref="BloomImpl.BloomThreshold"/>
    [Authored]
    public float BloomThreshold
    {
        get => _bloom.BloomThreshold;
        set => _bloom.BloomThreshold = value;
    }

    /// <inheritdoc cref="BloomImpl.BloomSoftness"/>
    [Authored]
    public float BloomSoftness
    {
        get => _bloom.BloomSoftness;
        set => _bloom.BloomSoftness = value;
    }

    protected override void OnCreate()
    {
        _bloom.Camera = Owner.Require<Camera>();
        _bloom.Start();
        // The first value is skipped, so the switch counts only once it changes. The quality below
        // has no such skip, so its first value already decides.
        _debugPerformanceConfig?.DisableMobileBloom.Skip(1).Subscribe(disabled => Enabled = !disabled).AddTo(this);
        _screenController?.CurrentGraphicQuality.Subscribe(quality => Enabled = quality != GraphicQuality.Low).AddTo(this);
    }

    protected override void OnLate() => _bloom.Update();

    /// <summary>
    /// Recorded commands stay attached to the camera until they are detached, so the glow would
    /// otherwise outlast the component's being disabled.
    /// </summary>
    protected override void OnDisable() => _bloom.Detach();
}
