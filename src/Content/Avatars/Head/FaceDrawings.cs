/*
 * Holds the drawing routines for decals and lenses in a dictionary, from which FacePaints picks
 * one by the recipe of an item. The caller prepares the canvas: decals expect millimetres, with x
 * from the middle of the face and y upwards from the chin, while the lens entries expect 512
 * pixels with y downwards and the iris around (256, 250), as in FacePictures.Iris. Many shapes are
 * SVG path strings that Fill and Stroke parse; Freckles and Stubble scatter small marks from fixed
 * seeds. The colour comes in with each call, so no state is kept between drawings.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Make-up and beards, in millimetres from the chin up (on the cheeks only the left one), and lenses, in pixels of the iris.</summary>
internal static class FaceDrawings
{
    /// <summary>
    /// An item's recipe must match a key exactly, case included; FacePaints throws for a name that
    /// is missing here.
    /// </summary>
    public static readonly Dictionary<string, Action<SKCanvas, SKColor>> All = new()
    {
        ["Blush"] = (canvas, color) => canvas.DrawOval(52, 61, 18, 11, Ink.Fill(color.WithAlpha(170), 4)),
        ["ShyLines"] = (canvas, color) =>
        {
            canvas.DrawOval(38, 66, 36, 8, Ink.Fill(color.WithAlpha(90), 4));
            Stroke(canvas, "M32 60l4 10M40 59l4 11M48 59l4 11M56 60l4 10", color, 1.3f);
        },
        ["Whiskers"] = (canvas, color) => Stroke(canvas, "M46 64q12 4 25 3M45 57q12 1 25-2M44 50q10-2 20-7", color, 1.4f),
        ["TearMole"] = (canvas, color) => canvas.DrawCircle(60, 71, 1.9f, Ink.Fill(color)),
        ["LipMole"] = (canvas, color) => canvas.DrawCircle(-19, 27, 1.8f, Ink.Fill(color)),
        ["Freckles"] = Freckles,
        ["StarTattoo"] = (canvas, color) =>
        {
            foreach (var (x, y, radius) in ((float, float, float)[])[(52, 60, 9), (39, 67, 4), (63, 70, 3.5f)])
            {
                using var star = Outlines.Star(x, y, radius);
                canvas.DrawPath(star, Ink.Fill(color));
            }
        },
        ["Sticker"] = (canvas, color) =>
        {
            // Fills the texture; the parameter file puts it on the cheeks.
            using var star = Outlines.Star(0, 120, 100);
            canvas.DrawPath(star, Ink.Fill(color));
        },
        ["HeartTattoo"] = (canvas, color) => Fill(canvas, "M-50 52c-16 10-6 21 0 13c6 8 16-3 0-13M-37 63c-7 5-3 10 0 6c3 4 7-1 0-6", color),
        ["WarPaint"] = (canvas, color) => Fill(canvas, "M34 66L80 74V65ZM38 55L76 60L72 51ZM-34 66L-80 74V65ZM-38 55L-76 60L-72 51Z", color),
        ["Stubble"] = Stubble,
        ["Moustache"] = (canvas, color) => Fill(canvas, "M0 49C8 56 16 42 29 49C24 38 8 40 0 45C-8 40-24 38-29 49C-16 42-8 56 0 49", color),
        ["Goatee"] = (canvas, color) => Fill(canvas, "M-5 28H5L2 19Q12 15 19 21L15-4H-15L-19 21Q-12 15-2 19Z", color, .4f),
        ["RingLens"] = (canvas, color) =>
        {
            // The line is 40 wide, so sideways it covers 102 to 142 pixels from the centre, within
            // the 148 of the iris. As Tint is not called, the area around the rings stays
            // transparent.
            canvas.DrawOval(256, 250, 122, 142, Ink.Line(color, 40, 6));
            canvas.DrawOval(256, 250, 84, 98, Ink.Line(SKColors.White.WithAlpha(200), 8));
        },
        ["StarLens"] = (canvas, color) =>
        {
            Tint(canvas, color);
            using var star = Outlines.Star(256, 262, 104, 4, .36f);
            canvas.DrawPath(star, Ink.Fill(Ink.Rgb(0xfff0a0)));
        },
        ["OddLens"] = (canvas, color) =>
        {
            Tint(canvas, color);
            canvas.DrawOval(256, 250, 26, 112, Ink.Fill(Ink.Rgb(0x2a1420)));
        },
    };

    private static void Freckles(SKCanvas canvas, SKColor color)
    {
        var random = new SeededRandom(5);
        using var ink = Ink.Fill(color.WithAlpha(190));
        // The band widens away from the nose: at x = 0 a freckle strays up to 2 mm from y = 66, at
        // x = 62 up to 2 + 62 * .13, about 10 mm.
        for (var x = -62f; x <= 62; x += 3.4f)
            canvas.DrawCircle(x, 66 + random.Range(-1f, 1f) * (2 + MathF.Abs(x) * .13f), random.Range(.7f, 1.3f), ink);
    }

    /// <summary>Hair by hair over a faint shade. A shade alone would be a smear on many skins.</summary>
    private static void Stubble(SKCanvas canvas, SKColor color)
    {
        const string outline = "M-95 72Q-60 30-24 27Q0 20 24 27Q60 30 95 72V-5H-95ZM-20 42Q0 56 20 42Q0 46-20 42";
        Fill(canvas, outline, color.WithAlpha(45), 2.5f);
        using var jaw = SKPath.ParseSvgPathData(outline);
        using var ink = Ink.Line(color.WithAlpha(170), .7f);
        var random = new SeededRandom(7);
        for (var row = -4f; row < 72; row += 2.4f)
        for (var column = -94f; column < 94; column += 2.8f)
        {
            // Each grid point takes two random numbers before the test and a drawn hair takes more
            // after it, so a change of the outline also shifts the hairs that follow. The jitter
            // stays below half the grid steps of 2.8 and 2.4, which keeps the hairs in order.
            var x = column + random.Range(-1f, 1f);
            var y = row + random.Range(-.9f, .9f);
            // Only the root is tested. With y counting upwards, y - 1.3 makes the hair point down
            // towards the chin.
            if (jaw.Contains(x, y))
                canvas.DrawLine(x, y, x + random.Range(-.4f, .4f), y - 1.3f, ink);
        }
    }

    /// <summary>Covers the iris, darker below the lid.</summary>
    private static void Tint(SKCanvas canvas, SKColor color)
    {
        // The colour must come first, since the blurred ovals lie over it: y runs downwards here,
        // so black at 140 shades the top and white at 362 lights the bottom.
        canvas.DrawOval(256, 252, 148, 171, Ink.Fill(color));
        canvas.DrawOval(256, 140, 110, 56, Ink.Fill(SKColors.Black.WithAlpha(110), 20));
        canvas.DrawOval(256, 362, 92, 44, Ink.Fill(SKColors.White.WithAlpha(130), 16));
    }

    private static void Fill(SKCanvas canvas, string outline, SKColor color, float blur = 0)
    {
        // Text that is not valid path data parses to null, and DrawPath then throws.
        using var path = SKPath.ParseSvgPathData(outline);
        canvas.DrawPath(path, Ink.Fill(color, blur));
    }

    private static void Stroke(SKCanvas canvas, string lines, SKColor color, float width)
    {
        using var path = SKPath.ParseSvgPathData(lines);
        canvas.DrawPath(path, Ink.Line(color, width));
    }
}
