using System.IO.Compression;
using System.Security.Cryptography;
using System.Text.Json;
using System.Text.Json.Serialization;
using Engine;

namespace Tesmira.Content;

/// <summary>
/// Packs the bundles as zip files named by their hash and writes the list that the program downloads. The folder can be
/// served as it is.
/// </summary>
internal sealed class BundlePacker(string folder, string cache)
{
    private const string Identity = "main_assets";
    private const string ListFolder = "Android";
    private const string DraftFolder = "Draft";
    private static readonly TimeSpan MaxReplacedAge = TimeSpan.FromDays(1);

    /// <summary>The time of every zip entry, because the same files must always give the same zip.</summary>
    private static readonly DateTimeOffset EntryTime = new(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
    private static readonly JsonSerializerOptions Format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        WriteIndented = true,
        NewLine = "\n",
    };

    private string Zips => Path.Combine(folder, Identity);

    private string Lists => Path.Combine(Zips, ListFolder);

    /// <summary>Bundles that the new list no longer names, for programs that still run with an older one. The servers look here last.</summary>
    private string Replaced => Path.Combine(cache, "replaced-bundles", Identity);

    /// <summary>A list that isn't published yet: only the content build itself reads it, for photographs.</summary>
    private string Draft => Path.Combine(Zips, DraftFolder);

    /// <summary>Where the engine finds what was packed last, even while photographs of it are still being taken.</summary>
    public static BundleSource SourceOf(string folder)
    {
        var zips = Path.Combine(folder, Identity);
        var version = Directory.Exists(Path.Combine(zips, DraftFolder))
            ? $"../{DraftFolder}"
            : Path.GetFileName(Directory.GetDirectories(Path.Combine(zips, ListFolder)).Single());
        return new(Identity, new Uri(folder), version);
    }

    /// <summary>Packs what changed and returns the version of the list, which is its hash.</summary>
    /// <param name="files">All that was made.</param>
    /// <param name="index">Tells the dependencies of the bundles.</param>
    /// <param name="isComplete">Publishes the list. Otherwise programs keep the last one, and only <see cref="SourceOf"/> names the new one.</param>
    public string Pack(IReadOnlyList<MadeFile> files, ContentIndex index, bool isComplete)
    {
        Directory.CreateDirectory(Zips);
        var packedFile = Path.Combine(cache, ".packed.json");
        var known = File.Exists(packedFile) ? JsonSerializer.Deserialize<Dictionary<string, Entry>>(File.ReadAllText(packedFile), Format)! : [];
        var bundles = files
            .Where(file => file.Bundle != null)
            .GroupBy(file => file.Bundle!)
            .OrderBy(bundle => bundle.Key, StringComparer.Ordinal)
            .AsParallel()
            .AsOrdered()
            .Select(bundle => (SourceHash: HashOf(bundle), Files: bundle.OrderBy(file => file.Path, StringComparer.Ordinal).ToList()))
            .Select(bundle => (bundle.SourceHash, Entry: Reuse(known, bundle.SourceHash) ?? PackOne(bundle.Files, index)))
            .ToList();

        File.WriteAllText(packedFile, JsonSerializer.Serialize(bundles.ToDictionary(bundle => bundle.SourceHash, bundle => bundle.Entry), Format));
        List<Entry> entries = [.. bundles.Select(bundle => bundle.Entry with { DependsBundleNames = index.DependenciesOf(bundle.Entry.BundleName) })];
        var version = WriteDraft(entries);
        if (isComplete)
            Publish(version, entries);
        return version;
    }

    private Entry? Reuse(Dictionary<string, Entry> known, string sourceHash) =>
        known.TryGetValue(sourceHash, out var entry) && File.Exists(Path.Combine(Zips, entry.Hash + ".zip")) ? entry : null;

    /// <summary>A file of the cache never changes, so a hash of the paths is enough.</summary>
    private static string HashOf(IEnumerable<MadeFile> files) => SourceHash.Of(string.Join('\n', files.Select(file => file.File)));

    private Entry PackOne(List<MadeFile> files, ContentIndex index)
    {
        var memory = new MemoryStream();
        using (var zip = new ZipArchive(memory, ZipArchiveMode.Create, leaveOpen: true))
            foreach (var file in files)
            {
                // PNG files are compressed already.
                var entry = zip.CreateEntry(file.Path, file.Path.EndsWith(".png") ? CompressionLevel.NoCompression : CompressionLevel.Optimal);
                entry.LastWriteTime = EntryTime;
                using var target = entry.Open();
                target.Write(File.ReadAllBytes(file.File));
            }
        var bytes = memory.ToArray();
        var hash = Convert.ToHexStringLower(SHA256.HashData(bytes))[..32];
        File.WriteAllBytes(Path.Combine(Zips, hash + ".zip"), bytes);
        var name = files[0].Bundle!;
        return new Entry(
            name,
            [.. files.Select(file => file.AssetName).OfType<string>()],
            index.DependenciesOf(name),
            Crc32.Of(bytes),
            hash,
            bytes.Length
        );
    }

    private string WriteDraft(IReadOnlyList<Entry> entries)
    {
        var version = Convert.ToHexStringLower(SHA256.HashData(JsonSerializer.SerializeToUtf8Bytes(entries, Format)))[..16];
        Directory.CreateDirectory(Draft);
        File.WriteAllText(
            Path.Combine(Draft, Identity + ".json"),
            JsonSerializer.Serialize(new List(Identity, ListFolder, version, entries), Format)
        );
        File.WriteAllText(
            Path.Combine(Draft, "pre_download.json"),
            JsonSerializer.Serialize(new PreDownload("pre_download", [.. entries.Select(entry => entry.BundleName)]), Format)
        );
        return version;
    }

    /// <summary>Replaces the published list with the draft, and moves bundles that it doesn't name to <see cref="Replaced"/>.</summary>
    private void Publish(string version, IReadOnlyList<Entry> entries)
    {
        var target = Path.Combine(Directory.CreateDirectory(Lists).FullName, version);
        if (Directory.Exists(target))
            Directory.Delete(Draft, recursive: true);
        else
            Directory.Move(Draft, target);
        // The servers take the only list that is there.
        foreach (var old in Directory.GetDirectories(Lists).Where(list => list != target))
            Directory.Delete(old, recursive: true);
        var used = entries.Select(entry => entry.Hash + ".zip").ToHashSet();
        var replaced = Directory.CreateDirectory(Replaced);
        foreach (var old in new DirectoryInfo(Zips).GetFiles("*.zip").Where(zip => !used.Contains(zip.Name)))
        {
            old.MoveTo(Path.Combine(Replaced, old.Name), overwrite: true);
            old.LastWriteTimeUtc = DateTime.UtcNow;
        }
        foreach (var old in replaced.GetFiles().Where(static zip => DateTime.UtcNow - zip.LastWriteTimeUtc > MaxReplacedAge))
            old.Delete();
    }

    private sealed record List(
        string Identity,
        string Target,
        string Version,
        [property: JsonPropertyName("assetBundles")] IReadOnlyList<Entry> Bundles
    );

    private sealed record PreDownload(string Name, IReadOnlyList<string> BundleNames);

    private sealed record Entry(
        string BundleName,
        IReadOnlyList<string> AssetNames,
        IReadOnlyCollection<string> DependsBundleNames,
        uint Crc,
        string Hash,
        long Size
    );
}
