using System.Buffers;
using Silk.NET.OpenGL;
using SkiaSharp;

namespace Engine;

/// <summary>The one format of all textures: 8 bits for each of RGBA, the first row at the bottom.</summary>
internal static class TextureFormat
{
    /// <summary>Creates a texture with these pixels, or with undefined content if there are none.</summary>
    public static GpuHandle Make(GpuContext gpu, int width, int height, ReadOnlySpan<byte> pixels, bool mipmaps)
    {
        var handle = new GpuHandle(gpu, GpuKind.Texture, gpu.Gl.GenTexture());
        gpu.Bindings.BindForChange(handle.Id);
        // Set before the upload: otherwise drivers allocate memory for mipmaps, too.
        if (!mipmaps)
            gpu.Gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, 0);
        Send(gpu.Gl, 0, width, height, pixels);
        if (mipmaps)
            UploadMipmaps(gpu.Gl, width, height, pixels);
        return handle;
    }

    public static GRGlTextureInfo InfoOf(GpuHandle handle) => new((uint)TextureTarget.Texture2D, handle.Id, (uint)InternalFormat.Rgba8);

    private static void UploadMipmaps(GL gl, int width, int height, ReadOnlySpan<byte> pixels)
    {
        var buffer = ArrayPool<byte>.Shared.Rent(Mipmaps.Shrink(width) * Mipmaps.Shrink(height) * PixelRows.PixelBytes);
        for (var level = 1; width > 1 || height > 1; level++)
        {
            Mipmaps.Halve(pixels, width, height, buffer);
            width = Mipmaps.Shrink(width);
            height = Mipmaps.Shrink(height);
            pixels = buffer;
            Send(gl, level, width, height, pixels);
        }
        ArrayPool<byte>.Shared.Return(buffer);
    }

    private static unsafe void Send(GL gl, int level, int width, int height, ReadOnlySpan<byte> pixels)
    {
        fixed (byte* data = pixels)
            gl.TexImage2D(
                TextureTarget.Texture2D,
                level,
                InternalFormat.Rgba8,
                (uint)width,
                (uint)height,
                0,
                PixelFormat.Rgba,
                PixelType.UnsignedByte,
                data
            );
    }
}
