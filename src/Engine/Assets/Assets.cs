using System.Xml.Linq;

namespace Engine;

/// <summary>
/// Built-in assets by path without extension; each is read once and shared. While a file is being read, paths are looked
/// for around it first: in its own bundle, then in those it depends on.
/// </summary>
public sealed class Assets
{
    private readonly AppHost _host;
    private readonly AssetFormats _formats;
    private readonly Lazy<AuthoredClasses> _classes;
    private readonly Lazy<AssetLibrary> _builtIn;
    private readonly HashSet<TemplateFault> _faults = [];
    private readonly HashSet<(string Path, Type Type)> _missed = [];
    private AssetLibrary? _around;

    internal Assets(AppHost host)
    {
        _host = host;
        _builtIn = new(() => new AssetLibrary(this, host.Options.AssetRoots.Select(FileSource.Open)));
        _classes = new(() => new AuthoredClasses(host.Options.ComponentAssemblies));
        _formats = new AssetFormats(_classes, (root, path, type) => (DataAsset)Read(root, path, AuthoredType.Of(type).Make()));
        foreach (var extension in (string[])["png", "jpg", "jpeg", "webp"])
        {
            Register<Texture>(extension, (file, _, _) => ImageTexture.Decode(BytesOf(file)));
            Register(extension, (_, path, _) => Load<Texture>(path) is { } texture ? new SpriteFile { Texture = texture }.Make() : null);
        }
        RegisterXml("Sprite", (root, path) => Read(root, path, new SpriteFile()).Make());
        RegisterXml("SpriteAtlas", (root, path) => Read(root, path, new SpriteAtlasFile()).Make());
        foreach (var element in TemplateReader.Elements)
            RegisterXml(element, ReadTemplate);
    }

    /// <summary>Everything below the asset roots.</summary>
    internal AssetLibrary BuiltIn => _builtIn.Value;

    /// <summary>Where paths are looked for now.</summary>
    internal AssetLibrary Around => _around ?? BuiltIn;

    /// <summary>What was found wrong in files so far.</summary>
    internal IReadOnlyCollection<TemplateFault> Faults => _faults;

    /// <summary>The asset at the path, or null. The type picks the reader when several files share the path.</summary>
    public T? Load<T>(string path)
        where T : EngineObject
    {
        var asset = (T?)Around.Find(path, typeof(T));
        if (asset is null && _missed.Add((path, typeof(T))))
            _host.Log.Warning($"There is no {typeof(T).Name} at '{path}'.");
        return asset;
    }

    /// <summary>All assets of the type directly below the folder, by name.</summary>
    public IReadOnlyList<T> LoadAll<T>(string folder)
        where T : EngineObject
    {
        var names = Around.Files.Where(file => Path.GetDirectoryName(file.Path)!.Replace('\\', '/') == folder).Select(file => file.Name);
        return [.. names.Distinct().Select(name => Around.Find(name, typeof(T))).OfType<T>()];
    }

    private static byte[] BytesOf(Stream file)
    {
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return bytes;
    }

    /// <summary>Teaches the engine a file format; several readers may share an extension with different types.</summary>
    internal void Register<T>(string extension, AssetReader<T> reader)
        where T : EngineObject => _formats.Add(extension, new AssetFormat(typeof(T), (file, part) => file.Read(reader, part)));

    /// <summary>
    /// Teaches the engine the XML files with this root element. An error that the reader throws is logged with the file's
    /// path, and the asset is missing.
    /// </summary>
    internal void RegisterXml<T>(string rootElement, XmlAssetReader<T> reader)
        where T : EngineObject => _formats.AddXml(rootElement, new AssetFormat(typeof(T), (file, _) => reader(file.Xml, file.Path)));

    internal IEnumerable<AssetFormat> FormatsOf(AssetFile file, Type type) => _formats.Of(file, type);

    /// <summary>Fills the authored members of a target from an element, for readers whose files have no tree.</summary>
    internal T Read<T>(XElement element, string path, T target)
        where T : class
    {
        var reading = new AuthoredReading(Around, path, Report);
        reading.Read(target, element);
        reading.Finish();
        return target;
    }

    private ObjectTemplate ReadTemplate(XElement root, string path)
    {
        var library = Around;
        return new ObjectTemplate(template =>
        {
            using var _ = LookIn(library);
            var reader = new TemplateReader(library, _classes.Value, new AuthoredReading(library, path, Report));
            template.Root = reader.Read(root);
            reader.Finish(template.Root, root);
        });
    }

    /// <summary>Logs a fault, once. The program goes on.</summary>
    internal void Report(TemplateFault fault)
    {
        if (_faults.Add(fault))
            _host.Log.Error(fault.ToString());
    }

    /// <summary>Lets paths be looked for in a library until the result is disposed.</summary>
    internal LookedIn LookIn(AssetLibrary library)
    {
        var before = new LookedIn(this, _around);
        _around = library;
        return before;
    }

    internal readonly struct LookedIn(Assets assets, AssetLibrary? before) : IDisposable
    {
        public void Dispose() => assets._around = before;
    }
}

/// <summary>Turns a file into an asset. Inner names, as in "cake.glb#Candle", reach the reader as the part.</summary>
internal delegate T? AssetReader<out T>(Stream file, string path, string? part)
    where T : EngineObject;

/// <summary>Turns the root element of an XML file into an asset.</summary>
internal delegate T? XmlAssetReader<out T>(XElement root, string path)
    where T : EngineObject;
