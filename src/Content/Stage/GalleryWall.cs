/*
 * Paints a room's wall in two passes: the private Paint draws it sharp into one bitmap, and the
 * public one draws that bitmap through a blur into the bitmap it returns. The first pass works in
 * metres, with x = 0 in the middle, y = 0 at the floor and y pointing up. An SKRect's Top is
 * therefore its lower edge in the picture, which all helpers here rely on. Things are drawn from
 * back to front, so the order of calls decides what covers what.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// A bright room: a large window with a calm sky behind the avatar's head, a few pictures beside it. Painted in metres and a little
/// out of focus, like a wall behind somebody who is in focus.
/// </summary>
internal static class GalleryWall
{
    public const float Width = 9;
    public const float Height = 4.5f;
    /// <summary>
    /// 2048 / 9 is about 227.6 pixels to a metre, and 4.5 metres times that is just the 1024 rows
    /// of the bitmap. Width and Height must keep this ratio of 2 to 1, or the wall no longer fills
    /// the picture.
    /// </summary>
    private const float PerMetre = 2048 / Width;
    /// <summary>
    /// In pixels, because the blurring canvas is not scaled: about one centimetre of wall.
    /// </summary>
    private const float Blur = 2.2f;

    private static readonly SKColor Frame = Ink.Rgb(0xffffff);

    public static SKBitmap Paint()
    {
        // The wall is finished first so that the blur works on the whole picture and not on single
        // shapes. Clamp repeats the border pixels outwards, which keeps the edges from fading into
        // transparency.
        using var sharp = Picture.Draw(2048, 1024, Ink.Rgb(0xe6ecf8), Paint);
        return Picture.Draw(
            2048,
            1024,
            Ink.Rgb(0xe6ecf8),
            canvas =>
            {
                using var focus = new SKPaint { ImageFilter = SKImageFilter.CreateBlur(Blur, Blur, SKShaderTileMode.Clamp) };
                canvas.DrawBitmap(sharp, 0, 0, SKSamplingOptions.Default, focus);
            }
        );
    }

    private static void Paint(SKCanvas canvas)
    {
        // The negative scale turns y upwards. With the shift after it, the point (0, 0) lands on
        // pixel (1024, 1024), the middle of the lower edge.
        canvas.Scale(PerMetre, -PerMetre);
        canvas.Translate(Width / 2, -Height);
        Shade(canvas, SKRect.Create(-Width / 2, 0, Width, Height), 0xe2e9f7, 0xf1f4fc);
        Panels(canvas);
        Window(canvas, SKRect.Create(-1.35f, 1.12f, 2.7f, 2.25f));
        Hills(canvas, SKRect.Create(-2.75f, 1.95f, .85f, 1.05f), 0xf9dbe2, 0xf3b9c6, 0xdcd9f5);
        Hills(canvas, SKRect.Create(1.95f, 2.30f, .95f, .72f), 0xffe9b8, 0xcfe0f6, 0x9fc3ec);
        Hills(canvas, SKRect.Create(1.95f, 1.42f, .62f, .66f), 0xdcd9f5, 0xb9b4e0, 0xcfe0f6);
        Hills(canvas, SKRect.Create(-3.95f, 1.60f, .80f, .80f), 0xcfe0f6, 0xffe9b8, 0xf9dbe2);
        Hills(canvas, SKRect.Create(3.15f, 1.75f, .80f, 1.05f), 0xf9dbe2, 0xdcd9f5, 0x9fc3ec);
    }

    /// <summary>The lower part of the wall, in wood painted white.</summary>
    private static void Panels(SKCanvas canvas)
    {
        Shade(canvas, SKRect.Create(-Width / 2, 0, Width, .86f), 0xe4eaf6, 0xf4f7fd);
        using var edge = Ink.Fill(Frame);
        using var shade = Ink.Line(Ink.Rgb(0xc9d3ea), .014f);
        canvas.DrawRect(SKRect.Create(-Width / 2, .84f, Width, .06f), edge);
        canvas.DrawRect(SKRect.Create(-Width / 2, 0, Width, .12f), edge);
        // The lowest row goes on below the wall, as the floor of the room.
        using var floor = Ink.Fill(Ink.Rgb(0xd6deef));
        canvas.DrawRect(SKRect.Create(-Width / 2, 0, Width, .04f), floor);
        // Starts at -4.38 and takes ten steps of .9, so the last panel spans 3.72 to 4.44 and
        // still fits into the wall, which ends at 4.5.
        for (var x = -Width / 2 + .12f; x < Width / 2; x += .9f)
            canvas.DrawRoundRect(SKRect.Create(x, .21f, .72f, .53f), .03f, .03f, shade);
    }

    /// <summary>It has the shape of the interface's speech bubbles: three round corners and a tight one.</summary>
    private static void Window(SKCanvas canvas, SKRect rect)
    {
        using var shadow = Ink.Fill(Ink.Rgb(0x8090c0, .35f), .07f);
        using var frame = Ink.Fill(Frame);
        // Less y is lower here, so the shadow falls .06 below the frame.
        canvas.DrawRoundRect(Shape(SKRect.Create(rect.Left, rect.Top - .06f, rect.Width, rect.Height), .07f), shadow);
        canvas.DrawRoundRect(Shape(rect, .07f), frame);
        canvas.Save();
        // The clip has the shape without the extra .07, so sky, clouds and bars stay inside and a
        // rim of the frame remains visible around them.
        canvas.ClipRoundRect(Shape(rect, 0), antialias: true);
        Shade(canvas, rect, 0xf6fbff, 0xb9d9f6);
        Cloud(canvas, -.75f, 2.65f, .34f);
        Cloud(canvas, .72f, 2.95f, .26f);
        Cloud(canvas, .55f, 1.72f, .42f);
        Cloud(canvas, -.95f, 1.50f, .36f);
        using var bar = Ink.Line(Frame, .045f);
        canvas.DrawLine(0, rect.Top, 0, rect.Bottom, bar);
        canvas.DrawLine(rect.Left, 2.62f, rect.Right, 2.62f, bar);
        canvas.Restore();
        // The sill is drawn after Restore because it reaches .16 past the window on both sides and
        // would be cut off by the clip.
        canvas.DrawRect(SKRect.Create(rect.Left - .16f, rect.Top - .11f, rect.Width + .32f, .08f), frame);
    }

    private static SKRoundRect Shape(SKRect rect, float wider)
    {
        // Radii grow by as much as the rectangle, .55 to .62 for the frame, so the rim is equally
        // thick around the corners.
        var round = new SKPoint(.55f + wider, .55f + wider);
        var tight = new SKPoint(.1f + wider, .1f + wider);
        var shape = new SKRoundRect();
        // Skia takes the corners from top left clockwise. The second is at the right and at Top,
        // which with y upwards is the lower right of the picture.
        shape.SetRectRadii(SKRect.Inflate(rect, wider, wider), [round, tight, round, round]);
        return shape;
    }

    private static void Cloud(SKCanvas canvas, float x, float y, float size)
    {
        using var white = Ink.Fill(Ink.Rgb(0xffffff, .92f), .03f);
        foreach (
            var (aside, up, round) in (ReadOnlySpan<(float, float, float)>)[(-.8f, 0, .42f), (-.25f, .22f, .58f), (.4f, .12f, .5f), (.9f, 0, .34f)]
        )
            canvas.DrawCircle(x + aside * size, y + up * size, round * size, white);
    }

    private static void Hills(SKCanvas canvas, SKRect rect, uint sky, uint far, uint near)
    {
        using var shadow = Ink.Fill(Ink.Rgb(0x8090c0, .30f), .04f);
        using var frame = Ink.Fill(Frame);
        canvas.DrawRect(SKRect.Create(rect.Left, rect.Top - .05f, rect.Width, rect.Height), shadow);
        canvas.DrawRect(rect, frame);
        // Leaves .07 of the white frame on all sides; what follows is clipped to this inner part.
        var inner = SKRect.Inflate(rect, -.07f, -.07f);
        canvas.Save();
        canvas.ClipRect(inner);
        Shade(canvas, inner, sky, sky);
        using var sun = Ink.Fill(Ink.Rgb(0xffffff, .9f));
        using var back = Ink.Fill(Ink.Rgb(far));
        using var front = Ink.Fill(Ink.Rgb(near));
        canvas.DrawCircle(inner.Left + inner.Width * .66f, inner.Top + inner.Height * .72f, inner.Width * .13f, sun);
        // Both hills are circles with centres below the picture, so only their crests show. For an
        // inner width of .71 the centre lies .18 under the edge and the radius is .51, so the
        // crest rises .33 into view.
        canvas.DrawCircle(inner.Left + inner.Width * .2f, inner.Top - inner.Width * .25f, inner.Width * .72f, back);
        canvas.DrawCircle(inner.Left + inner.Width * .9f, inner.Top - inner.Width * .42f, inner.Width * .74f, front);
        canvas.Restore();
    }

    private static void Shade(SKCanvas canvas, SKRect rect, uint below, uint above)
    {
        using var paint = Ink.Fill(SKColors.White);
        // The first colour sits at rect.Top, the lower edge, which is why below comes before
        // above.
        paint.Shader = SKShader.CreateLinearGradient(
            new SKPoint(0, rect.Top),
            new SKPoint(0, rect.Bottom),
            [Ink.Rgb(below), Ink.Rgb(above)],
            SKShaderTileMode.Clamp
        );
        canvas.DrawRect(rect, paint);
    }
}
