using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

/// <summary>The payload of a message from the game server.</summary>
public abstract class DGSSchema;

/// <inheritdoc/>
public abstract class DGSSchema<T> : DGSSchema
    where T : DGSSchema<T>
{
    /// <exception cref="JsonException">The payload does not fit the type.</exception>
    public static T? GetResponse(JsonNode? container) => container.Deserialize<T>(GameJson.Format);
}

/// <summary>A payload of a team battle. One that can't be read is logged and skipped, and the battle continues.</summary>
public abstract class TeamBattleSchema<T> : DGSSchema
    where T : TeamBattleSchema<T>
{
    public static T? GetResponse(JsonNode? container)
    {
        try
        {
            return container.Deserialize<T>(GameJson.Format);
        }
        catch (JsonException error)
        {
            App.Log.Warning($"{typeof(T).Name} cannot be read: {error.Message}");
            return null;
        }
    }
}

/// <summary>The envelope of every message, in both directions.</summary>
public sealed record DGSKeyValueParam(string Key, object? Value);
