using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine;

// Copies pixels to and from memory, as RGBA rows from the bottom.
public sealed partial class RenderTarget
{
    /// <summary>Waits until everything is drawn, then copies the pixels.</summary>
    internal unsafe void Read(GpuContext gpu, Span<byte> pixels)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(pixels.Length, Width * Height * PixelRows.PixelBytes);
        gpu.Gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, FramebufferOn(gpu));
        fixed (byte* first = pixels)
            gpu.Gl.ReadPixels(0, 0, (uint)Width, (uint)Height, PixelFormat.Rgba, PixelType.UnsignedByte, first);
    }

    /// <summary>Replaces the content with these pixels.</summary>
    internal void Fill(GpuContext gpu, ReadOnlySpan<uint> pixels)
    {
        gpu.Counts.BytesUploaded += pixels.Length * PixelRows.PixelBytes;
        gpu.Bindings.BindForChange(HandleOn(gpu).Id);
        gpu.Gl.TexSubImage2D(
            TextureTarget.Texture2D,
            0,
            0,
            0,
            (uint)Width,
            (uint)Height,
            PixelFormat.Rgba,
            PixelType.UnsignedByte,
            MemoryMarshal.AsBytes(pixels)
        );
        NoteFilled();
    }
}
