/*
 * Creates a framebuffer with a colour and a depth-stencil renderbuffer of one size and sample
 * count, fixed at construction. Callers draw through its id, and Dispose gives up all three
 * handles.
 */
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>Multisampled buffers: where a camera draws with several samples for each pixel, before they are mixed into a target's texture.</summary>
internal sealed class MultisampledBuffers : IDisposable
{
    private readonly GpuHandle _framebuffer;
    private readonly GpuHandle _color;
    private readonly GpuHandle _depth;

    /// <summary>
    /// Leaves the new framebuffer and the depth renderbuffer bound, so callers must bind their own
    /// target afterwards.
    /// </summary>
    public MultisampledBuffers(GpuContext gpu, int width, int height, int wantedSamples)
    {
        var gl = gpu.Gl;
        // Asking for 8 where the driver allows 4 gives 4.
        var samples = Math.Min(wantedSamples, gl.GetInteger(GLEnum.MaxSamples));
        _framebuffer = new GpuHandle(gpu, GpuKind.Framebuffer, gl.GenFramebuffer());
        // Must come before Attach, which attaches to whichever framebuffer is bound.
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, _framebuffer.Id);
        _color = Attach(FramebufferAttachment.ColorAttachment0, InternalFormat.Rgba8);
        _depth = Attach(FramebufferAttachment.DepthStencilAttachment, InternalFormat.Depth24Stencil8);

        GpuHandle Attach(FramebufferAttachment attachment, InternalFormat format)
        {
            var buffer = new GpuHandle(gpu, GpuKind.Renderbuffer, gl.GenRenderbuffer());
            gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer.Id);
            // Both buffers share the sample count, since OpenGL treats a framebuffer with
            // differing counts as incomplete.
            gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, (uint)samples, format, (uint)width, (uint)height);
            gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, attachment, RenderbufferTarget.Renderbuffer, buffer.Id);
            return buffer;
        }
    }

    public uint Framebuffer => _framebuffer.Id;

    public void Dispose()
    {
        _framebuffer.Dispose();
        _color.Dispose();
        _depth.Dispose();
    }
}
