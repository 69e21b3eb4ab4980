using System.Text.RegularExpressions;
using System.Xml.Linq;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Draws every icon that a template names as a white picture; the template gives it its colour.</summary>
internal sealed partial class IconPictures : Generator
{
    private const string Templates = "content/built-in";
    private const string Package = "build/npm/node_modules/mingcute_icon";

    /// <summary>Four pixels for each unit in which the icons are drawn: sharp at every size that we use.</summary>
    private const int Scale = 4;

    public override IReadOnlyList<string> Sources => [Templates, "src/Content/Look", Package + "/package.json"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        foreach (var name in NamedIn(Path.Combine(project.Root, Templates)))
            output.BuiltIn($"Icons/{name}.png", Draw(project, name));
        output.BuiltIn("Icons/LICENSE.txt", File.ReadAllBytes(Path.Combine(project.Root, Package, "LICENSE")));
    }

    /// <summary>The icon in white, as a PNG file.</summary>
    public static byte[] Draw(ProjectFolder project, string name) =>
        Draw(
            Directory.EnumerateFiles(Path.Combine(project.Root, Package), name + ".svg", SearchOption.AllDirectories).FirstOrDefault()
                ?? throw new ContentException($"There is no icon {name}.")
        );

    private static IEnumerable<string> NamedIn(string folder) =>
        Directory
            .EnumerateFiles(folder, "*.xml", SearchOption.AllDirectories)
            .SelectMany(file => Icon().Matches(File.ReadAllText(file)))
            .Select(match => match.Groups[1].Value)
            .Distinct()
            .Order();

    private static byte[] Draw(string file)
    {
        var drawing = XDocument.Load(file).Root!;
        var size = (int)float.Parse(drawing.Attribute("width")!.Value, System.Globalization.CultureInfo.InvariantCulture) * Scale;
        return Picture.Png(
            size,
            size,
            SKColors.Transparent,
            canvas =>
            {
                canvas.Scale(Scale);
                using var paint = new SKPaint { Color = SKColors.White, IsAntialias = true };
                foreach (var shape in drawing.Descendants().Where(element => element.Name.LocalName == "path"))
                {
                    // A frame of the whole size has no fill or none; it is no part of the icon.
                    if (shape.Attribute("fill")?.Value is null or "none")
                        continue;
                    using var path = SKPath.ParseSvgPathData(shape.Attribute("d")!.Value);
                    if (shape.AncestorsAndSelf().Any(element => element.Attribute("fill-rule")?.Value == "evenodd"))
                        path.FillType = SKPathFillType.EvenOdd;
                    canvas.DrawPath(path, paint);
                }
            }
        );
    }

    [GeneratedRegex("Icons/([a-z0-9_]+)")]
    private static partial Regex Icon();
}
