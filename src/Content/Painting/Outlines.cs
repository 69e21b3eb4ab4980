/*
 * Builds Skia paths for others to fill or stroke. Star computes its corners and goes through
 * Polygon to Lines, while Heart hands its curves to Of. Both ways end by detaching the path from
 * its builder, so the path outlives the builder and belongs to the caller.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Outlines that prints share. Y grows upwards on clothes.</summary>
internal static class Outlines
{
    /// <summary>An outline of lines and curves.</summary>
    public static SKPath Of(Action<SKPathBuilder> draw)
    {
        using var builder = new SKPathBuilder();
        draw(builder);
        return builder.Detach();
    }

    public static SKPath Polygon(params ReadOnlySpan<Vector2> corners) => Lines(corners, close: true);

    /// <summary>
    /// Needs at least one point. Closing adds the edge back to the first point, joined like the
    /// other corners when stroked.
    /// </summary>
    public static SKPath Lines(ReadOnlySpan<Vector2> points, bool close = false)
    {
        using var builder = new SKPathBuilder();
        builder.MoveTo(points[0].X, points[0].Y);
        foreach (var point in points[1..])
            builder.LineTo(point.X, point.Y);
        if (close)
            builder.Close();
        return builder.Detach();
    }

    public static SKPath Star(float x, float y, float radius, int points = 5, float inner = .5f)
    {
        var corners = new Vector2[points * 2];
        for (var i = 0; i < corners.Length; i++)
        {
            // Sine gives X and cosine Y, so the first tip points towards growing Y. Five points
            // make ten corners, 36 degrees apart, alternating between the full and the inner
            // radius.
            var (sin, cos) = MathF.SinCos(i * MathF.PI / points);
            corners[i] = new Vector2(x, y) + new Vector2(sin, cos) * (i % 2 == 0 ? radius : radius * inner);
        }
        return Polygon(corners);
    }

    /// <summary>Standing on its tip; "up" is -1 for images, whose Y grows downwards.</summary>
    public static SKPath Heart(float x, float y, float radius, float up = 1) =>
        Of(path =>
        {
            // Starts at the tip. With y 0, radius 10 and up 1 the tip is at -10 and the notch at
            // 4.5; the second curve mirrors the first back down.
            path.MoveTo(x, y - up * radius);
            path.CubicTo(x - 1.5f * radius, y + up * .1f * radius, x - .9f * radius, y + up * 1.2f * radius, x, y + up * .45f * radius);
            path.CubicTo(x + .9f * radius, y + up * 1.2f * radius, x + 1.5f * radius, y + up * .1f * radius, x, y - up * radius);
            path.Close();
        });
}
