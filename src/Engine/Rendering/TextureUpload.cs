/*
 * Keeps one texture in step with an image. A caller checks `IsCurrent` and, when it is false,
 * passes the pixels to `Send`, which overwrites the texture or replaces it.
 */
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>An image's pixels on the graphics card.</summary>
internal sealed class TextureUpload(ImageTexture image) : IDisposable
{
    /// <summary>An image that changes more often is live, such as a camera's, and has no mipmaps.</summary>
    private const int MaxChangesWithMipmaps = 3;

    private int _version = -1;

    public GpuHandle? Texture { get; private set; }

    public static bool IsLive(int version) => version > MaxChangesWithMipmaps;

    /// <summary>
    /// A texture made in another context counts as missing.
    /// </summary>
    public bool IsCurrent(GpuContext gpu) => Texture is not null && Texture.Gpu == gpu && _version == image.Version;

    public GpuHandle Send(GpuContext gpu, ReadOnlySpan<byte> pixels)
    {
        gpu.EnterScene();
        gpu.Counts.BytesUploaded += pixels.Length;
        // The version sent last decides, not the image's: going from 3 to 4 still makes a new
        // texture, and the next send overwrites level 0 in place, leaving other levels untouched.
        if (Texture is not null && Texture.Gpu == gpu && IsLive(_version))
        {
            gpu.Bindings.BindForChange(Texture.Id);
            gpu.Gl.TexSubImage2D(
                TextureTarget.Texture2D,
                0,
                0,
                0,
                (uint)image.Width,
                (uint)image.Height,
                PixelFormat.Rgba,
                PixelType.UnsignedByte,
                pixels
            );
        }
        else
        {
            // Handles returned earlier end here, so use the latest.
            Texture?.Dispose();
            Texture = TextureFormat.Make(gpu, image.Width, image.Height, pixels, image.HasMipmaps);
        }
        _version = image.Version;
        return Texture;
    }

    public void Dispose() => Texture?.Dispose();
}
