using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>The tables that the content build writes for the servers.</summary>
internal static class MasterTable
{
    private static readonly JsonSerializerOptions Format = new(JsonSerializerDefaults.Web) { Converters = { new JsonStringEnumConverter() } };

    /// <summary>The rows of a table; none when the content lacks it.</summary>
    public static T[] Read<T>(ServerOptions options, string table) =>
        Path.Combine(options.ContentFolder, "master", table + ".json") is var file && File.Exists(file)
            ? JsonSerializer.Deserialize<T[]>(File.ReadAllBytes(file), Format)!
            : [];
}
