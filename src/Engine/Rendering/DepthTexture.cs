/*
 * Keeps a copy of a render target's depth in a texture, with a framebuffer of its own around it.
 * CopyFrom blits into that framebuffer and first has Make rebuild both objects if the context,
 * size or depth format differs. HandleOn gives out the texture, and makes one with undefined depth
 * if this context has none yet.
 */
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>The depth buffer of what a camera has drawn, as a texture for shaders that look behind the surface: water, soft edges.</summary>
internal sealed class DepthTexture() : Texture(1, 1)
{
    private GpuHandle? _texture;
    private GpuHandle? _framebuffer;
    private bool _float;

    internal override GpuHandle HandleOn(GpuContext gpu)
    {
        if (_texture is null || _texture.Gpu != gpu)
            Make(gpu);
        return _texture!;
    }

    /// <summary>Copies the depth buffer of a target, which is then bound for drawing again.</summary>
    public void CopyFrom(GpuContext gpu, RenderTarget target)
    {
        // A depth blit needs equal formats: a single-sampled target with 32 depth bits gets a
        // float copy, any other a 24-bit one.
        var isFloat = target is { IsMultisampled: false, DepthBits: 32 };
        if (_texture is null || _texture.Gpu != gpu || (Width, Height, _float) != (target.Width, target.Height, isFloat))
        {
            Width = target.Width;
            Height = target.Height;
            _float = isFloat;
            Make(gpu);
        }
        // Binds only the drawing side; the blit reads from the framebuffer bound for reading,
        // which must already be the target's.
        gpu.Gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, _framebuffer!.Id);
        gpu.Gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, Width, Height, ClearBufferMask.DepthBufferBit, BlitFramebufferFilter.Nearest);
        target.BindForScene(gpu, keep: true);
    }

    protected override void OnDestroy()
    {
        _texture?.Dispose();
        _framebuffer?.Dispose();
    }

    private unsafe void Make(GpuContext gpu)
    {
        OnDestroy();
        var gl = gpu.Gl;
        _texture = new GpuHandle(gpu, GpuKind.Texture, gl.GenTexture());
        gpu.Bindings.BindForChange(_texture.Id);
        gl.TexImage2D(
            TextureTarget.Texture2D,
            0,
            _float ? InternalFormat.Depth32fStencil8 : InternalFormat.Depth24Stencil8,
            (uint)Width,
            (uint)Height,
            0,
            PixelFormat.DepthStencil,
            _float ? PixelType.Float32UnsignedInt248Rev : PixelType.UnsignedInt248,
            null
        );
        // Only level 0 exists; without this limit, OpenGL's default mipmap filter would find the
        // texture incomplete.
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, 0);
        _framebuffer = new GpuHandle(gpu, GpuKind.Framebuffer, gl.GenFramebuffer());
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, _framebuffer.Id);
        gl.FramebufferTexture2D(
            FramebufferTarget.DrawFramebuffer,
            FramebufferAttachment.DepthStencilAttachment,
            TextureTarget.Texture2D,
            _texture.Id,
            0
        );
        // The framebuffer has no colour attachment to draw into.
        gl.DrawBuffer(DrawBufferMode.None);
    }
}
