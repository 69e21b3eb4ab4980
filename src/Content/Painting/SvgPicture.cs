using System.Text.RegularExpressions;
using System.Xml.Linq;
using SkiaSharp;
using Svg.Skia;

namespace Tesmira.Content;

/// <summary>Draws SVG files. In ours, "var(--coral)" is that colour of the palette.</summary>
internal static partial class SvgPicture
{
    public static SKBitmap Draw(ProjectFolder project, string source, Palette palette)
    {
        var root = Xml.Read(project, source);
        if (root.Name.LocalName != "svg" || root.Attribute("width") == null || root.Attribute("height") == null)
            throw Xml.Fault(root, "A picture begins with <svg> and its width and height in pixels.");
        if (root.Descendants().FirstOrDefault(element => element.Name.LocalName == "text") is { } text)
            throw Xml.Fault(text, "Words belong into the template, where they can be translated; draw a logo's letters as paths.");
        foreach (var attribute in root.DescendantsAndSelf().Attributes())
            attribute.Value = PaletteColor().Replace(attribute.Value, name => palette.Hex(name.Groups[1].Value, attribute));
        return Draw(root.ToString(), 1);
    }

    /// <param name="scale">Pixels for each unit of the picture's width and height.</param>
    public static SKBitmap Draw(string text, int scale, SKPaint? paint = null)
    {
        using var svg = new SKSvg();
        var drawing = svg.FromSvg(text) ?? throw new ContentException("The picture cannot be drawn.");
        var size = SKRectI.Ceiling(drawing.CullRect).Size;
        return Picture.Draw(
            size.Width * scale,
            size.Height * scale,
            SKColors.Transparent,
            canvas =>
            {
                canvas.Scale(scale);
                canvas.DrawPicture(drawing, paint);
            }
        );
    }

    [GeneratedRegex(@"var\(--([\w-]+)\)")]
    private static partial Regex PaletteColor();
}
