using System.Text.Json;

namespace Tesmira.Fishing;

/// <summary>Shorthands for values that the players write and everybody in the live follows.</summary>
public static class Synchronized
{
    private static readonly JsonSerializerOptions Format = new() { PropertyNameCaseInsensitive = true, IncludeFields = true };

    /// <summary>A value that also reaches those who come late.</summary>
    public static SynchronizedValue<T> Retained<T>(string key, T defaultValue = default!) => new(key, true, false, defaultValue);

    /// <summary>A value for those who are there when it is written.</summary>
    public static SynchronizedValue<T> Transient<T>(string key, T defaultValue = default!) => new(key, false, false, defaultValue);

    /// <summary>Bind data as its type: the object itself where it was made, JSON on a viewer's device. Null when it is neither.</summary>
    public static T? As<T>(object? bindData)
        where T : class
    {
        try
        {
            return bindData is JsonElement { ValueKind: JsonValueKind.Object } json ? json.Deserialize<T>(Format) : bindData as T;
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
