using Silk.NET.OpenGL;
using SkiaSharp;

namespace Engine;

/// <summary>The one format of all textures: 8 bits for each of RGBA, the first row at the bottom.</summary>
internal static class TextureFormat
{
    /// <summary>Makes room for a picture on the card, filled with the pixels or undefined.</summary>
    public static unsafe GpuHandle Make(GpuContext gpu, int width, int height, ReadOnlySpan<byte> pixels, bool mipmaps)
    {
        var gl = gpu.Gl;
        var handle = new GpuHandle(gpu, GpuKind.Texture, gl.GenTexture());
        gpu.Bindings.BindForChange(handle.Id);
        fixed (byte* data = pixels)
            gl.TexImage2D(
                TextureTarget.Texture2D,
                0,
                InternalFormat.Rgba8,
                (uint)width,
                (uint)height,
                0,
                PixelFormat.Rgba,
                PixelType.UnsignedByte,
                data
            );
        if (mipmaps)
            gl.GenerateMipmap(TextureTarget.Texture2D);
        else
            gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMaxLevel, 0);
        return handle;
    }

    public static GRGlTextureInfo InfoOf(GpuHandle handle) => new((uint)TextureTarget.Texture2D, handle.Id, (uint)InternalFormat.Rgba8);
}
