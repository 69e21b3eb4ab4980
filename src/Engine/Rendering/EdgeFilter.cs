using System.Buffers;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using Numbers = System.Runtime.Intrinsics.Vector256<ushort>;

namespace Engine;

/// <summary>
/// Anti-aliasing for a finished picture that has one sample for each pixel: smooths its jagged edges. It looks at sixteen pixels at a time and
/// skips them at once if none lies at an edge, as in most of a picture. A shader of a software renderer would do all the work for all pixels.
/// </summary>
internal static class EdgeFilter
{
    /// <summary>Pixels that are worked on together.</summary>
    private const int Lanes = 16;

    /// <summary>An edge is followed for at most this many pixels to each side.</summary>
    private const int MaxSteps = 6;

    /// <summary>Copies of the outermost rows, above and below the picture, so that following an edge never reads outside of the buffer.</summary>
    private const int Margin = MaxSteps + 1;

    private const int Red = 43;
    private const int Green = 84;

    /// <summary>Neighbours whose brightness differs by less than a twenty-fifth of white are no edge.</summary>
    private const ushort EdgeThreshold = (Red + Green) * 255 / 25;

    /// <summary>Fills the result with the smoothed picture. The outermost pixels stay as they are.</summary>
    // Optimised by the JIT at the first call: else the first pictures would take a hundred times as long.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public static void Run(ReadOnlySpan<uint> pixels, Span<uint> result, int width)
    {
        pixels.CopyTo(result);
        if (width < Lanes + 2)
            return;
        var height = pixels.Length / width;
        var light = ArrayPool<ushort>.Shared.Rent((height + 2 * Margin) * width);
        for (var y = -Margin; y < height + Margin; y++)
            Measure(pixels.Slice(Math.Clamp(y, 0, height - 1) * width, width), light.AsSpan((y + Margin) * width, width));
        for (var y = 1; y < height - 1; y++)
        for (var x = 1; x < width - 1; x += Lanes)
        {
            // The last step of a row overlaps the one before it, to stay within the row.
            var at = y * width + Math.Min(x, width - 1 - Lanes);
            Smooth(ref MemoryMarshal.GetReference(pixels[at..]), ref MemoryMarshal.GetReference(result[at..]), ref light[Margin * width + at], width);
        }
        ArrayPool<ushort>.Shared.Return(light);
    }

    /// <summary>Computes the brightness of each pixel. Blue is left out, since it adds too little to what the eye takes for bright.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static void Measure(ReadOnlySpan<uint> pixels, Span<ushort> light)
    {
        for (var x = 0; x < pixels.Length; x += Lanes)
        {
            var at = Math.Min(x, pixels.Length - Lanes);
            Vector256
                .Narrow(BrightnessOf(Vector256.Create(pixels[at..])), BrightnessOf(Vector256.Create(pixels[(at + Lanes / 2)..])))
                .CopyTo(light[at..]);
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector256<uint> BrightnessOf(Vector256<uint> pixels)
    {
        var lowestByte = Vector256.Create(255u);
        return (pixels & lowestByte) * Red + ((pixels >>> 8) & lowestByte) * Green;
    }

    /// <param name="pixel">The first of the sixteen pixels to smooth.</param>
    /// <param name="result">Where their new colours go.</param>
    /// <param name="light">The first pixel's brightness, within the brightness of the whole picture.</param>
    /// <param name="width">The picture's width.</param>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private static void Smooth(ref uint pixel, ref uint result, ref ushort light, int width)
    {
        var here = At(ref light, 0);
        var up = At(ref light, width);
        var down = At(ref light, -width);
        var right = At(ref light, 1);
        var left = At(ref light, -1);
        var brightest = Vector256.Max(here, Vector256.Max(Vector256.Max(up, down), Vector256.Max(left, right)));
        var darkest = Vector256.Min(here, Vector256.Min(Vector256.Min(up, down), Vector256.Min(left, right)));
        var isEdge = Vector256.GreaterThanOrEqual(brightest - darkest, Vector256.Create(EdgeThreshold));
        if (isEdge == Numbers.Zero)
            return;

        // The edge lies between a pixel and the neighbour that is most unlike it.
        var isHorizontal = Vector256.GreaterThanOrEqual(Difference(up + down, here + here), Difference(left + right, here + here));
        var before = Vector256.ConditionalSelect(isHorizontal, down, left);
        var after = Vector256.ConditionalSelect(isHorizontal, up, right);
        var isAfter = Vector256.GreaterThanOrEqual(Difference(after, here), Difference(before, here));
        var other = Vector256.ConditionalSelect(isAfter, after, before);

        // Follows the edge both ways to where it steps one pixel aside: there the summed brightness of its two sides changes abruptly.
        var sides = here + other;
        var leap = Difference(here, other) >>> 1;
        var (ahead, sidesAhead) = Follow(ref light, width, 1, isHorizontal, isAfter, sides, leap);
        var (behind, sidesBehind) = Follow(ref light, width, -1, isHorizontal, isAfter, sides, leap);
        var nearest = Vector256.Min(ahead, behind);
        var sidesThere = Vector256.ConditionalSelect(Vector256.LessThan(ahead, behind), sidesAhead, sidesBehind);
        var leadsHere = Vector256.ConditionalSelect(
            Vector256.GreaterThan(other, here),
            Vector256.GreaterThan(sidesThere, sides),
            Vector256.LessThan(sidesThere, sides)
        );

        for (var half = 0; half < 2; half++)
        {
            // Near a step of the edge, the colour from the other side covers up to half of a pixel.
            var covered = Vector256.Create(0.5f) - Floats(nearest, half) / Floats(ahead + behind, half);
            covered = Vector256.ConditionalSelect(Mask(leadsHere, half).AsSingle(), covered, Vector256<float>.Zero);
            // Thin lines have hardly any such steps. Their pixels are found by differing from more than one neighbour.
            var bend = Vector256.Abs(Floats(up + down, half) + Floats(left + right, half) - Floats(here, half) * 4);
            var alone =
                Vector256.Clamp(bend / Floats(brightest - darkest, half) - Vector256<float>.One, Vector256<float>.Zero, Vector256.Create(3f)) / 6;
            var share = Vector256.ConvertToInt32(Vector256.Max(covered, alone) * 256).AsUInt32() & Mask(isEdge, half);

            ref var first = ref Unsafe.Add(ref pixel, half * Lanes / 2);
            var next = Vector256.ConditionalSelect(Mask(isHorizontal, half), Pixels(ref first, width), Pixels(ref first, 1));
            var last = Vector256.ConditionalSelect(Mask(isHorizontal, half), Pixels(ref first, -width), Pixels(ref first, -1));
            var neighbour = Vector256.ConditionalSelect(Mask(isAfter, half), next, last);
            Mix(Pixels(ref first, 0), neighbour, share).StoreUnsafe(ref Unsafe.Add(ref result, half * Lanes / 2));
        }
    }

    /// <summary>Returns the number of pixels to where the edge steps aside, and the summed brightness of its two sides there.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static (Numbers Steps, Numbers Sides) Follow(
        ref ushort light,
        int width,
        int direction,
        Numbers isHorizontal,
        Numbers isAfter,
        Numbers sides,
        Numbers leap
    )
    {
        var steps = Vector256.Create((ushort)MaxSteps);
        var found = SidesAt(ref light, width, MaxSteps * direction, isHorizontal, isAfter);
        for (var step = MaxSteps - 1; step > 0; step--)
        {
            var there = SidesAt(ref light, width, step * direction, isHorizontal, isAfter);
            var leaps = Vector256.GreaterThanOrEqual(Difference(there, sides), leap);
            steps = Vector256.ConditionalSelect(leaps, Vector256.Create((ushort)step), steps);
            found = Vector256.ConditionalSelect(leaps, there, found);
        }
        return (steps, found);
    }

    /// <summary>The summed brightness of the edge's two sides, this many pixels along it.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Numbers SidesAt(ref ushort light, int width, int steps, Numbers isHorizontal, Numbers isAfter)
    {
        ref var level = ref Unsafe.Add(ref light, steps);
        ref var upright = ref Unsafe.Add(ref light, steps * width);
        return Vector256.ConditionalSelect(
            isHorizontal,
            At(ref level, 0) + Vector256.ConditionalSelect(isAfter, At(ref level, width), At(ref level, -width)),
            At(ref upright, 0) + Vector256.ConditionalSelect(isAfter, At(ref upright, 1), At(ref upright, -1))
        );
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Numbers At(ref ushort light, int away) => Vector256.LoadUnsafe(ref Unsafe.Add(ref light, away));

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector256<uint> Pixels(ref uint first, int away) => Vector256.LoadUnsafe(ref Unsafe.Add(ref first, away));

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Numbers Difference(Numbers a, Numbers b) => Vector256.Max(a, b) - Vector256.Min(a, b);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector256<uint> Mask(Numbers mask, int half) =>
        (half == 0 ? Vector256.WidenLower(mask.AsInt16()) : Vector256.WidenUpper(mask.AsInt16())).AsUInt32();

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector256<float> Floats(Numbers values, int half) =>
        Vector256.ConvertToSingle((half == 0 ? Vector256.WidenLower(values) : Vector256.WidenUpper(values)).AsInt32());

    /// <summary>Blends two colours, working on two of a pixel's four bytes at a time.</summary>
    /// <param name="share">The weight of the other colour, 256 for all of it.</param>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector256<uint> Mix(Vector256<uint> own, Vector256<uint> other, Vector256<uint> share)
    {
        var even = Vector256.Create(0x00FF00FFu);
        var rest = Vector256.Create(256u) - share;
        var low = (own & even) * rest + (other & even) * share;
        var high = ((own >>> 8) & even) * rest + ((other >>> 8) & even) * share;
        return ((low >>> 8) & even) | (high & ~even);
    }
}
