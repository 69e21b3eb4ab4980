using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Core;

/// <summary>Reads a JSON object into plain values: text, long, double, bool or null; arrays and objects stay as they are.</summary>
public static class JsonParameters
{
    public static Dictionary<string, object?> Read(JsonObject json) => json.ToDictionary(member => member.Key, member => Plain(member.Value));

    public static object? Plain(JsonNode? node)
    {
        if (node is not JsonValue value)
            return node;
        return value.GetValueKind() switch
        {
            JsonValueKind.String => value.GetValue<string>(),
            JsonValueKind.True => true,
            JsonValueKind.False => false,
            // Without the cast, a long would be converted to double too.
            _ => value.TryGetValue(out long whole) ? (object)whole : value.GetValue<double>(),
        };
    }

    /// <summary>The value as a whole number, written as a number or as text; null when it is neither.</summary>
    public static long? AsLong(this IReadOnlyDictionary<string, object?> parameters, string key) =>
        parameters.GetValueOrDefault(key) switch
        {
            long number => number,
            double number when Math.Abs(number) < long.MaxValue => (long)Math.Round(number),
            string text when long.TryParse(text, out var number) => number,
            _ => null,
        };
}
