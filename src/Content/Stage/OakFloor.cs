/*
 * Paints a square floor of 8 by 8 metres, 256 pixels to the metre, as columns of planks with
 * random lengths and tones, then fades it out towards a circle. The public Paint only picks the
 * tones by index and hands over to the private one. The seed is fixed and no random draw depends
 * on the tones, so both colours share one layout of planks. Adding or removing a draw changes all
 * planks after it.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Planks that run towards the viewer, and fade into the stage at the edges.</summary>
internal static class OakFloor
{
    private const int Size = 2048;
    private const float Metres = 8;
    private const float PlankWidth = .2f;

    /// <summary>One for each colour of the item: pale, and honey.</summary>
    private static readonly Wood[] Woods = [new(0xe9d9c8, 0xf1e4d6, 0xcdb5a0, 0xd3bfac), new(0xc79562, 0xd8aa77, 0x8f6038, 0xa87848)];

    public static SKBitmap Paint(int color = 0) => Picture.Draw(Size, Size, SKColors.Transparent, canvas => Paint(canvas, Woods[color]));

    private static void Paint(SKCanvas canvas, Wood tones)
    {
        canvas.Scale(Size / Metres);
        var random = new SeededRandom(8);
        using var gap = Ink.Line(Ink.Rgb(tones.Gap), .008f);
        using var grain = Ink.Line(Ink.Rgb(tones.Grain, .22f), .006f, .004f);
        // A column begins up to 1.6 metres above the picture, so the joints of neighbouring
        // columns do not line up along the top edge.
        for (var x = 0f; x < Metres; x += PlankWidth)
        for (var y = random.Range(-1.6f, 0); y < Metres; )
        {
            var plank = SKRect.Create(x, y, PlankWidth, random.Range(1.2f, 2));
            using var wood = Ink.Fill(Blend(tones.Dark, tones.Light, random.Next()));
            canvas.DrawRect(plank, wood);
            for (var line = 0; line < 4; line++)
            {
                var grainX = x + random.Range(.03f, PlankWidth - .03f);
                canvas.DrawLine(grainX, y + random.Range(0, .5f), grainX + random.Range(-.01f, .01f), plank.Bottom - random.Range(0, .5f), grain);
            }
            // Outlined after the grain, so the gap stays unbroken where lines touch the end of the
            // plank.
            canvas.DrawRect(plank, gap);
            y = plank.Bottom;
        }
        // DstIn multiplies what is already painted by the alpha of the gradient; its colour has no
        // effect. The floor is opaque up to .72 * 4 = 2.88 metres from the middle and gone at 4,
        // corners included.
        using var edge = new SKPaint { BlendMode = SKBlendMode.DstIn };
        edge.Shader = SKShader.CreateRadialGradient(
            new SKPoint(Metres / 2, Metres / 2),
            Metres / 2,
            [SKColors.White, SKColors.White, SKColors.Transparent],
            [0, .72f, 1],
            SKShaderTileMode.Clamp
        );
        canvas.DrawPaint(edge);
    }

    private static SKColor Blend(uint from, uint to, float amount)
    {
        var first = Ink.Rgb(from);
        var second = Ink.Rgb(to);
        return new SKColor(Mix(first.Red, second.Red), Mix(first.Green, second.Green), Mix(first.Blue, second.Blue));

        byte Mix(byte one, byte other) => (byte)(one + (other - one) * amount);
    }

    private sealed record Wood(uint Dark, uint Light, uint Grain, uint Gap);
}
