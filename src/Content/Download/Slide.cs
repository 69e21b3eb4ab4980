using SkiaSharp;

namespace Tesmira.Content;

/// <summary>One picture of the slideshow: people in front of a large bubble, and small ones with what they say.</summary>
internal sealed record Slide(string Name, uint Background, Person[] People, Bubble[] Bubbles);

/// <param name="Look">The name of a first look, and items that replace some of its own.</param>
/// <param name="Top">The height at the upper edge of the picture, in metres above the floor.</param>
/// <param name="Aside">How far they stand from the middle, in units of the window.</param>
internal sealed record Person(string Look, string Motion, float Second, float UnitsPerMetre, float Top, float Turn, float Aside = 0);

/// <summary>Something that is said: an icon, and lines that stand for words. Positions are in units of the window.</summary>
internal sealed record Bubble(float X, float Y, string Icon, uint Color, int Words = 0)
{
    private const float Size = 52;
    private const float WordWidth = 22;

    public void Draw(SKCanvas canvas, SKBitmap icon)
    {
        DrawShape(canvas, SKRect.Create(X, Y, Size + (Words == 0 ? 0 : Words * WordWidth + 12), Size), 18, Ink.Rgb(0xffffff));
        using var tint = new SKPaint { ColorFilter = SKColorFilter.CreateBlendMode(Ink.Rgb(Color), SKBlendMode.SrcIn), IsAntialias = true };
        using var image = SKImage.FromBitmap(icon);
        canvas.DrawImage(image, SKRect.Create(X + 12, Y + 12, 28, 28), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), tint);
        if (Words == 0)
            return;
        using var line = Ink.Fill(Ink.Rgb(0xd5dce8));
        canvas.DrawRoundRect(SKRect.Create(X + Size, Y + 15, Words * WordWidth, 8), 4, 4, line);
        canvas.DrawRoundRect(SKRect.Create(X + Size, Y + 29, Words * WordWidth * .6f, 8), 4, 4, line);
    }

    /// <summary>The interface's speech bubble: three round corners, and a tight one at the lower left.</summary>
    public static void DrawShape(SKCanvas canvas, SKRect bounds, float radius, SKColor color)
    {
        using var shape = new SKRoundRect();
        var round = new SKPoint(radius, radius);
        shape.SetRectRadii(bounds, [round, round, round, new SKPoint(radius * .22f, radius * .22f)]);
        using var paint = Ink.Fill(color);
        canvas.DrawRoundRect(shape, paint);
    }
}
