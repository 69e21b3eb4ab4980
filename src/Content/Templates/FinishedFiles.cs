namespace Tesmira.Content;

/// <summary>Copies "content/built-in" and what the servers hand out, "content/served". SVG files become PNG files.</summary>
/// <param name="only">Limits the output to what is made of this file.</param>
internal sealed class FinishedFiles(string? only = null) : Generator
{
    private const string BuiltIn = "content/built-in";
    private const string Served = "content/served";

    public override IReadOnlyList<string> Sources => [BuiltIn, Served, Palette.Table];

    public static bool Takes(string source) => source.StartsWith(BuiltIn + "/") || source.StartsWith(Served + "/");

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        foreach (var (path, bytes) in FilesOf(project, BuiltIn))
            output.WriteBuiltIn(path, bytes);
        foreach (var (path, bytes) in FilesOf(project, Served))
            output.WriteServed(path, bytes);
    }

    private IEnumerable<(string Path, byte[] Bytes)> FilesOf(ProjectFolder project, string folder) =>
        from file in project.FilesIn(folder)
        where only == null || file == only
        let path = file[(folder.Length + 1)..]
        from made in file.EndsWith(".svg")
            ? Pngs(project, file, Path.ChangeExtension(path, ".png"))
            : [(path, File.ReadAllBytes(Path.Combine(project.Root, file)))]
        select made;

    /// <summary>An SVG file with texts is drawn once for each of its languages, into a subfolder named after the language.</summary>
    private static IEnumerable<(string, byte[])> Pngs(ProjectFolder project, string svg, string path)
    {
        foreach (var language in SvgPicture.LanguagesOf(project, svg).DefaultIfEmpty())
        {
            using var picture = SvgPicture.Draw(project, svg, new Palette(project), language);
            yield return (language == null ? path : path.Insert(path.LastIndexOf('/') + 1, language + "/"), Picture.Png(picture));
        }
    }
}
