/*
 * Hands over every file below the folder, whatever its type, under its path relative to that
 * folder, with forward slashes on each system. The folder must exist, or the enumeration throws.
 */
namespace Tesmira.Content;

/// <summary>Copies the downloaded fonts into the content, with their licences.</summary>
internal sealed class FontFiles : Generator
{
    public const string Folder = "build/fonts";

    public override IReadOnlyList<string> Sources => [Folder];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var root = Path.Combine(project.Root, Folder);
        foreach (var file in Directory.EnumerateFiles(root, "*", SearchOption.AllDirectories))
            output.WriteBuiltIn(Path.GetRelativePath(root, file).Replace('\\', '/'), File.ReadAllBytes(file));
    }
}
