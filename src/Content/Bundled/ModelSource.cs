namespace Tesmira.Content;

/// <summary>"X.model.xml" becomes the template "X.model" with its meshes and clips, and "X.NAME.model" for each variant.</summary>
internal sealed class ModelSource(ProjectFolder project, string source, Palette palette) : BundledFile(source)
{
    /// <summary>Where the shaders and materials lie that all models share.</summary>
    public const string Materials = AssetPaths.Root + "Shaders/Things/";

    public override IReadOnlyList<string> Sources { get; } = ModelName.SourcesOf(project, source);

    public override string Settings => palette.UsedIn(string.Concat(Sources.Select(project.Text)));

    public override void Make(ProjectFolder _, ContentOutput output)
    {
        foreach (var (path, bytes) in ModelName.AllIn(project, Name).ToList().AsParallel().SelectMany(FilesOf))
            Put(output, path, bytes);
    }

    private IEnumerable<(string, byte[])> FilesOf(ModelName name)
    {
        var model = new ModelReader(project, palette).Read(name);
        new OcclusionBaker(model).Bake();
        return new ThingWriter(name.AssetPath).Write(model.Shapes);
    }
}
