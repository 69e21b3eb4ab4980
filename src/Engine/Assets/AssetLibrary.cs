namespace Engine;

/// <summary>
/// The files of some sources by all their names. What is not among them is looked for in the libraries behind: those
/// that a bundle depends on, then the built-in one.
/// </summary>
internal sealed class AssetLibrary
{
    private readonly Assets _assets;
    private readonly IReadOnlyList<AssetLibrary> _behind;
    private readonly Dictionary<string, List<AssetFile>> _files = [];

    /// <param name="sources">A later one replaces the files of an earlier one.</param>
    public AssetLibrary(Assets assets, IEnumerable<FileSource> sources, params IReadOnlyList<AssetLibrary> behind)
    {
        (_assets, _behind) = (assets, behind);
        var files = new Dictionary<string, AssetFile>();
        foreach (var source in sources)
        foreach (var path in source.Paths)
            files[path] = new AssetFile(this, source, path);
        Files = [.. files.Values.OrderBy(file => file.Path, StringComparer.Ordinal)];
        foreach (var file in Files)
        {
            Enter(file.Path, file);
            if (file.Name != file.Path)
                Enter(file.Name, file);
        }
    }

    public IReadOnlyList<AssetFile> Files { get; }

    /// <summary>The asset of the path ("Cake", "Cake.glb", "Cake.glb#Candle"), or null without a word.</summary>
    public EngineObject? Find(string path, Type type)
    {
        var mark = path.IndexOf('#');
        var (name, part) = mark < 0 ? (path, null) : (path[..mark], path[(mark + 1)..]);
        foreach (var file in _files.GetValueOrDefault(name) ?? [])
            if (Read(file, part, type) is { } asset)
                return asset;
        foreach (var library in _behind)
            if (library.Find(path, type) is { } asset)
                return asset;
        return null;
    }

    /// <summary>The shader of this name, even if its file has not been read yet. Names of shaders are not their paths.</summary>
    public Shader? FindShader(string name)
    {
        if (Shader.Find(name) is { } known)
            return known;
        foreach (var file in Files.Where(file => file.Extension == "glsl"))
            Read(file, null, typeof(Shader));
        return Shader.Find(name) ?? _behind.Select(library => library.FindShader(name)).FirstOrDefault(found => found is not null);
    }

    /// <summary>Reads the file as the type, or gives null when it holds something else or is broken, which is reported.</summary>
    public EngineObject? Read(AssetFile file, string? part, Type type)
    {
        using var _ = _assets.LookIn(this);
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

    private void Enter(string name, AssetFile file)
    {
        if (!_files.TryGetValue(name, out var files))
            _files.Add(name, files = []);
        // An XML file says how the picture or model beside it is meant, so it comes first.
        files.Insert(file.Extension == "xml" ? 0 : files.Count, file);
    }
}
