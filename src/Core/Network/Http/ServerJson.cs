using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.Core;

/// <summary>JSON as our servers write it: names in camel case, numbers sometimes as text.</summary>
public static class ServerJson
{
    private static readonly JsonSerializerOptions Format = new(JsonSerializerDefaults.Web)
    {
        NumberHandling = JsonNumberHandling.AllowReadingFromString,
    };
    private static readonly JsonDocumentOptions NoDuplicates = new() { AllowDuplicateProperties = false };

    public static string Write<T>(T value) => JsonSerializer.Serialize(value, Format);

    /// <summary>Throws if the text can't be parsed. Null values count as missing, so that properties keep their defaults.</summary>
    public static T? Read<T>(string text) => Read<T>(text, Format);

    /// <summary>Reads the JSON of servers with another naming convention.</summary>
    public static T? Read<T>(string text, JsonSerializerOptions format)
    {
        // Most texts contain no null, so they needn't be parsed twice.
        if (!text.Contains("null", StringComparison.Ordinal))
            return JsonSerializer.Deserialize<T>(text, format);
        var node = JsonNode.Parse(text, documentOptions: NoDuplicates);
        RemoveNulls(node);
        return node.Deserialize<T>(format);
    }

    private static void RemoveNulls(JsonNode? node)
    {
        if (node is JsonArray list)
            foreach (var item in list)
                RemoveNulls(item);
        if (node is not JsonObject record)
            return;
        foreach (var (name, value) in record.ToArray())
            if (value is null)
                record.Remove(name);
            else
                RemoveNulls(value);
    }
}
