namespace Tesmira.Content;

/// <summary>Backgrounds and floors that avatars wear: each is a template of "content/backgrounds", whose name ends with its slot.</summary>
internal sealed class Backgrounds : Generator
{
    private const string Folder = "content/backgrounds";

    public override IReadOnlyList<string> Sources => [Folder, "src/Content/Templates/Backgrounds.cs"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        foreach (var file in Directory.GetFiles(Path.Combine(project.Root, Folder), "*.xml"))
        {
            var name = Path.GetFileNameWithoutExtension(file);
            var slot = name[(name.LastIndexOf('_') + 1)..];
            output.Bundled("backgrounds", AssetPaths.Background(slot, name) + ".xml", File.ReadAllText(file));
        }
    }
}
