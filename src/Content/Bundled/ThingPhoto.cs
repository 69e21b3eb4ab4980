using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A photo of a model, for a row of a table or a photo file. It is taken again only when that model or the shaders change.</summary>
internal abstract class ThingPhoto(ProjectFolder project, string source, ModelName? model, ThingStudio studio) : BundledFile(source)
{
    private readonly IReadOnlyList<string> _modelSources = model == null ? [] : ModelName.SourcesOf(project, model.Source);

    public override bool RunsLast => true;

    public override bool DependsOn(Generator other) => _modelSources.Contains(other.Name) || other.Name.StartsWith(SourceOf(ModelSource.Materials));

    public override void Finish() => studio.Dispose();

    /// <param name="fault">Creates an error that points to where the model is named.</param>
    protected SKBitmap Take(Shot shot, Func<string, ContentException> fault) =>
        model != null && ModelName.AllIn(project, model.Source).Contains(model)
            ? studio.Photograph(model.AssetPath, shot)
            : throw fault("There is no such model.");
}
