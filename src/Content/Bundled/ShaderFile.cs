/*
 * Joins a shader and its includes into one text, by mutual recursion: Whole copies lines and
 * Included calls it again for each file named.
 */
namespace Tesmira.Content;

/// <summary>"X.glsl" with all that it includes, since a shader must stand alone.</summary>
internal sealed class ShaderFile(ProjectFolder project, string source) : BundledFile(source)
{
    private const string Include = "#include ";

    /// <summary>
    /// The whole text, so that a change in an included file shows here as well, although Sources
    /// names only the shader itself.
    /// </summary>
    public override string Settings => Whole(project, Name);

    public override void Make(ProjectFolder _, ContentOutput output) => Put(output, AssetPath, Settings);

    public static string Whole(ProjectFolder project, string file) =>
        string.Concat(
            File.ReadLines(Path.Combine(project.Root, file))
                .Select(
                    (line, index) => line.StartsWith(Include) ? Included(project, file, index + 1, line[Include.Length..].Trim('"')) : line + "\n"
                )
        );

    private static string Included(ProjectFolder project, string file, int line, string name)
    {
        // The name is relative to the file that includes it, not to the outermost shader.
        var part = Path.Combine(Path.GetDirectoryName(file)!, name);
        return project.Has(part) ? Whole(project, part) : throw ContentException.At(file, line, $"There is no file {name}.");
    }
}
