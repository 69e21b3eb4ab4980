/*
 * Draws the last landmarks it was given, scaled from the camera image to its own width. Setting
 * Landmarks asks for a redraw; Paint then draws the face, the body and last the hands, each over
 * the one before. Missing parts are left out, and without landmarks nothing is drawn.
 */
using SkiaSharp;
using Tesmira.Landmarks;

namespace Tesmira.Features;

/// <summary>Draws a face's points and the bones of body and hands, over a camera image of the same size.</summary>
public sealed class LandmarkAnnotation : Graphic
{
    /// <summary>From wrist to wrist over the shoulders, from each ankle up to its shoulder, and across the hips.</summary>
    private static readonly int[][] BodyLines =
    [
        [15, 13, 11, 12, 14, 16],
        [27, 25, 23, 11],
        [28, 26, 24, 12],
        [23, 24],
    ];

    /// <summary>
    /// Middle and ring finger start at their knuckles, 9 and 13, which the last line joins to those
    /// beside them.
    /// </summary>
    private static readonly int[][] HandLines =
    [
        [0, 1, 2, 3, 4],
        [0, 5, 6, 7, 8],
        [9, 10, 11, 12],
        [13, 14, 15, 16],
        [0, 17, 18, 19, 20],
        [5, 9, 13, 17],
    ];

    public LandmarkResult? Landmarks
    {
        get;
        set
        {
            field = value;
            Redraw();
        }
    }

    protected override void Paint(SKCanvas canvas, Vector2 size)
    {
        if (Landmarks is not var (width, _, face, pose, left, right))
            return;
        using var paint = new SKPaint();
        paint.IsAntialias = true;
        // Round caps make the face's points dots instead of squares.
        paint.StrokeCap = SKStrokeCap.Round;
        canvas.Save();
        canvas.ClipRect(SKRect.Create(size.X, size.Y));
        Draw(face?.Points, SKPointMode.Points, 0.9f, SKColors.SpringGreen);
        foreach (var line in BodyLines)
            Draw(Along(pose?.Points, line), SKPointMode.Polygon, 2, SKColors.Gold);
        foreach (var line in HandLines)
        {
            Draw(Along(left?.Points, line), SKPointMode.Polygon, 2, SKColors.Cyan);
            Draw(Along(right?.Points, line), SKPointMode.Polygon, 2, SKColors.Orange);
        }
        canvas.Restore();

        // A list that is present must reach the highest index in the lines: 28 for the body, 20
        // for a hand.
        static Vector3[]? Along(Vector3[]? points, int[] line) => points is null ? null : Array.ConvertAll(line, index => points[index]);

        void Draw(Vector3[]? points, SKPointMode mode, float thickness, SKColor color)
        {
            paint.StrokeWidth = thickness;
            paint.Color = color;
            // Both axes use the scale of the width, which keeps the proportions: for an image 640
            // wide drawn at 320, (100, 50) lands on (50, 25).
            if (points is not null)
                canvas.DrawPoints(mode, Array.ConvertAll(points, point => new SKPoint(point.X * size.X / width, point.Y * size.X / width)), paint);
        }
    }
}
