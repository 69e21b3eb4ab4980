/*
 * Draws the iris mask, the face texture and the inside of the mouth, each returned as PNG bytes.
 * Iris builds up layers in a fixed order: colour ramp, then rays, glow, crescent, pupil and lid
 * shadow clipped to the inner oval, then rim and highlights without the clip. The helpers get the
 * centre and the half axes of the iris and paint straight onto the shared canvas, so later calls
 * cover earlier ones.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>The pictures of a face, drawn with vector paths.</summary>
internal static class FacePictures
{
    /// <summary>
    /// An iris as a mask: ink 1 for rim and pupil, 2 the eye's colour, 3 its lighter part, 4 the white highlights, which no
    /// colour may touch. The picture is 66 mm wide.
    /// </summary>
    public static byte[] Iris(Pupil pupil) =>
        Picture.Png(
            384,
            384,
            Ink.MaskColor(1),
            canvas =>
            {
                // The drawing uses coordinates of 512 by 512, like the lenses in FaceDrawings; .75
                // brings them to the 384 pixels of the picture.
                canvas.Scale(.75f);
                var x = 256f;
                var y = 250f;
                // Width and height are half axes: the iris reaches from 93 to 419 across and from
                // 64 to 436 down.
                var width = 163f;
                var height = 186f;
                using (var ramp = Ink.Fill(SKColors.White))
                {
                    // The shader replaces the white of the paint, of which only the full opacity
                    // still counts. The stops fall at y = 109, 257 and 429, so ink 1 lies at the
                    // top, 2 near the middle and 3 at the bottom.
                    ramp.Shader = SKShader.CreateLinearGradient(
                        new(0, y - height),
                        new(0, y + height),
                        [Ink.MaskColor(1), Ink.MaskColor(2), Ink.MaskColor(3)],
                        [.12f, .52f, .98f],
                        SKShaderTileMode.Clamp
                    );
                    canvas.DrawOval(x, y + 3, width - 15, height - 15, ramp);
                }
                // Keeps the blurred layers and the ray ends off the rim. The glow, for one, would
                // reach down to y = 428 before blurring, while this oval ends at 421.
                using var inside = Outlines.Of(path => path.AddOval(new(x - width + 15, y - height + 15, x + width - 15, y + height - 15)));
                canvas.Save();
                canvas.ClipPath(inside, antialias: true);
                DrawRays(canvas, x, y, width, height);
                canvas.DrawOval(x, y + height * .62f, width * .66f, height * .34f, Ink.Fill(Ink.MaskColor(3, .85f), 16));
                DrawCrescent(canvas, x, y, width, height);
                DrawPupil(canvas, pupil, x, y - 4, width);
                canvas.DrawRect(0, y - height, 512, height * .62f, Ink.Fill(Ink.MaskColor(1, .55f), 26)); // the upper lid's shadow
                canvas.Restore();
                // Has to follow Restore: the line covers 150.5 to 163.5 sideways from the centre,
                // and the clip ends at 148.
                canvas.DrawOval(x, y, width - 6, height - 6, Ink.Line(1, 13));
                // Last, so that no other layer tints the white.
                DrawHighlights(canvas, x, y);
            }
        );

    /// <summary>White where the skin is plain: blush with three strokes, warm lids and lips, a touch of shade below the nose.</summary>
    public static byte[] Face() =>
        Picture.Png(
            512,
            512,
            SKColors.White,
            canvas =>
            {
                canvas.Scale(512 / 240f, -512 / 240f);
                canvas.Translate(120, -240); // millimetres from the chin up
                foreach (var side in (int[])[-1, 1])
                {
                    canvas.DrawOval(side * 51, 63, 16, 8.5f, Ink.Fill(Ink.Rgb(0xff8f86, .42f), 5.6f));
                    for (var stroke = 0; stroke < 3; stroke++)
                    {
                        // Only the position is mirrored, at 44, 49.5 and 55 mm from the middle;
                        // the strokes lean the same way on both cheeks.
                        var x = side * (44 + stroke * 5.5f);
                        canvas.DrawLine(x - 1.2f, 61, x + 1.2f, 65.5f, Ink.Line(Ink.Rgb(0xf0787a, .40f), 1));
                    }
                    canvas.DrawOval(side * 43, 122, 21, 6, Ink.Fill(Ink.Rgb(0xf5b0a0, .25f), 3.8f));
                }
                canvas.DrawOval(.3f, 57, 2.8f, 1.2f, Ink.Fill(Ink.Rgb(0xd98478, .75f), .7f));
                canvas.DrawOval(0, 60.5f, 3.8f, 3.3f, Ink.Fill(Ink.Rgb(0xffa898, .35f), 1.9f));
                canvas.DrawOval(0, 29.6f, 5.2f, 1.2f, Ink.Fill(Ink.Rgb(0xe58d84, .45f), .9f));
                canvas.DrawOval(0, 36, 12, 3.3f, Ink.Fill(Ink.Rgb(0xffa09a, .22f), 2.1f));
            }
        );

    /// <summary>Inside of the mouth, with the tongue. It stretches as the mouth opens.</summary>
    public static byte[] Mouth() =>
        Picture.Png(
            256,
            256,
            Ink.Rgb(0xd45f68),
            canvas =>
            {
                // Reaches from y = 102 to 338 in a picture 256 high, so only the upper arch of the
                // tongue shows.
                canvas.DrawOval(128, 220, 98, 118, Ink.Fill(Ink.Rgb(0xf89a9c), 5));
                canvas.DrawOval(128, 206, 56, 44, Ink.Fill(Ink.Rgb(0xffb0ac, .8f), 12));
            }
        );

    private static void DrawRays(SKCanvas canvas, float x, float y, float width, float height)
    {
        // The count is even, so light and dark rays also alternate where the circle closes.
        for (var i = 0; i < 46; i++)
        {
            // Sines give an uneven look that is the same at each run. The angle strays by at most
            // .05 from steps of about .137, so rays keep their order; the lengths of .68 to .92
            // stay beyond the start at .42.
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / 46 + .05f * MathF.Sin(i * 7));
            var length = .80f + .12f * MathF.Sin(i * 3.7f);
            var ink = i % 2 == 0 ? Ink.Line(3, 5, .20f) : Ink.Line(1, 5, .16f);
            canvas.DrawLine(x + width * .42f * cos, y + height * .42f * sin, x + width * length * cos, y + height * length * sin, ink);
        }
    }

    private static void DrawCrescent(SKCanvas canvas, float x, float y, float width, float height)
    {
        using var crescent = Outlines.Of(path =>
        {
            // Two curves share their end points, which gives pointed corners. A quadratic curve
            // passes halfway to its control point: the lower one at y + .75 * height, the upper
            // one at y + .61 * height, so the middle is about 26 pixels thick.
            path.MoveTo(x - width * .66f, y + height * .42f);
            path.QuadTo(x, y + height * 1.08f, x + width * .66f, y + height * .42f);
            path.QuadTo(x, y + height * .80f, x - width * .66f, y + height * .42f);
        });
        canvas.DrawPath(crescent, Ink.Fill(Ink.MaskColor(4, .47f), 5));
    }

    private static void DrawPupil(SKCanvas canvas, Pupil pupil, float x, float y, float width)
    {
        if (pupil == Pupil.Round)
        {
            canvas.DrawOval(x, y, width * .38f, width * .48f, Ink.Fill(Ink.MaskColor(1), 3));
            return;
        }
        // Any value other than Round and Star ends up as a heart, so a new Pupil needs its own
        // case here.
        using var shape = pupil == Pupil.Star ? Outlines.Star(x, y, width * .52f, 4, .45f) : Outlines.Heart(x, y + 2, width * .42f, -1);
        canvas.DrawPath(shape, Ink.Fill(Ink.MaskColor(1), 2));
        // The line is centred on the outline and widens the shape by 6 pixels all round.
        canvas.DrawPath(shape, Ink.Line(1, 12));
    }

    private static void DrawHighlights(SKCanvas canvas, float x, float y)
    {
        canvas.Save();
        // Turning about the highlight's own centre tilts it without moving it; Restore keeps the
        // two smaller ones upright.
        canvas.RotateDegrees(-18, x - 62, y - 82);
        canvas.DrawOval(x - 62, y - 82, 46, 58, Ink.Fill(4));
        canvas.Restore();
        canvas.DrawOval(x + 72, y + 66, 22, 27, Ink.Fill(4, .92f));
        canvas.DrawOval(x + 92, y + 22, 9, 11, Ink.Fill(4, .75f));
    }
}
