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
    private readonly Lazy<AssetLibrary> _builtIn;
    private readonly HashSet<TemplateFault> _faults = [];
    private readonly HashSet<(string Path, Type Type)> _missed = [];
    private AssetLibrary? _currentLibrary;

    internal Assets(AppHost host)
    {
        _host = host;
        _builtIn = new(() => new AssetLibrary(this, host.Options.AssetRoots.Select(FileSource.Open)));
        var engineFormats = new EngineFormats(host, this);
        _formats = new AssetFormats(engineFormats.FormatOfDataAsset);
        engineFormats.AddTo(_formats);
    }

    /// <summary>
    /// Makes the app use a file that was just saved instead of the one it knows, built-in or in a bundle. What is loaded from now on uses
    /// it; a shader changes at once wherever it draws.
    /// </summary>
    /// <param name="path">Below the asset root, with its extension.</param>
    public void Replace(string path, byte[] bytes)
    {
        Saved.Put(path, bytes);
        _faults.Clear();
        if (path.EndsWith(".glsl", StringComparison.Ordinal))
            _host.Graphics.Shaders.Replace(new TextAsset(bytes).Text, path);
    }

    internal SavedFiles Saved { get; } = new();

    /// <summary>Everything below the asset roots.</summary>
    internal AssetLibrary BuiltIn => _builtIn.Value;

    /// <summary>The library in which paths are looked for now: that of the file that is being read, else the built-in one.</summary>
    internal AssetLibrary Around => _currentLibrary ?? BuiltIn;

    /// <summary>What was found wrong in files so far.</summary>
    internal IReadOnlyCollection<TemplateFault> Faults => _faults;

    /// <summary>The asset at the path, or null. The type picks the reader when several files share the path.</summary>
    public T? Load<T>(string path)
        where T : EngineObject
    {
        var asset = TryLoad<T>(path);
        if (asset is null && _missed.Add((path, typeof(T))))
            _host.Log.Warning($"There is no {typeof(T).Name} at '{path}'.");
        return asset;
    }

    /// <summary>The same without a warning, for an asset that may well be missing.</summary>
    public T? TryLoad<T>(string path)
        where T : EngineObject => (T?)Around.Find(path, typeof(T));

    /// <summary>All assets of the type directly below the folder, by name.</summary>
    public IReadOnlyList<T> LoadAll<T>(string folder)
        where T : EngineObject
    {
        var names = Around.Files.Where(file => Path.GetDirectoryName(file.Path)!.Replace('\\', '/') == folder.TrimEnd('/')).Select(file => file.Name);
        return [.. names.Distinct().Select(name => Around.Find(name, typeof(T))).OfType<T>()];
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

    /// <summary>Reads authored members from the file at this path. Other assets are looked for around it, and its faults are reported here.</summary>
    internal AuthoredReading ReadingOf(string path) => new(Around, path, Report);

    /// <summary>Logs a fault, once. The program goes on.</summary>
    internal void Report(TemplateFault fault)
    {
        if (_faults.Add(fault))
            _host.Log.Error(fault.ToString());
    }

    /// <summary>Lets paths be looked for in a library until the result is disposed.</summary>
    internal LibraryScope UseLibrary(AssetLibrary library)
    {
        var before = new LibraryScope(this, _currentLibrary);
        _currentLibrary = library;
        return before;
    }

    internal readonly struct LibraryScope(Assets assets, AssetLibrary? before) : IDisposable
    {
        public void Dispose() => assets._currentLibrary = before;
    }
}

/// <summary>Turns a file into an asset. Inner names, as in "cake.glb#Candle", reach the reader as the part.</summary>
internal delegate T? AssetReader<out T>(Stream file, string path, string? part)
    where T : EngineObject;

/// <summary>Turns the root element of an XML file into an asset.</summary>
internal delegate T? XmlAssetReader<out T>(XElement root, string path)
    where T : EngineObject;
