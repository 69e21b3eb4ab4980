using SkiaSharp;

namespace Engine;

/// <summary>Writes WebP files, on any thread.</summary>
public static class WebPFile
{
    /// <summary>0 to 100: more makes smaller files and takes longer.</summary>
    private const int LosslessEffort = 70;

    /// <summary>Null when the encoder fails.</summary>
    /// <param name="pixels">RGBA; the first row becomes the top of the image.</param>
    /// <param name="quality">0 to 100. A negative value compresses without loss.</param>
    public static unsafe byte[]? Encode(ReadOnlySpan<byte> pixels, int width, int height, float quality)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(pixels.Length, (long)width * height * PixelRows.PixelBytes);
        fixed (byte* first = pixels)
        {
            using var pixmap = new SKPixmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul), (nint)first);
            using var data = pixmap.Encode(
                quality < 0
                    ? new SKWebpEncoderOptions(SKWebpEncoderCompression.Lossless, LosslessEffort)
                    : new SKWebpEncoderOptions(SKWebpEncoderCompression.Lossy, Math.Min(quality, 100))
            );
            return data?.ToArray();
        }
    }
}
