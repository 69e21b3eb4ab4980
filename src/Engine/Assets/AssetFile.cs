using System.Xml;
using System.Xml.Linq;

namespace Engine;

/// <summary>One file with the assets that were read from it.</summary>
internal sealed class AssetFile(AssetLibrary library, FileSource source, string path)
{
    private readonly Dictionary<(AssetFormat Format, string? Part), EngineObject?> _assets = [];
    private XElement? _xml;
    private Model? _model;

    public AssetLibrary Library => library;
    public string Path => path;

    /// <summary>The path without its last extension, by which others name the asset.</summary>
    public string Name { get; } = path[..^System.IO.Path.GetExtension(path).Length];

    /// <summary>In small letters, without the dot.</summary>
    public string Extension { get; } = System.IO.Path.GetExtension(path).TrimStart('.').ToLowerInvariant();

    public byte[] Read() => source.Read(path);

    /// <summary>Hands the file to a reader. One in a folder is a <see cref="FileStream"/>, so that it need not be in memory as a whole.</summary>
    public T? Read<T>(AssetReader<T> reader, string? part)
        where T : EngineObject
    {
        using var stream = source.OpenFile(path);
        return reader(stream, path, part);
    }

    /// <summary>The root element of an XML file, which is parsed once.</summary>
    public XElement Xml
    {
        get
        {
            if (_xml == null)
            {
                using var stream = new MemoryStream(Read());
                _xml = XDocument.Load(stream, LoadOptions.SetLineInfo).Root!;
            }
            return _xml;
        }
    }

    /// <summary>What a GLB file holds, which is parsed once.</summary>
    public Model Model => _model ??= Model.Read(Read());

    /// <summary>An error while the file was read. In an XML file it belongs to a line: its own, else that of the root element.</summary>
    public TemplateFault FaultOf(Exception error) =>
        new(path, (error as XmlException)?.LineNumber ?? (_xml as IXmlLineInfo)?.LineNumber ?? 0, error.Message);

    /// <summary>The asset that the format makes of this file. A failure is remembered too; a destroyed asset is read again.</summary>
    public EngineObject? Load(AssetFormat format, string? part)
    {
        if (_assets.TryGetValue((format, part), out var known) && (known is null || known.Alive))
            return known;
        _assets[(format, part)] = null;
        var asset = format.Read(this, part);
        if (asset is { Name: "" })
            asset.Name = System.IO.Path.GetFileName(part ?? Name);
        return _assets[(format, part)] = asset;
    }
}
