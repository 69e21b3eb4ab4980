/*
 * Works in place on bytes whose every fourth one is alpha; no state is shared, and DivideByAlpha
 * undoes MultiplyByAlpha only up to rounding.
 */
namespace Engine;

/// <summary>Works on the bytes of an image, four for each pixel.</summary>
internal static class PixelRows
{
    public const int PixelBytes = 4;

    /// <summary>Image files start with the top row, textures with the bottom row.</summary>
    public static void FlipVertically(Span<byte> pixels, int width)
    {
        var row = width * PixelBytes;
        var spare = new byte[row];
        // Rows swap from both ends inwards; with an odd height the middle row stays where it is.
        for (int low = 0, high = pixels.Length - row; low < high; low += row, high -= row)
        {
            pixels.Slice(low, row).CopyTo(spare);
            pixels.Slice(high, row).CopyTo(pixels[low..]);
            spare.CopyTo(pixels[high..]);
        }
    }

    public static bool AreOpaque(ReadOnlySpan<byte> pixels)
    {
        for (var i = 3; i < pixels.Length; i += PixelBytes)
            if (pixels[i] != 255)
                return false;
        return true;
    }

    public static void MultiplyByAlpha(Span<byte> pixels)
    {
        for (var i = 0; i < pixels.Length; i += PixelBytes)
        {
            var alpha = pixels[i + 3];
            if (alpha == 255)
                continue;
            // Adding 127 rounds to the nearest: 200 at alpha 128 gives 25727 / 255 = 100.
            for (var channel = i; channel < i + 3; channel++)
                pixels[channel] = (byte)((pixels[channel] * alpha + 127) / 255);
        }
    }

    public static void DivideByAlpha(Span<byte> pixels)
    {
        for (var i = 0; i < pixels.Length; i += PixelBytes)
        {
            var alpha = pixels[i + 3];
            // Alpha 0 would divide by zero, so such a pixel keeps its colour bytes.
            if (alpha is 0 or 255)
                continue;
            // A channel above its alpha needs the cap: 200 at alpha 100 gives 510, which the cast
            // alone would wrap to 254.
            for (var channel = i; channel < i + 3; channel++)
                pixels[channel] = (byte)Math.Min(255, (pixels[channel] * 255 + alpha / 2) / alpha);
        }
    }
}
