using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Paints for vector drawings. On masks, inks 1 to 4 stand for the first four colours of an item.</summary>
internal static class Ink
{
    private static readonly SKColor[] MaskColors = [SKColors.Black, SKColors.Red, new(0, 255, 0), SKColors.Blue];

    /// <summary>The ink for a colour of the item on a mask.</summary>
    public static SKColor MaskColor(int color, float strength = 1) => MaskColors[color - 1].WithAlpha((byte)(strength * 255));

    public static SKColor Rgb(uint rgb, float strength = 1) => new((byte)(rgb >> 16), (byte)(rgb >> 8), (byte)rgb, (byte)(strength * 255));

    public static SKPaint Fill(int color, float strength = 1) => Fill(MaskColor(color, strength));

    public static SKPaint Line(int color, float width, float strength = 1) => Line(MaskColor(color, strength), width);

    public static SKPaint Fill(SKColor color, float blur = 0) =>
        new()
        {
            IsAntialias = true,
            Color = color,
            MaskFilter = blur > 0 ? SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blur) : null,
        };

    public static SKPaint Line(SKColor color, float width, float blur = 0)
    {
        var paint = Fill(color, blur);
        paint.IsStroke = true;
        paint.StrokeWidth = width;
        paint.StrokeCap = SKStrokeCap.Round;
        paint.StrokeJoin = SKStrokeJoin.Round;
        return paint;
    }
}
