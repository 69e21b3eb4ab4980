namespace Engine;

/// <summary>
/// Smooth edges without a graphics card. There, four samples for each pixel cost more than twice as much as one with a pass
/// over the finished world. Lines thinner than a pixel break up that way, so small pictures keep the samples.
/// </summary>
internal sealed class EdgeSmoother(Graphics graphics)
{
    private const int MostSampledPixels = 540 * 960;

    private readonly Material _material = new(graphics.Shaders.Find("Engine/Edges")!);
    private RenderTarget? _world;

    public static bool Suits(GpuContext gpu, RenderTarget target) => gpu.IsSoftware && target.Width * target.Height > MostSampledPixels;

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
        graphics.Pictures.Draw(_world, target, _material, 0);
        target.ForgetDepth();
    }
}
