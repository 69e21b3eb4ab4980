using System.Buffers;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Anti-aliasing without a graphics card. There, four samples for each pixel cost more than twice as much as one sample and a filter over the
/// finished world.
/// </summary>
internal sealed class EdgeSmoother(Graphics graphics)
{
    /// <summary>Pixels for each processor. Smaller photos are still multisampled, since people may look at them for long.</summary>
    private const int MultisampledPixelsPerProcessor = 65_000;

    private RenderTarget? _world;

    public static bool SuitsPhoto(GpuContext gpu, RenderTarget target) =>
        SuitsScreen(gpu, target) && target.Width * target.Height > MultisampledPixelsPerProcessor * Environment.ProcessorCount;

    public static bool SuitsScreen(GpuContext gpu, RenderTarget target) => gpu.IsSoftware && target.Samples != 1;

    /// <summary>The target into which the world is drawn first, before its edges are smoothed.</summary>
    /// <param name="target">The target that shows the world in the end.</param>
    /// <param name="share">The share of that target's width and height to draw.</param>
    public RenderTarget PrepareWorldTarget(RenderTarget target, float share)
    {
        var width = (int)MathF.Ceiling(target.Width * share);
        var height = (int)MathF.Ceiling(target.Height * share);
        if (_world == null)
            _world = new RenderTarget(width, height, depthBits: 24) { Multisampled = false };
        _world.Resize(width, height);
        return _world;
    }

    /// <summary>Smooths what was drawn and copies it into the target.</summary>
    public void Finish(GpuContext gpu, RenderTarget target)
    {
        if ((_world!.Width, _world.Height) == (target.Width, target.Height))
            Smooth(gpu, _world, target);
        else
            Enlarge(gpu, _world, target);
        target.InvalidateDepth();
    }

    private static void Smooth(GpuContext gpu, RenderTarget world, RenderTarget target)
    {
        var count = world.Width * world.Height;
        var drawn = ArrayPool<uint>.Shared.Rent(count);
        var smooth = ArrayPool<uint>.Shared.Rent(count);
        world.Read(gpu, MemoryMarshal.AsBytes(drawn.AsSpan()));
        EdgeFilter.Run(drawn.AsSpan(0, count), smooth, world.Width);
        target.Fill(gpu, smooth.AsSpan(0, count));
        ArrayPool<uint>.Shared.Return(drawn);
        ArrayPool<uint>.Shared.Return(smooth);
    }

    /// <summary>Smooths the edges first, while there are few pixels.</summary>
    private void Enlarge(GpuContext gpu, RenderTarget world, RenderTarget target)
    {
        var smooth = RenderTarget.Borrow(world.Width, world.Height);
        Smooth(gpu, world, smooth);
        graphics.Blitter.Draw(smooth, target, null, 0);
        smooth.Return();
    }
}
