using System.Text.Json;

namespace Tesmira.Core;

/// <summary>Preferences that hold a JSON document.</summary>
public static class JsonPreferences
{
    /// <summary>Null when nothing is stored, or something that cannot be read.</summary>
    public static T? GetJson<T>(this Preference preference, string key)
        where T : class
    {
        try
        {
            return preference.GetString(key) is [_, ..] text ? JsonSerializer.Deserialize<T>(text, JsonSerializerOptions.Web) : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    public static void SetJson<T>(this Preference preference, string key, T document) =>
        preference.SetString(key, JsonSerializer.Serialize(document, JsonSerializerOptions.Web));
}

/// <summary>The form in which a list is stored: {"target":[…]}.</summary>
public sealed record StoredList<T>(List<T>? Target);
