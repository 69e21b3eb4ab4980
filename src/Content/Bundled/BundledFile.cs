namespace Tesmira.Content;

/// <summary>A source below "content/bundled", at the same path by which code loads the asset. Its extension says what is made of it.</summary>
internal abstract class BundledFile(string source) : Generator
{
    public const string Folder = "content/bundled/";

    /// <summary>In these folders each asset is a bundle of its own, so that it is downloaded without its neighbours.</summary>
    private static readonly string[] OneEach = ["Prefabs/Gift", "Prefabs/WorldProp", "Prefabs/Room/RoomItem/Furniture"];

    public override string Name => source;
    public override IReadOnlyList<string> Sources => [source];

    /// <summary>The path by which code loads the asset, with the source's extension.</summary>
    protected string AssetPath => AssetPathOf(source);

    public static string AssetPathOf(string source) => AssetPaths.Root + source[Folder.Length..];

    public static string SourceOf(string assetPath) => Folder + assetPath[AssetPaths.Root.Length..];

    /// <summary>The SVG file that an image is made from; null when there is none.</summary>
    public static string? SourceOfPicture(ProjectFolder project, string assetPath) =>
        assetPath.StartsWith(AssetPaths.Root) && SourceOf(Path.ChangeExtension(assetPath, ".svg")) is var svg && project.Has(svg) ? svg : null;

    /// <summary>Each folder is a bundle, and so is each sound, because of its size.</summary>
    public static string BundleOf(string assetPath)
    {
        var path = assetPath[AssetPaths.Root.Length..];
        var folder = path[..Math.Max(path.LastIndexOf('/'), 0)];
        var isAlone = folder == "" || OneEach.Contains(folder) || path.EndsWith(".wav");
        return (isAlone ? path[..path.IndexOf('.', folder.Length)] : folder).ToLowerInvariant();
    }

    /// <summary>The asset that a source names: "./" begins at its own folder, "~/" at the top.</summary>
    public static string Resolve(string source, string name) =>
        name.StartsWith("~/") ? AssetPaths.Root + name[2..]
        : name.StartsWith("./") ? AssetPathOf(source[..source.LastIndexOf('/')] + name[1..])
        : name;

    protected static void Put(ContentOutput output, string assetPath, ReadOnlySpan<byte> bytes) =>
        output.WriteBundled(BundleOf(assetPath), assetPath, bytes);

    protected static void Put(ContentOutput output, string assetPath, string text) => output.WriteBundled(BundleOf(assetPath), assetPath, text);
}
