using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Makes the mipmaps of a texture. Drivers can do that too, but without a graphics card they first compile shaders for it, some
/// for each kind of texture, which takes longer than everything else in a frame.
/// </summary>
internal static class Mipmaps
{
    private const uint EverySecondByte = 0x00ff00ff;

    /// <summary>Half of the four by which the sum is divided, in both channels, so that the mean is rounded.</summary>
    private const uint Half = 0x00020002;

    /// <summary>The side of the next level. Odd ones lose half a pixel.</summary>
    public static int Shrink(int length) => Math.Max(1, length / 2);

    /// <summary>Fills the next level with the means of two by two pixels. Both may begin at the same address.</summary>
    public static void Halve(ReadOnlySpan<byte> pixels, int width, int height, Span<byte> smaller)
    {
        var from = MemoryMarshal.Cast<byte, uint>(pixels);
        var to = MemoryMarshal.Cast<byte, uint>(smaller);
        var columns = Shrink(width);
        var rows = Shrink(height);
        var right = width > 1 ? 1 : 0;
        for (var y = 0; y < rows; y++)
        {
            var upper = from.Slice(2 * y * width, width);
            var lower = height > 1 ? from.Slice((2 * y + 1) * width, width) : upper;
            var row = to.Slice(y * columns, columns);
            for (var x = 0; x < row.Length; x++)
                row[x] = Mean(upper[2 * x], upper[2 * x + right], lower[2 * x], lower[2 * x + right]);
        }
    }

    /// <summary>Two channels at a time, each with room above it for the sum.</summary>
    private static uint Mean(uint a, uint b, uint c, uint d)
    {
        var even = (a & EverySecondByte) + (b & EverySecondByte) + (c & EverySecondByte) + (d & EverySecondByte) + Half;
        var odd = ((a >> 8) & EverySecondByte) + ((b >> 8) & EverySecondByte) + ((c >> 8) & EverySecondByte) + ((d >> 8) & EverySecondByte) + Half;
        return ((even >> 2) & EverySecondByte) | (((odd >> 2) & EverySecondByte) << 8);
    }
}
