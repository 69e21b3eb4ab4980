using SkiaSharp;

namespace Engine;

/// <summary>The decoded pixels of a picture file. Several textures may share them, so nobody writes into them.</summary>
internal sealed class DecodedPicture
{
    private const int MaxPixels = 8192 * 8192;
    private readonly Lazy<byte[]> _pixels;

    private DecodedPicture(SKImageInfo info, Lazy<byte[]> pixels)
    {
        Width = info.Width;
        Height = info.Height;
        _pixels = pixels;
    }

    public int Width { get; }
    public int Height { get; }

    /// <summary>Laid out like those of an <see cref="ImageTexture"/>.</summary>
    public byte[] Pixels => _pixels.Value;

    /// <summary>Reads a PNG, JPEG or WebP file; throws for anything else.</summary>
    public static DecodedPicture Read(ReadOnlySpan<byte> file)
    {
        using var codec = Open(file);
        return new DecodedPicture(codec.Info, new Lazy<byte[]>(Decode(codec)));
    }

    /// <summary>The same, but a PNG file whose checksums are right is only decoded when somebody needs its pixels.</summary>
    public static DecodedPicture ReadLazily(ReadOnlySpan<byte> file)
    {
        if (!PngFile.IsIntact(file))
            return Read(file);
        var copy = file.ToArray();
        using var codec = Open(copy);
        return new DecodedPicture(codec.Info, new Lazy<byte[]>(() => Decode(copy)));
    }

    /// <summary>Reads only the beginning; throws like <see cref="Read"/>.</summary>
    public static SKSizeI SizeOf(ReadOnlySpan<byte> file)
    {
        using var codec = Open(file);
        return codec.Info.Size;
    }

    private static SKCodec Open(ReadOnlySpan<byte> file)
    {
        using var data = SKData.CreateCopy(file);
        var codec = SKCodec.Create(data);
        if (codec?.EncodedFormat is not (SKEncodedImageFormat.Png or SKEncodedImageFormat.Jpeg or SKEncodedImageFormat.Webp))
            throw new InvalidDataException("This is no PNG, JPEG or WebP picture.");
        // A small file can claim any size.
        if ((long)codec.Info.Width * codec.Info.Height > MaxPixels)
            throw new InvalidDataException("The picture is too large.");
        return codec;
    }

    private static byte[] Decode(byte[] file)
    {
        using var codec = Open(file);
        return Decode(codec);
    }

    private static unsafe byte[] Decode(SKCodec codec)
    {
        var width = codec.Info.Width;
        var height = codec.Info.Height;
        // Uninitialised, since decoding writes every pixel.
        var pixels = GC.AllocateUninitializedArray<byte>(width * height * PixelRows.PixelBytes);
        SKCodecResult result;
        fixed (byte* first = pixels)
            result = codec.GetPixels(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul), (nint)first);
        if (result != SKCodecResult.Success)
            throw new InvalidDataException($"The picture is damaged ({result}).");
        PixelRows.FlipVertically(pixels, width);
        return pixels;
    }
}
