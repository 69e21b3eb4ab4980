/*
 * Paints the floor as circles around the middle of a transparent square, in metres, from the shade
 * below to the fine rings on top. Size and Metres are public because StagePictures divides them to
 * give the sprite the scale used here, about 301 pixels to the metre.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>The round floor of the stage: pale glass with a bright rim and fine rings, like a lamp.</summary>
internal static class StageFloor
{
    public const int Size = 1024;
    public const float Metres = 3.4f;

    public static SKBitmap Paint() => Picture.Draw(Size, Size, SKColors.Transparent, Paint);

    private static void Paint(SKCanvas canvas)
    {
        canvas.Scale(Size / Metres);
        // Half the picture is 1.7 metres, so the shade of radius 1.56 has .14 left for its soft
        // edge.
        canvas.Translate(Metres / 2, Metres / 2);
        using var shade = Ink.Fill(Ink.Rgb(0x8f86d8, .30f), .05f);
        using var glass = Ink.Fill(SKColors.White);
        glass.Shader = SKShader.CreateRadialGradient(
            new SKPoint(0, 0),
            1.52f,
            [Ink.Rgb(0xffffff), Ink.Rgb(0xf4f0fd, .96f), Ink.Rgb(0xe4def9, .92f)],
            [.1f, .6f, 1],
            SKShaderTileMode.Clamp
        );
        canvas.DrawCircle(0, 0, 1.56f, shade);
        canvas.DrawCircle(0, 0, 1.52f, glass);
        // Drawn at 1.50, this line covers 1.4825 to 1.5175 and so ends just inside the glass.
        using var rim = Ink.Line(Ink.Rgb(0xffffff), .035f);
        using var ring = Ink.Line(Ink.Rgb(0x4dc0eb, .55f), .012f);
        using var fine = Ink.Line(Ink.Rgb(0xa99bf0, .35f), .007f);
        canvas.DrawCircle(0, 0, 1.50f, rim);
        canvas.DrawCircle(0, 0, 1.40f, ring);
        canvas.DrawCircle(0, 0, 1.02f, fine);
    }
}
