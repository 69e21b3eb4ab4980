namespace Engine;

/// <summary>
/// Smooth edges without a graphics card. There, four samples for each pixel cost more than twice as much as one with a pass
/// over the finished world.
/// </summary>
internal sealed class EdgeSmoother(Graphics graphics)
{
    /// <summary>For each processor. Photos below that keep their samples: they may be looked at for long.</summary>
    private const int MostSampledPixels = 65_000;

    private readonly Material _material = new(graphics.Shaders.Find("Engine/Edges")!);
    private RenderTarget? _world;

    public static bool SuitsPhoto(GpuContext gpu, RenderTarget target) =>
        SuitsScreen(gpu, target) && target.Width * target.Height > MostSampledPixels * Environment.ProcessorCount;

    public static bool SuitsScreen(GpuContext gpu, RenderTarget target) => gpu.IsSoftware && target.Samples != 1;

    /// <summary>Where the world is to be drawn in place of the target.</summary>
    public RenderTarget WorldFor(RenderTarget target)
    {
        if (_world == null)
            _world = new RenderTarget(target.Width, target.Height, depthBits: 24) { Sampled = false };
        _world.Resize(target.Width, target.Height);
        return _world;
    }

    /// <summary>Brings the world into the target.</summary>
    public void Finish(RenderTarget target)
    {
        graphics.Blitter.Draw(_world, target, _material, 0);
        target.ForgetDepth();
    }
}
