namespace Engine;

/// <summary>What the engine can read: by extension, and for XML by the root element. All else is text or bytes.</summary>
/// <param name="otherRoot">Returns the format for a root element that was not registered; throws when it is unknown.</param>
internal sealed class AssetFormats(Func<string, AssetFormat> otherRoot)
{
    private const string Xml = "xml";

    private static readonly AssetFormat Text = new(typeof(TextAsset), (file, _) => new TextAsset(file.Read()));

    private readonly List<(string Extension, AssetFormat Format)> _byExtension = [];
    private readonly Dictionary<string, AssetFormat> _byRoot = [];

    public void Add(string extension, AssetFormat format) => _byExtension.Add((extension, format));

    public void AddXml(string rootElement, AssetFormat format) => _byRoot.Add(rootElement, format);

    /// <summary>The formats that can produce the type, the best one first. Throws for an XML file with an unknown root element.</summary>
    public IEnumerable<AssetFormat> Of(AssetFile file, Type type)
    {
        if (type == typeof(TextAsset))
            return [Text];
        var known =
            file.Extension == Xml
                ? [OfRoot(file.Xml.Name.LocalName)]
                : _byExtension.Where(entry => entry.Extension == file.Extension).Select(entry => entry.Format);
        return known.DefaultIfEmpty(Text).Where(format => format.Fits(type));
    }

    private AssetFormat OfRoot(string rootElement) =>
        _byRoot.TryGetValue(rootElement, out var known) ? known : _byRoot[rootElement] = otherRoot(rootElement);
}
