/*
 * Paints two backdrops and a floor, in pixels with y pointing down. Night and Blossom give
 * Backdrop the colours of a sky and a callback; Backdrop fills the sky first and then runs the
 * callback with a random source of fixed seed. The callbacks paint from far to near, so later
 * shapes hide the lower ends of earlier ones. They also share one sequence of random numbers, so a
 * draw added in the middle moves everything random after it. Tiles uses neither and fades its own
 * rim.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A starry night, a spring day and a tiled floor. A portrait screen shows the middle third of a backdrop.</summary>
internal static class Scenery
{
    private const int Size = 1536;

    public static SKBitmap Night() =>
        Backdrop(
            [0x141a48, 0x2c2f78, 0x7a5aa8, 0x34306c],
            (canvas, random) =>
            {
                // Stars may lie as low as 900; the hills are painted later and cover those that
                // fall behind them.
                for (var i = 0; i < 900; i++)
                    canvas.DrawCircle(
                        random.Range(0f, Size),
                        random.Range(0f, 900),
                        random.Range(.5f, 1.8f),
                        Ink.Fill(Ink.Rgb(0xffffff, random.Range(.3f, 1)))
                    );
                for (var i = 0; i < 70; i++)
                {
                    using var star = Outlines.Star(random.Range(0f, Size), random.Range(200f, 820), random.Range(4f, 10), 4, .28f);
                    canvas.DrawPath(star, Ink.Fill(Ink.Rgb(0xffeeb0)));
                }
                // The wide, faint disc is the glow and must come before the small one, which has
                // the same centre.
                canvas.DrawCircle(870, 590, 54, Ink.Fill(Ink.Rgb(0xfff2c0, .45f), 26));
                canvas.DrawCircle(870, 590, 34, Ink.Fill(Ink.Rgb(0xfff6d8)));
                // The far ridge first: the nearer one starts 50 pixels lower and leaves a strip of
                // it in view.
                Hills(canvas, 880, 0x4a4290);
                Hills(canvas, 930, 0x2e2c6a);
            }
        );

    public static SKBitmap Blossom() =>
        Backdrop(
            [0x8cc4f4, 0xc4e4ff, 0xfff0f0, 0xfff0f0],
            (canvas, random) =>
            {
                Hills(canvas, 860, 0xc8e8c0);
                // Six trees, at x from 70 to 1470. Their trunks end at 930, and the hill painted
                // after them, whose edge stays above 928, hides the feet.
                for (var x = 70; x < Size; x += 280)
                {
                    canvas.DrawLine(x, 930, x + 8, 720, Ink.Line(Ink.Rgb(0x9a7470), 16));
                    // Three layers of blossom, each 22 pixels higher, paler and with smaller puffs
                    // than the one before: the largest radius goes from 38 to 31 to 24. Later
                    // layers look like the lit top of the crown.
                    foreach (var (layer, color) in ((uint[])[0xf5a8c4, 0xffc4d8, 0xffe0ea]).Index())
                        for (var i = 0; i < 26; i++)
                            canvas.DrawCircle(
                                x + random.Range(-85f, 85),
                                700 - layer * 22 + random.Range(-55f, 55),
                                random.Range(16f, 38 - layer * 7),
                                Ink.Fill(Ink.Rgb(color))
                            );
                }
                Hills(canvas, 905, 0xa8dca4);
                for (var i = 0; i < 500; i++)
                    canvas.DrawOval(random.Range(0f, Size), random.Range(300f, 1300), 4, 2.4f, Ink.Fill(Ink.Rgb(0xffd4e2)));
            }
        );

    /// <summary>A round floor of mint and cream tiles that fades at its rim.</summary>
    public static SKBitmap Tiles() =>
        Picture.Draw(
            Size,
            Size,
            SKColors.Transparent,
            canvas =>
            {
                // 1536 / 96 gives 16 whole tiles a side. A size that does not divide evenly would
                // leave a bare strip at the right and the bottom.
                const int tile = 96;
                // Only every second field gets a mint tile, so the cream ones, and the gaps at the
                // rounded corners, are this ground showing through.
                canvas.Clear(Ink.Rgb(0xfffaf0));
                using var mint = Ink.Fill(Ink.Rgb(0x9cd8cc));
                for (var row = 0; row < Size / tile; row++)
                for (var column = row % 2; column < Size / tile; column += 2)
                    canvas.DrawRoundRect(column * tile, row * tile, tile, tile, 10, 10, mint);
                // DstIn keeps the painting only as far as the gradient is opaque: fully up to .75
                // * 768 = 576 pixels from the middle, then less and less until 768.
                using var fade = new SKPaint { BlendMode = SKBlendMode.DstIn };
                fade.Shader = SKShader.CreateRadialGradient(
                    new(Size / 2, Size / 2),
                    Size / 2,
                    [SKColors.White, SKColors.Transparent],
                    [.75f, 1],
                    SKShaderTileMode.Clamp
                );
                canvas.DrawPaint(fade);
            }
        );

    private static SKBitmap Backdrop(uint[] sky, Action<SKCanvas, SeededRandom> draw) =>
        Picture.Draw(
            Size,
            Size,
            SKColors.White,
            canvas =>
            {
                using var paint = new SKPaint();
                // Without positions the colours are spaced evenly, so the four used here sit at y
                // = 300, 600, 900 and 1200. Clamp continues the first above and the last below.
                paint.Shader = SKShader.CreateLinearGradient(
                    new(0, 300),
                    new(0, 1200),
                    [.. sky.Select(color => Ink.Rgb(color))],
                    SKShaderTileMode.Clamp
                );
                canvas.DrawPaint(paint);
                draw(canvas, new SeededRandom(7));
            }
        );

    private static void Hills(SKCanvas canvas, float top, uint color)
    {
        // Runs from the lower right to the lower left corner and then along the ridge from left to
        // right; the last point is at 128 * 12 = 1536, the right edge. The waves move the ridge by
        // at most 16 + 7 = 23 pixels around top. Having top in the phase keeps two ridges from
        // running in parallel.
        using var hills = Outlines.Polygon([
            new(Size, Size),
            new(0, Size),
            .. Enumerable.Range(0, 129).Select(i => new Vector2(i * 12, top + 16 * MathF.Sin(i * .17f + top) + 7 * MathF.Sin(i * .41f))),
        ]);
        canvas.DrawPath(hills, Ink.Fill(Ink.Rgb(color)));
    }
}
