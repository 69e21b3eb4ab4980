using System.Text.RegularExpressions;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Draws every icon that a built-in or bundled template names, as a white image; the template gives it its colour.</summary>
internal sealed partial class IconPictures(ProjectFolder project) : Generator
{
    private const string Package = "build/npm/node_modules/mingcute_icon";

    /// <summary>Four pixels for each unit in which the icons are drawn: sharp at every size that we use.</summary>
    private const int Scale = 4;

    public override IReadOnlyList<string> Sources => [Package + "/package.json"];

    public override string Settings => string.Join(' ', IconNames);

    private IEnumerable<string> IconNames =>
        project
            .FilesIn("content/built-in")
            .Concat(project.FilesIn(BundledFile.Folder))
            .Where(file => file.EndsWith(".xml") || file.EndsWith(".css"))
            // The front page's tiles name their icons in code: the host's tiles in the host, those of windows where the windows register.
            .Concat(project.FilesIn("src/Desktop/Host"))
            .Concat(project.FilesIn("src/App/Windows").Where(static file => file.EndsWith("Installer.cs")))
            .SelectMany(file => Icon().Matches(project.Text(file)))
            .Select(match => match.Groups[1].Value)
            .Distinct()
            .Order(StringComparer.Ordinal);

    public override void Make(ProjectFolder _, ContentOutput output)
    {
        var files = project.FilesIn(Package).ToLookup(Path.GetFileName);
        // An icon that does not exist is reported later, with the template and line that name it.
        foreach (var name in IconNames)
            if (files[name + ".svg"].FirstOrDefault() is { } file)
                output.WriteBuiltIn($"Icons/{name}.png", InWhite(project.Text(file)));
        output.WriteBuiltIn("Icons/LICENSE.txt", project.Text(Package + "/LICENSE"));
    }

    /// <summary>The icon in white, as a PNG file.</summary>
    public static byte[] Draw(ProjectFolder project, string name) =>
        InWhite(
            File.ReadAllText(
                Directory.EnumerateFiles(Path.Combine(project.Root, Package), name + ".svg", SearchOption.AllDirectories).FirstOrDefault()
                    ?? throw new ContentException($"There is no icon {name}.")
            )
        );

    private static byte[] InWhite(string svg)
    {
        using var white = new SKPaint { ColorFilter = SKColorFilter.CreateBlendMode(SKColors.White, SKBlendMode.SrcIn) };
        using var icon = SvgPicture.Draw(svg, Scale, white);
        return Picture.Png(icon);
    }

    [GeneratedRegex("""(?<![\w/])Icons/([a-z0-9_]+)""")]
    private static partial Regex Icon();
}
