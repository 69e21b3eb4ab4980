using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Draws objects into a tiny hidden target. That uploads their meshes and textures and lets the driver compile their shaders, before somebody
/// waits for their first frame.
/// </summary>
internal sealed class GpuWarmup(AppHost host, Graphics graphics)
{
    /// <summary>Not a power of two: for powers of two some drivers compile other shader code, and screens seldom have such sizes.</summary>
    private const int Side = 3;

    private readonly List<DrawItem> _item = [];
    private RenderTarget? _target;

    /// <summary>Spreads the work over several frames, one pass of one material at a time.</summary>
    public async Task RunAsync(SceneObject root, CancellationToken cancel)
    {
        if (!host.Options.Prepares || !host.HasWindow || host.Scene.MainCamera is not { } camera)
            return;
        // Creating the object has used up this frame's time.
        await host.Frame.Next(cancel);
        var list = new DrawList(graphics.Globals);
        foreach (var renderer in root.GetAllBelow<Renderer>(inactiveToo: true))
            renderer.Collect(list, camera, renderer.Bounds.Center);
        var seen = new Dictionary<(Mesh, int, Material), int>();
        foreach (var item in list.Items)
        {
            // Two equal items are drawn as instances, with another shader variant than a single one. More of them use the same as two.
            var copies = item.CanBeInstancedWith(item)
                ? ++CollectionsMarshal.GetValueRefOrAddDefault(seen, (item.Mesh, item.Part, item.Material), out _)
                : 1;
            for (var pass = 0; pass < item.Material.Shader.PassCount && copies <= 2; pass++)
            {
                await host.Frame.WaitForBudget(cancel);
                Draw(host.Window.Gpu, item, pass, copies);
            }
        }
    }

    private void Draw(GpuContext gpu, in DrawItem item, int pass, int copies)
    {
        ReadOnlySpan<Matrix4x4> worlds = [item.World, item.World];
        if (_target == null)
            _target = new RenderTarget(Side, Side, depthBits: 24);
        // Drivers compile other shader code for multisampled targets than for plain ones.
        _target.Multisampled = !EdgeSmoother.SuitsScreen(gpu, _target);
        _item.Clear();
        _item.Add(item);
        gpu.EnterScene();
        _target.BindForScene(gpu, keep: false);
        gpu.Drawer.Begin(CameraView.Flat(new Vector2(Side)), _item);
        gpu.Drawer.Draw(item, pass, graphics.Globals, float.PositiveInfinity, worlds[..copies]);
        _target.Resolve(gpu);
    }
}
