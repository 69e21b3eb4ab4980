using Engine;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// What lies behind the stage: a morning above the clouds. It is painted in metres at the distance where it hangs, with the horizon
/// at the height of the eyes, and reaches as far as the camera usually looks. Mirrored copies continue it above and to the sides.
/// </summary>
internal static class SkyPicture
{
    public const float PerMetre = 14;

    /// <summary>How much of the picture lies below the horizon.</summary>
    public const float Horizon = Below / (Above + Below);

    private const float HalfWidth = 52;
    private const float Above = 46;
    private const float Below = 68;

    private static readonly (float Height, uint Color)[] Air =
    [
        (Above, 0x6fb2f0),
        (20, 0x8cc6f7),
        (9, 0xb9dffc),
        (2, 0xe9f4fe),
        (0, 0xfff3ee),
        (-1.5f, 0xfde6ec),
        (-9, 0xf0dcf3),
        (-24, 0xd9cdf4),
        (-Below, 0xb9aeea),
    ];

    private static readonly (float X, float Y, float Size)[] Clouds =
    [
        (-9.5f, 5.5f, 3.4f),
        (9, 9.5f, 2.6f),
        (-27, 8, 4),
        (26, 5, 4.4f),
        (14, 2.2f, 2.2f),
        (43, 9, 4),
        (-44, 5, 4.6f),
    ];

    /// <summary>The sea of clouds: its banks grow towards the viewer.</summary>
    private static readonly (float Y, float Size, uint Lit, uint Shaded)[] Banks =
    [
        (-1.4f, 1.9f, 0xffffff, 0xfde4e8),
        (-4.4f, 2.9f, 0xfffbfa, 0xf6dcec),
        (-9.4f, 4.4f, 0xfdf2fa, 0xe6d3f2),
        (-17.5f, 6.8f, 0xf1e6fb, 0xcfc2f0),
        (-31, 11, 0xe2d8fa, 0xb9aeea),
    ];

    public static SKBitmap Paint() => Picture.Draw((int)(2 * HalfWidth * PerMetre), (int)((Above + Below) * PerMetre), SKColors.White, Paint);

    private static void Paint(SKCanvas canvas)
    {
        canvas.Scale(PerMetre, -PerMetre);
        canvas.Translate(HalfWidth, -Above);
        using var air = Ink.Fill(SKColors.White);
        air.Shader = SKShader.CreateLinearGradient(
            new SKPoint(0, Above),
            new SKPoint(0, -Below),
            [.. Air.Select(step => Ink.Rgb(step.Color))],
            [.. Air.Select(step => (Above - step.Height) / (Above + Below))],
            SKShaderTileMode.Clamp
        );
        canvas.DrawPaint(air);
        var random = new SeededRandom(5);
        foreach (var (x, y, size) in Clouds)
            Cloud(canvas, random, x, y, size, 0xffffff, 0xe2eefd, .95f);
        foreach (var (y, size, lit, shaded) in Banks)
            for (var x = -HalfWidth - size; x < HalfWidth + size; x += size * random.Range(2, 3.2f))
                Cloud(canvas, random, x, y + random.Range(-.25f, .25f) * size, size, lit, shaded, .75f);
    }

    /// <summary>Round puffs on a flat base, bright at the top, that fade out downwards.</summary>
    private static void Cloud(SKCanvas canvas, SeededRandom random, float x, float y, float size, uint lit, uint shaded, float strength)
    {
        using var soft = new SKPaint { ImageFilter = SKImageFilter.CreateBlur(size * .035f, size * .035f) };
        canvas.SaveLayer(soft);
        using var white = Ink.Fill(SKColors.White);
        const int puffs = 14;
        for (var i = 0; i < puffs; i++)
        {
            var aside = (2 * i + random.Range(.2f, 1.8f)) / puffs - 1;
            var height = 1 - aside * aside;
            canvas.DrawCircle(x + aside * size * 1.9f, y + height * size * random.Range(.1f, .75f), size * (.22f + .42f * height), white);
        }
        using var light = new SKPaint { BlendMode = SKBlendMode.SrcIn };
        light.Shader = SKShader.CreateLinearGradient(
            new SKPoint(0, y + size * 1.1f),
            new SKPoint(0, y - size * .55f),
            [Ink.Rgb(lit, strength), Ink.Rgb(shaded, strength), Ink.Rgb(shaded, 0)],
            [0, .55f, 1],
            SKShaderTileMode.Clamp
        );
        canvas.DrawRect(SKRect.Create(x - size * 3, y - size * 2, size * 6, size * 5), light);
        canvas.Restore();
    }
}
