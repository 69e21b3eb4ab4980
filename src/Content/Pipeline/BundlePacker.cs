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

    /// <summary>Stands at every entry: the same files must always give the same zip.</summary>
    private static readonly DateTimeOffset AnyTime = new(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
    private static readonly JsonSerializerOptions Format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        WriteIndented = true,
        NewLine = "\n",
    };

    private string Zips => Path.Combine(folder, Identity);

    /// <summary>Where the engine finds what was packed last.</summary>
    public static BundleSource SourceOf(string folder) =>
        new(Identity, new Uri(folder), Path.GetFileName(Directory.GetDirectories(Path.Combine(folder, Identity, "Android")).Single()));

    /// <summary>Packs what changed and returns the version of the list, which is its hash.</summary>
    public string Pack(IReadOnlyList<MadeFile> files, ContentIndex index)
    {
        Directory.CreateDirectory(Zips);
        var memory = Path.Combine(cache, ".packed.json");
        var known = File.Exists(memory) ? JsonSerializer.Deserialize<Dictionary<string, Entry>>(File.ReadAllText(memory), Format)! : [];
        var bundles = files
            .Where(file => file.Bundle != null)
            .GroupBy(file => file.Bundle!)
            .OrderBy(bundle => bundle.Key, StringComparer.Ordinal)
            .AsParallel()
            .AsOrdered()
            .Select(bundle => (Stamp: StampOf(bundle), Files: bundle.OrderBy(file => file.Path, StringComparer.Ordinal).ToList()))
            .Select(bundle => (bundle.Stamp, Entry: Reuse(known, bundle.Stamp) ?? PackOne(bundle.Files, index)))
            .ToList();

        File.WriteAllText(memory, JsonSerializer.Serialize(bundles.ToDictionary(bundle => bundle.Stamp, bundle => bundle.Entry), Format));
        var used = bundles.Select(bundle => bundle.Entry.Hash + ".zip").ToHashSet();
        foreach (var old in Directory.GetFiles(Zips, "*.zip").Where(zip => !used.Contains(Path.GetFileName(zip))))
            File.Delete(old);
        return WriteList([.. bundles.Select(bundle => bundle.Entry with { DependsBundleNames = index.DependenciesOf(bundle.Entry.BundleName) })]);
    }

    private Entry? Reuse(Dictionary<string, Entry> known, string stamp) =>
        known.TryGetValue(stamp, out var entry) && File.Exists(Path.Combine(Zips, entry.Hash + ".zip")) ? entry : null;

    /// <summary>A file of the cache never changes, so its place stands for its bytes.</summary>
    private static string StampOf(IEnumerable<MadeFile> files) => SourceStamp.Of(string.Join('\n', files.Select(file => file.File)));

    private Entry PackOne(List<MadeFile> files, ContentIndex index)
    {
        var memory = new MemoryStream();
        using (var zip = new ZipArchive(memory, ZipArchiveMode.Create, leaveOpen: true))
            foreach (var file in files)
            {
                // PNG files are compressed already.
                var entry = zip.CreateEntry(file.Path, file.Path.EndsWith(".png") ? CompressionLevel.NoCompression : CompressionLevel.Optimal);
                entry.LastWriteTime = AnyTime;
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

    private string WriteList(IReadOnlyList<Entry> entries)
    {
        var version = Convert.ToHexStringLower(SHA256.HashData(JsonSerializer.SerializeToUtf8Bytes(entries, Format)))[..16];
        var lists = Path.Combine(Zips, "Android");
        if (Directory.Exists(lists))
            Directory.Delete(lists, recursive: true); // one list at a time, so that whoever serves the folder need not choose
        var target = Directory.CreateDirectory(Path.Combine(lists, version)).FullName;
        File.WriteAllText(
            Path.Combine(target, Identity + ".json"),
            JsonSerializer.Serialize(new List(Identity, "Android", version, entries), Format)
        );
        File.WriteAllText(
            Path.Combine(target, "pre_download.json"),
            JsonSerializer.Serialize(new PreDownload("pre_download", [.. entries.Select(entry => entry.BundleName)]), Format)
        );
        return version;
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
