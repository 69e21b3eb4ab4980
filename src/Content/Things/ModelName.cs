using System.Text.RegularExpressions;

namespace Tesmira.Content;

/// <summary>The name by which other files refer to a model: "…/Sofa.model", or "…/Sofa.Pink.model" for a variant of the same file.</summary>
internal sealed partial record ModelName(string Source, string? Variant = null)
{
    public const string Extension = ".model.xml";

    public string AssetPath => $"{BundledFile.AssetPathOf(Source)[..^Extension.Length]}{(Variant == null ? "" : "." + Variant)}.model";

    /// <summary>The model at an asset's path; null when there is no such file.</summary>
    public static ModelName? Find(ProjectFolder project, string assetPath) =>
        assetPath.StartsWith(AssetPaths.Root)
        && Parts().Match(assetPath) is { Success: true, Groups: var parts }
        && BundledFile.SourceOf(parts[1].Value + Extension) is var source
        && project.Has(source)
            ? new ModelName(source, parts[2].Success ? parts[2].Value : null)
            : null;

    /// <summary>The model of a file and its variants.</summary>
    public static IEnumerable<ModelName> AllIn(ProjectFolder project, string source) =>
        Xml.Read(project, source)
            .Elements("Variant")
            .Select(variant => new ModelName(source, new ModelElement(variant).Required("name")))
            .Prepend(new ModelName(source));

    /// <summary>A model's file and all that it uses, also through others: models, and the SVG files of textures.</summary>
    public static IReadOnlyList<string> SourcesOf(ProjectFolder project, string source)
    {
        List<string> sources = [source];
        for (var i = 0; i < sources.Count; i++)
            foreach (
                var path in Reference().Matches(project.Text(sources[i])).Select(match => BundledFile.Resolve(sources[i], match.Groups[1].Value))
            )
                if ((Find(project, path)?.Source ?? BundledFile.SourceOfPicture(project, path)) is { } used && !sources.Contains(used))
                    sources.Add(used);
        return sources;
    }

    [GeneratedRegex(@"^(.*/[^./]+)(?:\.(\w+))?\.model$")]
    private static partial Regex Parts();

    [GeneratedRegex("""(?:model|picture)\s*=\s*["']([^"']*)""")]
    private static partial Regex Reference();
}
