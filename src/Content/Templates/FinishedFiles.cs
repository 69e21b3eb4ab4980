namespace Tesmira.Content;

/// <summary>Takes over "content/built-in" and what the servers hand out, "content/served": files as they are, SVG as PNG.</summary>
internal sealed class FinishedFiles : Generator
{
    private const string BuiltIn = "content/built-in";
    private const string Served = "content/served";

    public override IReadOnlyList<string> Sources => [BuiltIn, Served, Palette.Table];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        foreach (var (path, bytes) in FilesOf(project, BuiltIn))
            output.BuiltIn(path, bytes);
        foreach (var (path, bytes) in FilesOf(project, Served))
            output.Served(path, bytes);
    }

    private static IEnumerable<(string Path, byte[] Bytes)> FilesOf(ProjectFolder project, string folder) =>
        from file in project.FilesIn(folder)
        let path = file[(folder.Length + 1)..]
        select file.EndsWith(".svg")
            ? (Path.ChangeExtension(path, ".png"), Png(project, file))
            : (path, File.ReadAllBytes(Path.Combine(project.Root, file)));

    private static byte[] Png(ProjectFolder project, string svg)
    {
        using var picture = SvgPicture.Draw(project, svg, new Palette(project));
        return Picture.Png(picture);
    }
}
