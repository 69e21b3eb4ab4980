using System.Collections.Concurrent;
using System.Text.Json;

namespace Tesmira.Content;

/// <summary>
/// What generators made, each result in a folder named by the hash of all that went into it. So checkouts can share it, several
/// builds may run at once, and going back to an older state rebuilds nothing.
/// </summary>
internal sealed class ContentCache(ProjectFolder project)
{
    private const string Digest = "digest";
    private static readonly TimeSpan MaxUnusedAge = TimeSpan.FromDays(7);

    private readonly ConcurrentDictionary<Generator, string> _folders = [];
    private readonly Dictionary<Generator, string> _digests = [];
    private readonly CodeHash _code = new();
    private Dictionary<string, string>? _codeHashes;

    private string CodeHashFile => Path.Combine(project.Cache, $"code-{CodeHash.Build}.json");

    /// <summary>Finds the generator's folder. The generators whose results it photographs must have run.</summary>
    public void Locate(Generator generator, IEnumerable<Generator> photographed)
    {
        string[] inputs =
        [
            generator.Name,
            generator.Settings,
            CodeOf(generator),
            SourceHash.Of(project.Root, generator.Sources),
            .. photographed.Select(DigestOf).Where(digest => digest != ""),
        ];
        var folder = Path.Combine(project.Cache, SourceHash.Of(string.Join('\n', inputs)));
        _folders[generator] = folder;
        if (Directory.Exists(folder))
            Directory.SetLastWriteTimeUtc(folder, DateTime.UtcNow);
    }

    public bool Has(Generator generator) => _folders.TryGetValue(generator, out var folder) && Directory.Exists(folder);

    /// <summary>An empty folder for a generator to write to. It isn't part of the cache until <see cref="Store"/>.</summary>
    public string NewDraft() => Directory.CreateDirectory(Path.Combine(project.Cache, "draft-" + Guid.NewGuid().ToString("N"))).FullName;

    public void Store(Generator generator, string draft)
    {
        var hasBundles = Directory.Exists(Path.Combine(draft, ContentOutput.BundleFolder));
        File.WriteAllText(Path.Combine(draft, Digest), hasBundles ? SourceHash.Of(draft, [ContentOutput.BundleFolder]) : "");
        try
        {
            Directory.Move(draft, _folders[generator]);
        }
        catch (IOException) when (Has(generator))
        {
            // Another build made the same meanwhile.
        }
    }

    public IEnumerable<MadeFile> FilesOf(Generator generator) =>
        from file in Directory.EnumerateFiles(_folders[generator], "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal)
        let path = Path.GetRelativePath(_folders[generator], file).Replace('\\', '/')
        where path != Digest
        let parts = path.Split('/', 3)
        select parts[0] == ContentOutput.BundleFolder
            ? new MadeFile(generator.Name, file, parts[1].Replace('+', '/'), parts[2])
            : new MadeFile(generator.Name, file, null, path);

    public void RemoveUnused()
    {
        foreach (var entry in new DirectoryInfo(project.Cache).GetFileSystemInfos())
            if (entry.Exists && DateTime.UtcNow - entry.LastWriteTimeUtc > MaxUnusedAge)
                if (entry is DirectoryInfo folder)
                    folder.Delete(recursive: true);
                else
                    entry.Delete();
    }

    private string DigestOf(Generator generator)
    {
        if (!_digests.TryGetValue(generator, out var digest))
        {
            digest = File.ReadAllText(Path.Combine(_folders[generator], Digest));
            _digests[generator] = digest;
        }
        return digest;
    }

    /// <summary>Reading the code takes a second, so its hashes are kept for as long as the same build runs.</summary>
    private string CodeOf(Generator generator)
    {
        var type = generator.GetType();
        var name = $"{type} {type.Module.ModuleVersionId}";
        _codeHashes ??= File.Exists(CodeHashFile) ? JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(CodeHashFile))! : [];
        if (_codeHashes.TryGetValue(name, out var known))
            return known;
        _codeHashes[name] = _code.Of(type, generator.RunsLast);
        var draft = Path.Combine(Directory.CreateDirectory(project.Cache).FullName, Path.GetRandomFileName());
        File.WriteAllText(draft, JsonSerializer.Serialize(_codeHashes));
        File.Move(draft, CodeHashFile, overwrite: true);
        return _codeHashes[name];
    }
}
