/*
 * Turns one folder of SVG files into two assets, a texture and the XML that says where each sprite
 * lies in it. Make draws the pictures, sorts them by height, and hands only their sizes to Pack.
 * Pack returns the areas in the same order, and that shared order is what ties a picture to its
 * place afterwards.
 */
using System.Xml.Linq;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>The SVG files of a folder "X.atlas" become one texture and a sprite atlas, whose sprites are named like the files.</summary>
internal sealed class AtlasFile(ProjectFolder project, string source, Palette palette) : BundledFile(source)
{
    /// <summary>Between sprites, so that none shows the edge of its neighbour.</summary>
    private const int Gap = 4;

    public override string Settings => palette.UsedIn(string.Concat(project.FilesIn(Name).Select(project.Text)));

    public override void Make(ProjectFolder _, ContentOutput output)
    {
        var sprites = project
            .FilesIn(Name)
            .Select(file => (Name: Path.GetFileNameWithoutExtension(file), Picture: SvgPicture.Draw(project, file, palette)))
            .OrderByDescending(sprite => sprite.Picture.Height)
            .ToList();
        var areas = Pack([.. sprites.Select(sprite => sprite.Picture.Info.Size)]);
        // The texture is only as large as the outermost sprites need, so no gap is left at its
        // right or lower edge.
        var width = areas.Max(area => area.Right);
        var height = areas.Max(area => area.Bottom);
        using var texture = new SKBitmap(width, height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var canvas = new SKCanvas(texture);
        canvas.Clear();
        var items = new XElement("Sprites");
        foreach (var ((name, picture), area) in sprites.Zip(areas))
        {
            canvas.DrawBitmap(picture, area.Left, area.Top, SKSamplingOptions.Default);
            // The XML counts upwards from the lower edge, the canvas downwards from the upper one.
            // In a texture 100 high, a sprite with its bottom at 30 is listed at 70.
            items.Add(Xml.Element("Item", ("name", name), ("area", $"{area.Left} {height - area.Bottom} {area.Width} {area.Height}")));
            picture.Dispose();
        }
        Put(output, AssetPath + "-texture.png", Picture.Png(texture));
        Put(output, AssetPath + ".xml", Xml.Text(new XElement("SpriteAtlas", new XAttribute("texture", AssetPath + "-texture.png"), items)));
    }

    /// <summary>Places the sprites row by row in roughly a square; the tallest come first.</summary>
    private static List<SKRectI> Pack(IReadOnlyList<SKSizeI> sizes)
    {
        // Four sprites of 60 by 60 give 1.15 * √(4 * 64 * 64) = 147.2, so two fit in a row (64 +
        // 60 = 124) and the third starts the next at y = 64.
        var width = 1.15 * Math.Sqrt(sizes.Sum(size => (size.Width + Gap) * (size.Height + Gap)));
        var areas = new List<SKRectI>();
        var x = 0;
        var y = 0;
        foreach (var size in sizes)
        {
            // A sprite wider than the whole row still stays at x = 0, without an empty row above
            // it.
            if (x > 0 && x + size.Width > width)
            {
                x = 0;
                y = areas.Max(area => area.Bottom) + Gap;
            }
            areas.Add(SKRectI.Create(x, y, size.Width, size.Height));
            x += size.Width + Gap;
        }
        return areas;
    }
}
