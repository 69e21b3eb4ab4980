namespace Engine;

/// <summary>Draws one picture over the whole of another.</summary>
internal sealed class PictureDrawer
{
    private static readonly NameHash Source = "_MainTex";

    private readonly GpuContext _gpu;
    private readonly ShaderValues _globals;
    private readonly ShaderValues _values = new();
    private readonly List<DrawItem> _item = [];
    private readonly Mesh _square;
    private readonly Material _copy;

    public PictureDrawer(GpuContext gpu, Graphics graphics)
    {
        (_gpu, _globals) = (gpu, graphics.Globals);
        _square = graphics.Shapes.Of(MeshShape.Quad);
        _copy = new Material(graphics.Shaders.Find("Engine/Copy")!);
        // Light from the front shows every surface in its plain colours.
        _values.Set("_LightDirection", new Vector4(0, 0, -1, 0));
        _values.Set("_LightColor0", Color.White);
        _values.Set("_AmbientColor", Color.White);
    }

    /// <summary>Puts the source in the place of what is in the target, through a pass of the material or all for -1.</summary>
    public void Draw(Texture? source, RenderTarget target, Material? material, int pass)
    {
        if (material == null)
            (material, pass) = (_copy, 0);
        var (first, end) = pass < 0 ? (0, material.Shader.PassCount) : (pass, pass + 1);
        Draw(source, target, material, first, end);
    }

    /// <summary>Lays the source over what is in the target.</summary>
    public void Lay(Texture source, RenderTarget target) => Draw(source, target, _copy, 1, 2);

    private void Draw(Texture? source, RenderTarget target, Material material, int firstPass, int endPass)
    {
        // Making the source ready may bind other things, so that comes first.
        if (source is RenderTarget drawn)
            drawn.FramebufferOn(_gpu);
        else
            source?.On(_gpu);
        _values.Set(Source, source);
        target.BindForPictures(_gpu);
        _item.Clear();
        _item.Add(new DrawItem(_square, Matrix4x4.CreateScale(2), Vector3.Zero) { Material = material, Overrides = _values });
        _gpu.Drawer.Begin(CameraView.Flat(new Vector2(target.Width, target.Height)), _item, flat: true);
        for (var pass = firstPass; pass < endPass; pass++)
            _gpu.Drawer.Draw(_item[0], pass, _globals);
        _values.Set(Source, (Texture?)null);
    }
}
