namespace Engine;

/// <summary>
/// The files of some sources by all their names. An asset that is not among them is looked up in the libraries behind: those
/// that a bundle depends on, then the built-in one.
/// </summary>
internal sealed class AssetLibrary
{
    private readonly Assets _assets;
    private readonly Dictionary<string, List<AssetFile>> _files = [];

    /// <param name="sources">A later one replaces the files of an earlier one.</param>
    public AssetLibrary(Assets assets, IEnumerable<FileSource> sources)
    {
        _assets = assets;
        var files = new Dictionary<string, AssetFile>();
        foreach (var source in sources)
        foreach (var path in source.Paths)
            files[path] = new AssetFile(source, path, assets.Saved);
        Files = [.. files.Values.OrderBy(file => file.Path, StringComparer.Ordinal)];
        foreach (var file in Files)
        {
            Enter(file.Path, file);
            if (file.Name != file.Path)
                Enter(file.Name, file);
        }
    }

    public IReadOnlyList<AssetFile> Files { get; }

    /// <summary>Where to look for what is not here, in this order.</summary>
    public IReadOnlyList<AssetLibrary> Behind { get; set; } = [];

    /// <summary>The asset of the path ("Cake", "Cake.glb", "Cake.glb#Candle"), here or behind, or null without a warning.</summary>
    public EngineObject? Find(string path, Type type)
    {
        if (FindHere(path, type) is { } own)
            return own;
        foreach (var library in Behind)
            if (library.FindHere(path, type) is { } asset)
                return asset;
        return type == typeof(Mesh) ? Primitive(path) : null;
    }

    public EngineObject? FindHere(string path, Type type)
    {
        var (name, part) = Split(path);
        foreach (var file in FilesOf(name))
            if (Read(file, part, type) is { } asset)
                return asset;
        return null;
    }

    /// <summary>The shader of this name, even if its file has not been read yet. Names of shaders are not their paths.</summary>
    public Shader? FindShader(string name)
    {
        foreach (var library in Behind.Prepend(this))
        {
            if (Shader.Find(name) is { } shader)
                return shader;
            foreach (var file in library.Files.Where(file => file.Extension == "glsl"))
                library.Read(file, null, typeof(Shader));
        }
        return Shader.Find(name);
    }

    /// <summary>Reads the file as the type, or returns null when it holds something else or is broken, which is reported.</summary>
    public EngineObject? Read(AssetFile file, string? part, Type type)
    {
        using var _ = _assets.UseLibrary(this);
        file.ForgetOutdated();
        try
        {
            foreach (var format in _assets.FormatsOf(file, type))
                if (file.Load(format, part) is { } asset && type.IsInstanceOfType(asset))
                    return asset;
        }
        catch (Exception error) when (error is not OutOfMemoryException)
        {
            _assets.Report(file.FaultOf(error));
        }
        return null;
    }

    /// <summary>
    /// Decodes, on any thread, the asset's file and those that it names. Errors in them are reported when
    /// they are read.
    /// </summary>
    public void Prepare(string path)
    {
        var seen = new HashSet<AssetFile>();
        string[] names = [path];
        while (names.Length > 0)
        {
            var files = names.SelectMany(FilesAround).Where(file => !file.IsRead && seen.Add(file)).ToArray();
            var namesOfFiles = new string[files.Length][];
            Parallel.For(0, files.Length, i => namesOfFiles[i] = Prepare(files[i]));
            names = [.. namesOfFiles.SelectMany(static found => found).Distinct()];
        }
    }

    /// <summary>Whether the asset's file was read before, so that there is nothing to prepare.</summary>
    public bool IsRead(string path) => FilesOf(Split(path).Name).Any(file => file.IsRead);

    /// <summary>"Engine/Cube" and the other <see cref="MeshShape"/>s need no file.</summary>
    private static Mesh? Primitive(string path) =>
        path.Split('/') is ["Engine", var name] && AuthoredText.Read(typeof(MeshShape), name) is MeshShape shape ? Mesh.Primitive(shape) : null;

    private IReadOnlyList<AssetFile> FilesOf(string name) => _files.TryGetValue(name, out var files) ? files : [];

    private IEnumerable<AssetFile> FilesAround(string path) => Behind.Prepend(this).SelectMany(library => library.FilesOf(Split(path).Name));

    /// <summary>Decodes the file and returns the names in it that may be other files. Errors are ignored here and reported when it is read.</summary>
    private static string[] Prepare(AssetFile file)
    {
        try
        {
            file.Prepare();
            return [.. NamesIn(file)];
        }
        catch (Exception error) when (error is not OutOfMemoryException)
        {
            return [];
        }
    }

    private static (string Name, string? Part) Split(string path) =>
        path.IndexOf('#') is >= 0 and var mark ? (path[..mark], path[(mark + 1)..]) : (path, null);

    /// <summary>Every word of an XML file that may be the path of another.</summary>
    private static IEnumerable<string> NamesIn(AssetFile file) =>
        file.Extension != "xml"
            ? []
            : file
                .Xml.DescendantsAndSelf()
                .SelectMany(element => element.Attributes().Select(attribute => attribute.Value).Append(element.HasElements ? "" : element.Value))
                .SelectMany(text => text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Append(text));

    private void Enter(string name, AssetFile file)
    {
        if (!_files.TryGetValue(name, out var files))
        {
            files = [];
            _files.Add(name, files);
        }
        // An XML file describes how the image or model of the same name is to be read, so it comes first.
        files.Insert(file.Extension == "xml" ? 0 : files.Count, file);
    }
}
