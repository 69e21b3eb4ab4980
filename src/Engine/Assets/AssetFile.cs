using System.Xml;
using System.Xml.Linq;

namespace Engine;

/// <summary>One file with the assets that were read from it. What it holds as plain data can be prepared on any thread.</summary>
internal sealed class AssetFile
{
    private readonly Dictionary<(AssetFormat Format, string? Part), EngineObject?> _assets = [];
    private readonly FileSource _source;
    private readonly SavedFiles _saved;
    private Lazy<XElement> _xml = null!;
    private Lazy<Model> _model = null!;
    private ImageTexture? _image;
    private int _version;

    public AssetFile(FileSource source, string path, SavedFiles saved)
    {
        _source = source;
        _saved = saved;
        Path = path;
        var extension = System.IO.Path.GetExtension(path);
        Name = path[..^extension.Length];
        Extension = extension.TrimStart('.').ToLowerInvariant();
        ForgetContent();
    }

    public string Path { get; }

    /// <summary>The path without its last extension, by which others name the asset.</summary>
    public string Name { get; }

    /// <summary>In lower case, without the dot.</summary>
    public string Extension { get; }

    /// <summary>The root element of an XML file, which is parsed once.</summary>
    public XElement Xml => _xml.Value;

    /// <summary>What a GLB file holds, which is parsed once.</summary>
    public Model Model => _model.Value;

    /// <summary>Whether assets have been made from the file.</summary>
    public bool IsRead => _assets.Count > 0;

    public byte[] Read() => _saved.Find(Path) ?? _source.Read(Path);

    /// <summary>Hands the file to a reader. One in a folder is a <see cref="FileStream"/>, so that it need not be in memory as a whole.</summary>
    public T? Read<T>(AssetReader<T> reader, string? part)
        where T : EngineObject
    {
        using var stream = _saved.Find(Path) is { } saved ? new MemoryStream(saved, writable: false) : _source.OpenFile(Path);
        return reader(stream, Path, part);
    }

    /// <summary>The decoded image. It belongs to the caller, so the next call decodes the file again.</summary>
    public ImageTexture TakePicture() => Interlocked.Exchange(ref _image, null) is { } prepared ? prepared : ImageTexture.Decode(Read());

    /// <summary>Parses an XML file and returns its root element, which knows its line numbers.</summary>
    public static XElement ParseXml(byte[] file)
    {
        using var stream = new MemoryStream(file);
        return XDocument.Load(stream, LoadOptions.SetLineInfo).Root!;
    }

    /// <summary>Decodes in advance what takes long. Callable from any thread.</summary>
    public void Prepare()
    {
        if (Extension == "glb")
            Model.Prepare();
        else if (EngineFormats.Pictures.Contains(Extension))
            _image = ImageTexture.Decode(Read());
    }

    /// <summary>An error while the file was read. In an XML file it belongs to a line: its own, else that of the root element.</summary>
    public TemplateFault FaultOf(Exception error)
    {
        var line = error switch
        {
            XmlException xmlError => xmlError.LineNumber,
            AuthoringException authoringError => authoringError.Line,
            _ => 0,
        };
        if (line == 0 && _xml.IsValueCreated)
            line = ((IXmlLineInfo)Xml).LineNumber;
        return new TemplateFault(Path, line, error.Message);
    }

    /// <summary>The asset that the format makes from this file. A failure is remembered too; a destroyed asset is read again.</summary>
    public EngineObject? Load(AssetFormat format, string? part)
    {
        if (_assets.TryGetValue((format, part), out var known) && (known is null || known.Alive))
            return known;
        // Remembers a failure: this null stays if the reader throws.
        _assets[(format, part)] = null;
        var asset = format.Read(this, part);
        if (asset is { Name: "" })
            asset.Name = System.IO.Path.GetFileName(part ?? Name);
        _assets[(format, part)] = asset;
        return asset;
    }

    /// <summary>Forgets what is out of date after a file was saved. That may be any XML file, since it can name the saved one.</summary>
    public void ForgetOutdated()
    {
        if (_version == _saved.Version)
            return;
        var isSaved = _saved.IsNewer(Path, _version);
        _version = _saved.Version;
        if (isSaved)
            ForgetContent();
        if (isSaved || Extension == "xml")
            _assets.Clear();
    }

    private void ForgetContent()
    {
        _xml = new(ReadXml);
        _model = new(() => Model.Read(Read()));
        _image = null;
    }

    private XElement ReadXml()
    {
        var file = Read();
        return AppHost.Running?.Options.Shared?.ReadXml(file) ?? ParseXml(file);
    }
}
