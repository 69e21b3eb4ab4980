using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Draws items with OpenGL, one after the other.</summary>
internal sealed class SceneDrawer
{
    private readonly GpuContext _gpu;
    private readonly GpuBindings _bindings;
    private readonly PlainTextures _plain;
    private readonly BoneBuffer _bones;
    private readonly GpuHandle _camera;
    private CameraView _view;
    private bool _flat;
    private readonly Vector2[] _shapes = new Vector2[BlendShapeTexture.MaxActiveShapes];

    public SceneDrawer(GpuContext gpu)
    {
        _gpu = gpu;
        _bindings = gpu.Bindings;
        _plain = new PlainTextures(gpu);
        _bones = new BoneBuffer(gpu);
        _camera = new GpuHandle(gpu, GpuKind.Buffer, gpu.Gl.GenBuffer());
    }

    /// <summary>Sends what all the items share, and the bones of all at once.</summary>
    /// <param name="flat">For 2D drawing, which keeps the shader's alpha.</param>
    public void Begin(in CameraView view, List<DrawItem> items, bool flat = false)
    {
        _view = view;
        _flat = flat;
        _gpu.Gl.BindBuffer(BufferTargetARB.UniformBuffer, _camera.Id);
        _gpu.Gl.BufferData(BufferTargetARB.UniformBuffer, [view], BufferUsageARB.StreamDraw);
        _gpu.Gl.BindBufferBase(BufferTargetARB.UniformBuffer, ShaderProgram.CameraBlock, _camera.Id);
        _bones.Send(items);
    }

    /// <param name="item">What to draw.</param>
    /// <param name="pass">The pass of its shader.</param>
    /// <param name="globals">Used where the material has no value.</param>
    public void Draw(in DrawItem item, int pass, ShaderValues globals)
    {
        var world = item.World;
        Draw(item, pass, globals, float.PositiveInfinity, new(in world));
    }

    /// <param name="item">What to draw.</param>
    /// <param name="pass">The pass of its shader.</param>
    /// <param name="globals">Used where the material has no value.</param>
    /// <param name="height">The item's height on the screen in pixels, from which its level of detail follows.</param>
    /// <param name="worlds">The transforms of the item and of its copies.</param>
    public void Draw(in DrawItem item, int pass, ShaderValues globals, float height, ReadOnlySpan<Matrix4x4> worlds)
    {
        var shader = item.Material.Shader;
        var buffers = item.Mesh.On(_gpu);
        var inputs = item.Material.InputsFrom(globals);
        // Even while all weights are 0: otherwise the driver would have to compile a second program when a shape is first used.
        var shapes = item.BlendWeights is null ? null : buffers.Shapes;
        var kind = (item.Bones is null ? MeshKind.Still : MeshKind.Skinned) | (shapes is null ? MeshKind.Still : MeshKind.Shaped);
        if (worlds.Length > 1)
            kind |= MeshKind.Instanced;
        var variant = new ShaderVariant(kind, inputs.Keywords, inputs.Sources);
        if (item.Overrides != null)
            variant = new ShaderVariant(kind, inputs.Keywords | item.Overrides.KeywordsOf(shader), inputs.SourcesWith(item.Overrides));
        if (shader.ProgramFor(_gpu, pass, variant) is not { } program)
            return;

        _bindings.UseProgram(program.Id);
        SendInputs(program, inputs, item);
        if (item.Bones is null)
            program.SetWorlds(worlds);
        else
            _bones.Bind(item.Bones);
        if (shapes is not null)
        {
            program.SetShapes(shapes.Count, _shapes.AsSpan(0, CollectShapes(item.BlendWeights!)));
            _bindings.BindTexture(program.ShapeUnit, shapes.Id);
            // The sampler that is still bound here may expect mipmaps, which this texture lacks.
            _bindings.BindSampler(program.ShapeUnit, repeat: false, smooth: false);
        }
        var settings = shader.File.Passes[pass];
        // A solid surface leaves no hole in a camera's image, whatever alpha its shader gives.
        program.SetAlphaTerms(settings.Blend == BlendMode.Off && !_flat ? new(0, item.Opacity) : new(item.Opacity, 0));
        if (settings.Blend == BlendMode.Off && item.Opacity < 1)
            settings = settings with { Blend = BlendMode.Alpha };
        program.SetOutlineStrength(LevelOfDetail.OutlineStrengthOf(height));
        _bindings.Use(settings, item.Bones is null && item.World.GetDeterminant() < 0, _flat, item.Limb);
        _bindings.BindVertexArray(buffers.Array);
        var level = LevelOfDetail.LevelOf(height);
        if (_flat || worlds.Length > 1)
            buffers.Draw(item.Part, level, worlds.Length);
        else
            buffers.DrawVisible(item.Part, level, _view, item.World);
    }

    private int CollectShapes(float[] weights)
    {
        var count = 0;
        for (var i = 0; i < weights.Length && count < _shapes.Length; i++)
            if (weights[i] != 0)
                _shapes[count++] = new Vector2(i, weights[i] / 100);
        return count;
    }

    private void SendInputs(ShaderProgram program, MaterialInputs inputs, in DrawItem item)
    {
        var overrides = item.Overrides;
        foreach (ref var input in program.Inputs.AsSpan())
        {
            if (input.Kind == ShaderPropertyKind.Texture)
                SendTexture(input, inputs, item);
            else if (overrides is not null && overrides.TryGet(inputs.NameOf(input.Index), out Vector4 value))
                program.Set(ref input, value);
            else
                program.Set(ref input, inputs.Numbers[input.Index]);
        }
    }

    private void SendTexture(in ProgramInput input, MaterialInputs inputs, in DrawItem item)
    {
        var overrides = item.Overrides;
        var texture = inputs.Textures[input.Index];
        if (overrides is not null && overrides.TryGet(inputs.NameOf(input.Index), out Texture? replacement))
            texture = replacement;
        if (texture == null)
        {
            _bindings.BindTexture(input.Unit, _plain.Of(inputs.DefaultOf(input.Index)));
            _bindings.BindSampler(input.Unit, repeat: false, smooth: false);
            return;
        }
        _bindings.BindTexture(input.Unit, (input.Soft ? texture.PremultipliedOn(_gpu) : texture.HandleOn(_gpu)).Id);
        _bindings.BindSampler(input.Unit, texture.Repeat, texture.Smooth, isOnFigure: item.Bones is not null);
    }
}
