using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Draws things into a tiny target that nobody sees. Meshes, textures and programs are on the graphics card then, and the driver
/// knows them, before somebody waits for their first picture.
/// </summary>
internal sealed class GpuWarmup(AppHost host, Graphics graphics)
{
    /// <summary>Some drivers make other programs for pictures whose sides are powers of two, as those of screens seldom are.</summary>
    private const int Side = 3;

    private readonly List<DrawItem> _item = [];
    private RenderTarget? _picture;

    /// <summary>Takes a turn for each pass of each material.</summary>
    public async Task RunAsync(SceneObject root, CancellationToken cancel)
    {
        if (!host.Options.Prepares || !host.HasWindow || host.Scene.MainCamera is not { } camera)
            return;
        // Making the object has filled this frame.
        await host.Frame.Next(cancel);
        var list = new DrawList(graphics.Globals);
        foreach (var renderer in root.GetAllBelow<Renderer>(inactiveToo: true))
            renderer.Collect(list, camera, renderer.Bounds.Center);
        var seen = new Dictionary<(Mesh, int, Material), int>();
        foreach (var item in list.Items)
        {
            // Two equal things take another program than one, and more take the same as two.
            var copies = item.DiffersOnlyInPlace(item)
                ? ++CollectionsMarshal.GetValueRefOrAddDefault(seen, (item.Mesh, item.Part, item.Material), out _)
                : 1;
            for (var pass = 0; pass < item.Material.Shader.PassCount && copies <= 2; pass++)
            {
                await host.Frame.TakeTurn(cancel);
                Draw(host.Window.Gpu, item, pass, copies);
            }
        }
    }

    private void Draw(GpuContext gpu, in DrawItem item, int pass, int copies)
    {
        ReadOnlySpan<Matrix4x4> worlds = [item.World, item.World];
        if (_picture == null)
            _picture = new RenderTarget(Side, Side, depthBits: 24);
        // Drivers make other programs for other kinds of target.
        _picture.Sampled = !EdgeSmoother.SuitsScreen(gpu, _picture);
        _item.Clear();
        _item.Add(item);
        gpu.EnterScene();
        _picture.BindForScene(gpu, keep: false);
        gpu.Drawer.Begin(CameraView.Flat(new Vector2(Side)), _item);
        gpu.Drawer.Draw(item, pass, graphics.Globals, float.PositiveInfinity, worlds[..copies]);
        _picture.Settle(gpu);
    }
}
