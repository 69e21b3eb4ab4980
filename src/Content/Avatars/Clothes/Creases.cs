using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// Painted folds: tapered strokes in the shadow tone, where cloth is pulled or pushed together. Drawn for the
/// left side and mirrored.
/// </summary>
internal static class Creases
{
    /// <summary>Below the arms, at the waist and above the hem of a loose top.</summary>
    public static void Top(SKCanvas canvas, bool back)
    {
        foreach (var side in (int[])[1, -1])
        {
            Stroke(canvas, side, new(.128f, 1.112f), new(.098f, 1.088f), new(.062f, 1.083f), .0085f);
            Stroke(canvas, side, new(.134f, 1.150f), new(.150f, 1.128f), new(.176f, 1.122f), .0070f);
            Stroke(canvas, side, new(.126f, .934f), new(.090f, .915f), new(.048f, .918f), .0095f);
        }
        if (back)
            Stroke(canvas, 1, new(0, 1.12f), new(.012f, 1.06f), new(.004f, .99f), .0075f);
    }

    /// <summary>The folds of a top with long sleeves: also around the elbow and above the cuff.</summary>
    public static void LongSleevedTop(SKCanvas canvas, bool back)
    {
        Top(canvas, back);
        foreach (var side in (int[])[1, -1])
        {
            Stroke(canvas, side, new(.278f, 1.126f), new(.300f, 1.150f), new(.318f, 1.186f), .0090f);
            Stroke(canvas, side, new(.314f, 1.122f), new(.326f, 1.150f), new(.334f, 1.176f), .0080f);
            Stroke(canvas, side, new(.350f, 1.126f), new(.346f, 1.148f), new(.352f, 1.170f), .0060f);
            Stroke(canvas, side, new(.418f, 1.124f), new(.428f, 1.150f), new(.424f, 1.188f), .0080f);
            Stroke(canvas, side, new(.444f, 1.214f), new(.438f, 1.190f), new(.446f, 1.168f), .0065f);
            Stroke(canvas, side, new(.196f, 1.118f), new(.214f, 1.140f), new(.244f, 1.152f), .0075f);
        }
    }

    /// <summary>From the crotch outwards, at the knee and above the ankle.</summary>
    public static void Trousers(SKCanvas canvas, bool back)
    {
        foreach (var side in (int[])[1, -1])
        {
            Stroke(canvas, side, new(.008f, .742f), new(.040f, .758f), new(.084f, .776f), .0085f);
            Stroke(canvas, side, new(.008f, .726f), new(.036f, .728f), new(.066f, .742f), .0070f);
            Stroke(canvas, side, new(.008f, .436f), new(.036f, .446f), new(.064f, .440f), back ? .0110f : .0080f);
            Stroke(canvas, side, new(.126f, .404f), new(.096f, .412f), new(.070f, .404f), .0075f);
            Stroke(canvas, side, new(.010f, .136f), new(.038f, .150f), new(.070f, .142f), .0085f);
            Stroke(canvas, side, new(.112f, .112f), new(.086f, .122f), new(.058f, .114f), .0075f);
        }
    }

    private static void Stroke(SKCanvas canvas, int side, Vector2 from, Vector2 control, Vector2 to, float width)
    {
        const int steps = 12;
        var edge = new List<Vector2>();
        for (var pass = 0; pass <= 1; pass++)
        for (var step = 0; step <= steps; step++)
        {
            var t = (pass == 0 ? step : steps - step) / (float)steps;
            var p = Vector2.Lerp(Vector2.Lerp(from, control, t), Vector2.Lerp(control, to, t), t);
            var direction = Vector2.Normalize(Vector2.Lerp(control - from, to - control, t));
            // widest where it begins, at the seam, and pointed at its end
            var half = width * .5f * MathF.Pow(1 - t, .7f) * SmoothStep(-.25f, .25f, t);
            p += new Vector2(-direction.Y, direction.X) * (pass == 0 ? half : -half);
            edge.Add(p with { X = p.X * side });
        }
        using var shape = Outlines.Polygon([.. edge]);
        canvas.DrawPath(shape, Ink.Fill(SKColors.Black));
    }
}
