namespace Tesmira.Content;

/// <summary>Takes finished files over as they are: templates and more of "content/built-in", and what the servers hand out of "content/served".</summary>
internal sealed class FinishedFiles : Generator
{
    private const string BuiltIn = "content/built-in";
    private const string Served = "content/served";

    public override IReadOnlyList<string> Sources => [BuiltIn, Served];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        foreach (var (path, bytes) in FilesOf(project, BuiltIn))
            output.BuiltIn(path, bytes);
        foreach (var (path, bytes) in FilesOf(project, Served))
            output.Served(path, bytes);
    }

    private static IEnumerable<(string Path, byte[] Bytes)> FilesOf(ProjectFolder project, string folder)
    {
        var root = Path.Combine(project.Root, folder);
        return Directory.Exists(root)
            ? Directory
                .EnumerateFiles(root, "*", SearchOption.AllDirectories)
                .Select(file => (Path.GetRelativePath(root, file).Replace('\\', '/'), File.ReadAllBytes(file)))
            : [];
    }
}
