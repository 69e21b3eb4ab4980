/*
 * Turns SVG markup into bitmaps in two stages. The Draw that takes a file reads it as XML, checks
 * the root, settles each text element and then swaps palette names for colours; the Draw that
 * takes a string rasterises the finished markup. Texts go first, because Outline copies their
 * attributes to new paths, which then get their colours in the same pass as the rest.
 */
using System.Text.RegularExpressions;
using System.Xml.Linq;
using SkiaSharp;
using Svg.Skia;

namespace Tesmira.Content;

/// <summary>Draws SVG files. In our files, "var(--coral)" stands for that colour of the palette.</summary>
internal static partial class SvgPicture
{
    private const string Language = "systemLanguage";

    /// <param name="language">Which of the texts with a "systemLanguage" are drawn.</param>
    public static SKBitmap Draw(ProjectFolder project, string source, Palette palette, string? language = null)
    {
        var root = Xml.Read(project, source);
        if (root.Name.LocalName != "svg" || root.Attribute("width") == null || root.Attribute("height") == null)
            throw Xml.Fault(root, "A picture begins with <svg> and its width and height in pixels.");
        // ToList takes a snapshot, because the loop replaces and removes elements of the tree that
        // it would otherwise be walking. Without a language no value matches, so each text that
        // names one is removed.
        foreach (var text in root.Descendants().Where(element => element.Name.LocalName == "text").ToList())
            if (text.Attribute(Language) is not { } own)
                throw Xml.Fault(text, "Words belong in the template, where they can be translated; those of a banner need a systemLanguage.");
            else if (own.Value == language)
                Outline(project, text);
            else
                text.Remove();
        foreach (var attribute in root.DescendantsAndSelf().Attributes())
            attribute.Value = PaletteColor().Replace(attribute.Value, name => palette.Hex(name.Groups[1].Value, attribute));
        return Draw(root.ToString(), 1);
    }

    /// <param name="scale">Pixels for each unit of the picture's width and height.</param>
    public static SKBitmap Draw(string text, int scale, SKPaint? paint = null)
    {
        using var svg = new SKSvg();
        var drawing = svg.FromSvg(text) ?? throw new ContentException("The picture cannot be drawn.");
        // Rounds up so that a fraction of a unit is not cut off: a width from 0 to 100.2 becomes
        // 101, or 202 pixels at scale 2.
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

    /// <summary>The languages of its texts.</summary>
    public static IReadOnlyList<string> LanguagesOf(ProjectFolder project, string source) =>
        [.. Xml.Read(project, source).Descendants().Attributes(Language).Select(language => language.Value).Distinct()];

    /// <summary>Turns a text into a path in our bold font, so that no installed font is needed.</summary>
    private static void Outline(ProjectFolder project, XElement text)
    {
        using var typeface = SKTypeface.FromFile(Path.Combine(project.Root, StampArt.Font));
        // Only the text's own attribute counts, not one inherited from a group. It must be a bare
        // number: "24px" makes the cast throw.
        using var font = new SKFont(typeface, (float?)text.Attribute("font-size") ?? 16);
        // The path starts at its left end, so a centred text moves back by half its width: x 100
        // and width 60 start at 70.
        var indent = (string?)text.Attribute("text-anchor") == "middle" ? font.MeasureText(text.Value) / 2 : 0;
        using var outline = font.GetTextPath(text.Value, new SKPoint(((float?)text.Attribute("x") ?? 0) - indent, (float?)text.Attribute("y") ?? 0));
        // The position is already part of the path's points, so x and y would be wrong to keep.
        // Fill, transform and the others carry over.
        var look = text.Attributes().Where(attribute => attribute.Name.LocalName is not (Language or "x" or "y"));
        text.ReplaceWith(new XElement(text.Name.Namespace + "path", look, new XAttribute("d", outline.ToSvgPathData())));
    }

    [GeneratedRegex(@"var\(--([\w-]+)\)")]
    private static partial Regex PaletteColor();
}
