using System.Text.Json;

namespace Tesmira.Fishing;

/// <summary>Shorthands for values that the players write and everybody in the live follows.</summary>
public static class Synchronized
{
    private static readonly JsonSerializerOptions Format = new() { PropertyNameCaseInsensitive = true, IncludeFields = true };

    /// <summary>A value that also reaches users who join later.</summary>
    public static SynchronizedValue<T> Retained<T>(string key, T defaultValue = default!) => new(key, true, false, defaultValue);

    /// <summary>A value that reaches only the users who are there when it is written.</summary>
    public static SynchronizedValue<T> Transient<T>(string key, T defaultValue = default!) => new(key, false, false, defaultValue);

    /// <summary>Converts bind data to its type: JSON on a viewer's device, the object itself where it was created. Null for anything else.</summary>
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
