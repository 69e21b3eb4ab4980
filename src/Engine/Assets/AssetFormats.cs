using System.Xml.Linq;

namespace Engine;

/// <summary>What the engine can read: by extension, and for XML by the root element. All else is text or bytes.</summary>
internal sealed class AssetFormats(Lazy<AuthoredClasses> classes, Func<XElement, string, Type, DataAsset> readDataAsset)
{
    private const string Xml = "xml";

    private static readonly AssetFormat Text = new(typeof(TextAsset), (file, _) => new TextAsset(file.Read()));

    private readonly List<(string Extension, AssetFormat Format)> _byExtension = [];
    private readonly Dictionary<string, AssetFormat> _byRoot = [];

    public void Add(string extension, AssetFormat format) => _byExtension.Add((extension, format));

    public void AddXml(string rootElement, AssetFormat format) => _byRoot.Add(rootElement, format);

    /// <summary>The formats that may give the type, the best one first. An XML file that nobody knows throws.</summary>
    public IEnumerable<AssetFormat> Of(AssetFile file, Type type)
    {
        if (type == typeof(TextAsset))
            return [Text];
        var known =
            file.Extension == Xml ? [OfRoot(file.Xml)] : _byExtension.Where(entry => entry.Extension == file.Extension).Select(entry => entry.Format);
        return known.DefaultIfEmpty(Text).Where(format => format.Fits(type));
    }

    private AssetFormat OfRoot(XElement root)
    {
        var name = root.Name.LocalName;
        if (_byRoot.TryGetValue(name, out var known))
            return known;
        var type = classes.Value.Find(name, typeof(DataAsset), out var fault) ?? throw new FormatException(fault);
        return _byRoot[name] = new AssetFormat(type, (file, _) => readDataAsset(file.Xml, file.Path, type));
    }
}
