using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Draws textures over whole targets.</summary>
internal sealed class Blitter
{
    private const float RoundingTolerance = 0.01f;

    private static readonly NameHash Source = "_MainTex";

    private readonly GpuContext _gpu;
    private readonly ShaderValues _globals;
    private readonly ShaderValues _values = new();
    private readonly List<DrawItem> _item = [];
    private readonly Mesh _quad;
    private readonly Material _copy;
    private readonly Material _layer;

    public Blitter(GpuContext gpu, Graphics graphics)
    {
        _gpu = gpu;
        _globals = graphics.Globals;
        _quad = graphics.Shapes.Of(MeshShape.Quad);
        _copy = new Material(graphics.Shaders.Find("Engine/Copy")!);
        _layer = new Material(graphics.Shaders.Find("Engine/Layer")!);
        // Light from the front shows every surface in its plain colours.
        _values.Set("_LightDirection", new Vector4(0, 0, -1, 0));
        _values.Set("_LightColor0", Color.White);
        _values.Set("_AmbientColor", Color.White);
    }

    /// <summary>Replaces the target's content with the source, drawn through one pass of the material, or through all for -1.</summary>
    public void Draw(Texture? source, RenderTarget target, Material? material, int pass)
    {
        if (material == null)
        {
            material = _copy;
            pass = 0;
        }
        var (first, end) = pass < 0 ? (0, material.Shader.PassCount) : (pass, pass + 1);
        Draw(source, target, material, first, end);
    }

    /// <summary>
    /// Draws the source as high as the target and in its own proportions. Of a wider one only the middle shows, and a narrower one has nothing at
    /// its sides.
    /// </summary>
    public void DrawUnstretched(Texture source, RenderTarget target)
    {
        var width = (float)source.Width * target.Height / (source.Height * target.Width);
        // Sizes that differ only because they were rounded leave no line.
        if (MathF.Abs(width - 1) < RoundingTolerance)
            width = 1;
        if (width < 1)
            target.Fill(_gpu, Color.Clear);
        Draw(source, target, _copy, 0, 1, width);
    }

    /// <inheritdoc cref="Graphics.Bake"/>
    public void Bake(Mesh mesh, RenderTarget target, Material material, ShaderValues? overrides)
    {
        var values = new ShaderValues();
        values.MergeFrom(_values);
        if (overrides != null)
            values.MergeFrom(overrides);
        target.Fill(_gpu, Color.Clear);
        target.BindSingleSampled(_gpu);
        List<DrawItem> items = [new DrawItem(mesh, Matrix4x4.Identity, Vector3.Zero) { Material = material, Overrides = values }];
        _gpu.Drawer.Begin(CameraView.Flat(new Vector2(target.Width, target.Height)), items, flat: true);
        _gpu.Drawer.Draw(items[0], 0, _globals);
    }

    /// <summary>Draws a canvas over the target's content, only in the areas where the canvas shows something.</summary>
    public void Lay(in CanvasLayer layer, RenderTarget target)
    {
        var picture = layer.Picture;
        var covered = layer.Canvas.Covered;
        if (covered.Count == 0)
            return;
        // The quick shader reads texel by texel, which only works for equal sizes.
        if ((picture.Width, picture.Height) != (target.Width, target.Height))
        {
            Draw(picture, target, _copy, 1, 2);
            return;
        }
        // Resolves the target's multisampled drawing now: the scissor test below would cut that off.
        target.FramebufferOn(_gpu);
        foreach (var area in covered)
        {
            _gpu.Gl.Enable(EnableCap.ScissorTest);
            _gpu.Gl.Scissor(area.Left, target.Height - area.Bottom, (uint)area.Width, (uint)area.Height);
            Draw(picture, target, _layer, 0, 1);
            _gpu.Gl.Disable(EnableCap.ScissorTest);
        }
    }

    /// <param name="width">The part of the target's width that the source fills, around the middle.</param>
    private void Draw(Texture? source, RenderTarget target, Material material, int firstPass, int endPass, float width = 1)
    {
        // Uploading or resolving the source may bind other textures and framebuffers, so that comes first.
        if (source is RenderTarget renderTarget)
            renderTarget.Resolve(_gpu);
        else
            source?.HandleOn(_gpu);
        _values.Set(Source, source);
        target.BindSingleSampled(_gpu);
        _item.Clear();
        _item.Add(new DrawItem(_quad, Matrix4x4.CreateScale(2 * width, 2, 2), Vector3.Zero) { Material = material, Overrides = _values });
        _gpu.Drawer.Begin(CameraView.Flat(new Vector2(target.Width, target.Height)), _item, flat: true);
        for (var pass = firstPass; pass < endPass; pass++)
            _gpu.Drawer.Draw(_item[0], pass, _globals);
        _values.Set(Source, (Texture?)null);
    }
}
