/*
 * Narrows the canvas's clip to the filled share of a rectangle, as a pie slice or a smaller
 * rectangle; the clip outlasts the call, so Image.Paint saves the canvas before and restores it
 * after painting.
 */
using SkiaSharp;

namespace Engine;

/// <summary>Clips an image to the part that its fill amount shows.</summary>
internal static class FillClip
{
    public static void Apply(SKCanvas canvas, SKRect rect, FillFrom from, float amount)
    {
        if (from == FillFrom.Around)
        {
            using var slice = PieSliceOf(rect, amount);
            canvas.ClipPath(slice, antialias: true);
            return;
        }
        var width = rect.Width * amount;
        var height = rect.Height * amount;
        switch (from)
        {
            case FillFrom.Left:
                rect.Right = rect.Left + width;
                break;
            case FillFrom.Right:
                rect.Left = rect.Right - width;
                break;
            case FillFrom.Top:
                rect.Bottom = rect.Top + height;
                break;
            // Bottom ends up here, and so would Whole, which Image.Paint never passes.
            default:
                rect.Top = rect.Bottom - height;
                break;
        }
        canvas.ClipRect(rect, antialias: true);
    }

    /// <summary>A pie slice that is large enough for the corners too.</summary>
    private static SKPath PieSliceOf(SKRect rect, float amount)
    {
        // Exceeds half the diagonal: for 30 by 40 it is 70, while the corners lie 25 from the
        // centre.
        var radius = rect.Width + rect.Height;
        var circle = new SKRect(rect.MidX - radius, rect.MidY - radius, rect.MidX + radius, rect.MidY + radius);
        using var path = new SKPathBuilder();
        path.MoveTo(rect.MidX, rect.MidY);
        // Zero degrees points right and angles grow clockwise, so -90 is the top; an amount of
        // 0.25 sweeps 90 degrees.
        path.ArcTo(circle, -90, 360 * amount, forceMoveTo: false);
        path.Close();
        return path.Detach();
    }
}
