using System.Runtime.InteropServices;

namespace Tesmira.Avatars;

/// <summary>Work on the pixels of textures in memory, on any thread.</summary>
internal static class Texels
{
    private const uint Alpha = 0xFF000000;

    /// <summary>Gives every texel that nothing was drawn on the colour of the nearest drawn one, so that no mipmap shows a seam.</summary>
    public static void ExtendBorders(ImageTexture texture, bool keepAlpha)
    {
        var texels = MemoryMarshal.Cast<byte, uint>(texture.Pixels);
        var width = texture.Width;
        var known = new bool[texels.Length];
        var queue = new int[texels.Length];
        var end = 0;
        for (var i = 0; i < texels.Length; i++)
        {
            // Alpha is the highest byte of a texel: whatever was drawn has some.
            known[i] = texels[i] >= 1 << 24;
            if (known[i])
                queue[end++] = i;
        }
        for (var next = 0; next < end && end < queue.Length; next++)
        {
            var from = queue[next];
            for (var side = 0; side < 4; side++)
            {
                var to = side switch
                {
                    0 => from % width > 0 ? from - 1 : -1,
                    1 => from % width < width - 1 ? from + 1 : -1,
                    2 => from - width,
                    _ => from + width,
                };
                if ((uint)to >= known.Length || known[to])
                    continue;
                known[to] = true;
                queue[end++] = to;
                texels[to] = texels[from] & ~Alpha;
            }
        }
        if (!keepAlpha)
            foreach (ref var texel in texels)
                texel |= Alpha;
    }

    public static void Fill(ImageTexture texture, Color color)
    {
        var channels = Vector4.Clamp(new Vector4(color.R, color.G, color.B, color.A), Vector4.Zero, Vector4.One) * 255;
        MemoryMarshal
            .Cast<byte, uint>(texture.Pixels)
            .Fill(MemoryMarshal.Read<uint>([(byte)channels.X, (byte)channels.Y, (byte)channels.Z, (byte)channels.W]));
    }

    /// <summary>Copies the source into the target. Each target texel is the mean of a square of source texels with this side.</summary>
    public static void Copy(ImageTexture source, ImageTexture target, int left, int bottom, int shrink)
    {
        var from = source.Pixels;
        var width = Math.Min(source.Width / shrink, target.Width - left);
        var height = Math.Min(source.Height / shrink, target.Height - bottom);
        for (var y = 0; y < height; y++)
        {
            var row = target.Pixels.Slice(((bottom + y) * target.Width + left) * 4, width * 4);
            if (shrink == 1)
            {
                from.Slice(y * source.Width * 4, row.Length).CopyTo(row);
                continue;
            }
            for (var i = 0; i < row.Length; i++)
            {
                var sum = 0;
                for (var k = 0; k < shrink * shrink; k++)
                    sum += from[((y * shrink + k / shrink) * source.Width + i / 4 * shrink + k % shrink) * 4 + i % 4];
                row[i] = (byte)(sum / (shrink * shrink));
            }
        }
    }
}
