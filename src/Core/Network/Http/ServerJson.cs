using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.Core;

/// <summary>JSON as our servers write it: names in camel case, numbers sometimes as text.</summary>
public static class ServerJson
{
    private static readonly JsonSerializerOptions Format = new(JsonSerializerDefaults.Web)
    {
        NumberHandling = JsonNumberHandling.AllowReadingFromString,
    };

    public static string Write<T>(T value) => JsonSerializer.Serialize(value, Format);

    /// <summary>Throws when the text does not fit.</summary>
    public static T? Read<T>(string text) => JsonSerializer.Deserialize<T>(text, Format);
}
