using SkiaSharp;

namespace Engine;

/// <summary>What a picture file shows. Several textures may have these pixels, so nobody writes into them.</summary>
internal sealed class DecodedPicture
{
    private const int MostPixels = 8192 * 8192;

    private DecodedPicture(int width, int height)
    {
        Width = width;
        Height = height;
        // All of them are decoded.
        Pixels = GC.AllocateUninitializedArray<byte>(width * height * PixelRows.PixelBytes);
    }

    public int Width { get; }
    public int Height { get; }

    /// <summary>As those of an <see cref="ImageTexture"/>.</summary>
    public byte[] Pixels { get; }

    /// <summary>Reads a PNG, JPEG or WebP file; throws for anything else.</summary>
    public static unsafe DecodedPicture Read(ReadOnlySpan<byte> file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec?.EncodedFormat is not (SKEncodedImageFormat.Png or SKEncodedImageFormat.Jpeg or SKEncodedImageFormat.Webp))
            throw new InvalidDataException("This is no PNG, JPEG or WebP picture.");
        // A small file can claim any size.
        if ((long)codec.Info.Width * codec.Info.Height > MostPixels)
            throw new InvalidDataException("The picture is too large.");
        var picture = new DecodedPicture(codec.Info.Width, codec.Info.Height);
        SKCodecResult result;
        fixed (byte* first = picture.Pixels)
            result = codec.GetPixels(new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul), (nint)first);
        if (result != SKCodecResult.Success)
            throw new InvalidDataException($"The picture is damaged ({result}).");
        PixelRows.TurnUpsideDown(picture.Pixels, picture.Width);
        return picture;
    }
}
