/*
 * Sorts game messages by type and turns their JSON payloads into records. Each Extract method
 * first checks the type, then passes the matching payload to Read, which deserializes it with the
 * shared Format options. Nothing is stored, so a message can be read repeatedly.
 */
using System.Text.Json;

namespace Tesmira.Features;

/// <summary>Reads game messages. Another type, and a payload that does not fit the record, give null.</summary>
public static class MultiGameUtil
{
    public const int HostIndex = 0;
    public const int MaxMemberNum = 4;

    /// <summary>Names in camel case, and read exactly so.</summary>
    public static readonly JsonSerializerOptions Format = new() { PropertyNamingPolicy = JsonNamingPolicy.CamelCase, IncludeFields = true };

    /// <summary>
    /// A null message compares as null against the type and gives false, here and in the checks
    /// below.
    /// </summary>
    public static bool IsGamePhase(MultiGameMessage? message) => message?.Type == MultiGameMessageType.GamePhase;

    public static bool IsGameCommand(MultiGameMessage? message) => message?.Type == MultiGameMessageType.GameCommand;

    public static bool IsGameSnack(MultiGameMessage? message) => message?.Type == MultiGameMessageType.GameSnack;

    public static bool IsSystemMatchUpdate(MultiGameMessage? message) => message?.Type == MultiGameMessageType.SystemMatchUpdate;

    /// <summary>
    /// For a struct T the default is a zeroed value rather than null.
    /// </summary>
    public static T? ExtractGamePhase<T>(MultiGameMessage message) => IsGamePhase(message) ? Read<T>(message.Game?.Phase) : default;

    public static T? ExtractGameCommand<T>(MultiGameMessage message) => IsGameCommand(message) ? Read<T>(message.Game?.Command) : default;

    public static T? ExtractGameSnack<T>(MultiGameMessage message) => IsGameSnack(message) ? Read<T>(message.Game?.Snack) : default;

    private static T? Read<T>(JsonElement? payload)
    {
        try
        {
            // An absent payload, a JSON null, an array or a bare number is turned away before
            // deserializing.
            return payload is { ValueKind: JsonValueKind.Object } record ? record.Deserialize<T>(Format) : default;
        }
        catch (Exception error) when (error is JsonException or FormatException)
        {
            // Exceptions other than these two kinds still reach the caller.
            return default;
        }
    }
}
