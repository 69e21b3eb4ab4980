namespace Tesmira.Content;

/// <summary>Plays the scores of "content/sounds": each becomes a sound of the game or world whose folder it lies in, under the same path.</summary>
internal sealed class Sounds : Generator
{
    public const string Folder = "content/sounds";

    public override IReadOnlyList<string> Sources => [Folder, "src/Content/Sounds"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var root = Path.Combine(project.Root, Folder);
        foreach (var file in Directory.EnumerateFiles(root, "*.txt", SearchOption.AllDirectories))
        {
            var path = Path.ChangeExtension(Path.GetRelativePath(root, file).Replace('\\', '/'), ".wav");
            output.Bundled($"sounds/{path.Split('/')[0]}", $"{AssetPaths.Root}MultiGames/{path}", new Recording(Score.Read(file)).Write());
        }
    }
}
