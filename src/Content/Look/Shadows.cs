using System.Globalization;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// The two soft shadows of the interface, as nine-slice sprites: the corners stay, the rest stretches. So no blur is computed
/// while the program runs.
/// </summary>
internal sealed class Shadows : Generator
{
    private static readonly SKColor Shade = new(0x24, 0x36, 0x5F);

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        Add(output, "Lift", down: 3, blur: 5, opacity: 0.17f, reach: 16, radius: 18);
        Add(output, "Float", down: 10, blur: 13, opacity: 0.26f, reach: 40, radius: 28);
    }

    /// <param name="reach">How far the image extends beyond the shape that casts the shadow.</param>
    private static void Add(ContentOutput output, string name, float down, float blur, float opacity, int reach, int radius)
    {
        var border = reach + radius;
        var size = 2 * border + 2;
        output.WriteBuiltIn(
            $"Look/{name}.png",
            Picture.Png(
                size,
                size,
                SKColors.Transparent,
                canvas =>
                {
                    using var soft = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blur);
                    using var paint = new SKPaint
                    {
                        Color = Shade.WithAlpha((byte)(opacity * 255)),
                        MaskFilter = soft,
                        IsAntialias = true,
                    };
                    canvas.DrawRoundRect(reach, reach + down, size - 2 * reach, size - 2 * reach, radius, radius, paint);
                }
            )
        );
        output.WriteBuiltIn(
            $"Look/{name}.xml",
            string.Create(CultureInfo.InvariantCulture, $"""<Sprite texture="Look/{name}.png" border="{border} {border} {border} {border}" />""")
        );
    }
}
