using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Remembers the OpenGL state, so that drawing only changes what differs between one draw call and the next.</summary>
internal sealed class GpuBindings(GpuContext gpu)
{
    /// <summary>Textures that a shader can read; every card has room for that many.</summary>
    public const int MaxTextures = 16;

    /// <summary>One more, for changing textures while others are bound.</summary>
    public const int TextureUnits = MaxTextures + 1;

    private readonly GL _gl = gpu.Gl;
    private readonly uint[] _textures = new uint[TextureUnits];
    private readonly uint[] _samplers = new uint[TextureUnits];
    private readonly uint?[] _samplerCache = new uint?[8];
    private uint _program;
    private uint _array;
    private int _unit;
    private ShaderPass? _pass;
    private bool _mirrored;
    private bool _flat;
    private int? _limb;

    /// <summary>Forgets what was remembered, after other code has changed the OpenGL state.</summary>
    public void Forget()
    {
        _program = uint.MaxValue;
        _array = uint.MaxValue;
        _unit = -1;
        _pass = null;
        Array.Fill(_textures, uint.MaxValue);
        Array.Fill(_samplers, uint.MaxValue);
    }

    public void UseProgram(uint program)
    {
        if (_program == program)
            return;
        _program = program;
        gpu.Counts.Programs++;
        _gl.UseProgram(program);
    }

    public void BindVertexArray(uint array)
    {
        if (_array == array)
            return;
        _array = array;
        _gl.BindVertexArray(array);
    }

    /// <summary>Binds a texture to change it, beside those that a shader reads.</summary>
    public void BindForChange(uint texture) => BindTexture(MaxTextures, texture);

    public void BindTexture(int unit, uint texture)
    {
        Activate(unit);
        if (_textures[unit] == texture)
            return;
        _textures[unit] = texture;
        gpu.Counts.Textures++;
        _gl.BindTexture(TextureTarget.Texture2D, texture);
    }

    /// <param name="unit">Where the texture is bound.</param>
    /// <param name="repeat">Whether the texture goes on beyond its edges.</param>
    /// <param name="smooth">Whether neighbouring texels are blended.</param>
    /// <param name="isOnFigure">
    /// Without a graphics card, blending two mipmaps costs time in every frame. On a figure hardly a pixel shows when that is left out, but a floor
    /// shows where the next mipmap begins.
    /// </param>
    public void BindSampler(int unit, bool repeat, bool smooth, bool isOnFigure = false)
    {
        var sampler = SamplerFor(repeat, smooth, blendsMipmaps: !isOnFigure || !gpu.IsSoftware);
        if (_samplers[unit] == sampler)
            return;
        _samplers[unit] = sampler;
        _gl.BindSampler((uint)unit, sampler);
    }

    /// <summary>Switches to the fixed settings of a pass.</summary>
    /// <param name="mirrored">For things that are scaled to their mirror image, which reverses the winding of their triangles.</param>
    /// <param name="flat">For drawing one picture over another: switches depth and stencil off.</param>
    /// <param name="limb">The number of the <see cref="Renderer.Limb"/>.</param>
    public void Use(ShaderPass pass, bool mirrored, bool flat, int? limb)
    {
        // Other passes don't ask for the limb, so it needs no switch between them.
        if (pass.Mark is not (StencilMode.Limb or StencilMode.Over))
            limb = null;
        if (ReferenceEquals(_pass, pass) && _mirrored == mirrored && _flat == flat && _limb == limb)
            return;
        _pass = pass;
        _mirrored = mirrored;
        _flat = flat;
        _limb = limb;
        gpu.Counts.Settings++;
        _gl.FrontFace(mirrored ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
        Switch(EnableCap.CullFace, pass.Cull != CullMode.Off && (pass.Mark != StencilMode.Over || limb == null));
        _gl.CullFace(pass.Cull == CullMode.Front ? TriangleFace.Front : TriangleFace.Back);
        UseDepth(flat ? DepthMode.Off : pass.Depth);
        UseBlend(pass.Blend);
        UseStencil(flat ? StencilMode.Off : pass.Mark, limb ?? 0);
    }

    /// <summary>Clears the target that is bound.</summary>
    public void Clear(Color? color, bool depth)
    {
        // Clearing changes the depth mask, so the next pass must set its own again.
        _pass = null;
        var parts = default(ClearBufferMask);
        if (color is { } wanted)
        {
            // Targets hold colours multiplied by their alpha.
            _gl.ClearColor(wanted.R * wanted.A, wanted.G * wanted.A, wanted.B * wanted.A, wanted.A);
            parts |= ClearBufferMask.ColorBufferBit;
        }
        if (depth)
        {
            _gl.DepthMask(true);
            _gl.StencilMask(0xff);
            parts |= ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit;
        }
        _gl.Clear(parts);
    }

    private void Activate(int unit)
    {
        if (_unit == unit)
            return;
        _unit = unit;
        _gl.ActiveTexture(TextureUnit.Texture0 + unit);
    }

    private void UseDepth(DepthMode depth)
    {
        Switch(EnableCap.DepthTest, depth != DepthMode.Off);
        _gl.DepthFunc(depth == DepthMode.Behind ? DepthFunction.Greater : DepthFunction.Lequal);
        _gl.DepthMask(depth == DepthMode.On);
    }

    private void UseBlend(BlendMode blend)
    {
        Switch(EnableCap.Blend, blend != BlendMode.Off);
        // The drawn colours are multiplied by their alpha already.
        if (blend == BlendMode.Alpha)
            _gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        else if (blend == BlendMode.Add)
            // Added light hides nothing, so the alpha stays.
            _gl.BlendFuncSeparate(BlendingFactor.One, BlendingFactor.One, BlendingFactor.Zero, BlendingFactor.One);
        else if (blend == BlendMode.Multiply)
            _gl.BlendFuncSeparate(BlendingFactor.DstColor, BlendingFactor.OneMinusSrcAlpha, BlendingFactor.Zero, BlendingFactor.One);
    }

    /// <summary>The lowest bit of the stencil is the mark, and the others hold the number of a limb.</summary>
    private void UseStencil(StencilMode mark, int limb)
    {
        Switch(EnableCap.StencilTest, mark != StencilMode.Off);
        if (mark == StencilMode.Over)
        {
            _gl.StencilFuncSeparate(TriangleFace.Front, StencilFunction.Notequal, limb << 1, 0xfe);
            _gl.StencilFuncSeparate(TriangleFace.Back, StencilFunction.Always, 0, 0xff);
            // Where nothing is written, a card tests hidden pixels before it runs a shader that may discard them, and not after it.
            _gl.StencilMask(0);
            return;
        }
        _gl.StencilMask(0xff);
        _gl.StencilFunc(mark == StencilMode.Marked ? StencilFunction.Equal : StencilFunction.Always, mark == StencilMode.Limb ? limb << 1 : 1, 1);
        _gl.StencilOp(StencilOp.Keep, StencilOp.Keep, mark is StencilMode.Mark or StencilMode.Limb ? StencilOp.Replace : StencilOp.Zero);
    }

    private void Switch(EnableCap setting, bool on)
    {
        if (on)
            _gl.Enable(setting);
        else
            _gl.Disable(setting);
    }

    private uint SamplerFor(bool repeat, bool smooth, bool blendsMipmaps)
    {
        ref var sampler = ref _samplerCache[(repeat ? 1 : 0) + (smooth ? 2 : 0) + (blendsMipmaps ? 4 : 0)];
        return sampler ??= MakeSampler(repeat, smooth, blendsMipmaps);
    }

    private uint MakeSampler(bool repeat, bool smooth, bool blendsMipmaps)
    {
        var sampler = _gl.GenSampler();
        var wrap = (int)(repeat ? TextureWrapMode.Repeat : TextureWrapMode.ClampToEdge);
        _gl.SamplerParameter(sampler, SamplerParameterI.WrapS, wrap);
        _gl.SamplerParameter(sampler, SamplerParameterI.WrapT, wrap);
        var smoothFilter = blendsMipmaps ? TextureMinFilter.LinearMipmapLinear : TextureMinFilter.LinearMipmapNearest;
        _gl.SamplerParameter(sampler, SamplerParameterI.MinFilter, (int)(smooth ? smoothFilter : TextureMinFilter.Nearest));
        _gl.SamplerParameter(sampler, SamplerParameterI.MagFilter, (int)(smooth ? TextureMagFilter.Linear : TextureMagFilter.Nearest));
        return sampler;
    }
}
