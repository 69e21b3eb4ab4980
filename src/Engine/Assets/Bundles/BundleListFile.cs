/*
 * Converts bundle lists between JSON and the BundleList that the engine works with. Read parses,
 * checks the hashes and only then maps the entries; Write maps back without that check. Both go
 * through the same generated Format, so they agree on the keys.
 */
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Engine;

/// <summary>The list as the content server writes it.</summary>
internal sealed partial record BundleListFile(string Identity, string Target, string Version, BundleListFile.Entry[] AssetBundles)
{
    public static BundleList Read(ReadOnlySpan<byte> json)
    {
        // The JSON literal null deserializes to null without an error, so it is turned into the
        // JsonException that callers already handle for malformed text.
        var file = JsonSerializer.Deserialize(json, Format.Default.BundleListFile) ?? throw new JsonException("The list is empty.");
        // Hashes become names of files, so nothing but letters and digits may get through.
        if (Array.Find(file.AssetBundles, entry => !entry.Hash.All(char.IsAsciiLetterOrDigit) || entry.Hash == "") is { } invalidEntry)
            throw new JsonException($"The bundle '{invalidEntry.BundleName}' has the hash '{invalidEntry.Hash}', which cannot be one.");
        return new BundleList(file.Identity, file.Target, file.Version, Array.ConvertAll(file.AssetBundles, entry => entry.ToInfo()));
    }

    public static byte[] Write(BundleList list) =>
        JsonSerializer.SerializeToUtf8Bytes(
            new BundleListFile(list.Identity, list.Target, list.Version, [.. list.Bundles.Select(Entry.Of)]),
            Format.Default.BundleListFile
        );

    /// <summary>
    /// Parameter names determine the JSON keys: DependsBundleNames is "dependsBundleNames", so
    /// renaming one changes the format. A key that is absent or null makes reading fail with a
    /// JsonException.
    /// </summary>
    internal sealed record Entry(string BundleName, string[] AssetNames, string[] DependsBundleNames, uint Crc, string Hash, long Size)
    {
        public static Entry Of(BundleInfo info) => new(info.Name, [.. info.Assets], [.. info.DependsOn], info.Crc, info.Hash, info.Size);

        public BundleInfo ToInfo() => new(BundleName, AssetNames, DependsBundleNames, Crc, Hash, Size);
    }

    [JsonSourceGenerationOptions(
        PropertyNamingPolicy = JsonKnownNamingPolicy.CamelCase,
        RespectNullableAnnotations = true,
        RespectRequiredConstructorParameters = true
    )]
    [JsonSerializable(typeof(BundleListFile))]
    private sealed partial class Format : JsonSerializerContext;
}
