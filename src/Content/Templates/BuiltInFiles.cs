namespace Tesmira.Content;

/// <summary>Takes the templates and other finished files of "content/built-in" over as they are.</summary>
internal sealed class BuiltInFiles : Generator
{
    private const string Folder = "content/built-in";

    public override IReadOnlyList<string> Sources => [Folder];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var root = Path.Combine(project.Root, Folder);
        if (!Directory.Exists(root))
            return;
        foreach (var file in Directory.EnumerateFiles(root, "*", SearchOption.AllDirectories))
            output.BuiltIn(Path.GetRelativePath(root, file).Replace('\\', '/'), File.ReadAllBytes(file));
    }
}
