using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>Reads game messages. Returns the default for a message of another type, or a payload that does not fit the record.</summary>
public static class MultiGameUtil
{
    public const int HostIndex = 0;
    public const int MaxMemberNum = 4;
    public const int TransformCommandIndex = 1 << 28;
    public const int CameraCommandIndex = TransformCommandIndex + 1;
    public const int CameraPositionThirdPerson = 0;
    public const int CameraPositionFirstPerson = 1;

    /// <summary>Names are in camel case, and case-sensitive when read. A vector is written as its x, y and z.</summary>
    public static readonly JsonSerializerOptions Format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        IncludeFields = true,
        ReferenceHandler = ReferenceHandler.IgnoreCycles,
    };

    public static bool IsGamePhase(MultiGameMessage? message) => message?.Type == MultiGameMessageType.GamePhase;

    public static bool IsGameCommand(MultiGameMessage? message) => message?.Type == MultiGameMessageType.GameCommand;

    public static bool IsGameSnack(MultiGameMessage? message) => message?.Type == MultiGameMessageType.GameSnack;

    public static bool IsSystemMatchUpdate(MultiGameMessage? message) => message?.Type == MultiGameMessageType.SystemMatchUpdate;

    public static T? ExtractGamePhase<T>(MultiGameMessage message) => IsGamePhase(message) ? Read<T>(message.Game?.Phase) : default;

    public static T? ExtractGameCommand<T>(MultiGameMessage message) => IsGameCommand(message) ? Read<T>(message.Game?.Command) : default;

    public static T? ExtractGameSnack<T>(MultiGameMessage message) => IsGameSnack(message) ? Read<T>(message.Game?.Snack) : default;

    public static T? ExtractGamePhase<T>(MultiGameMessage message, out int version) => Versioned(message, ExtractGamePhase<T>, out version);

    public static T? ExtractGameCommand<T>(MultiGameMessage message, out int version) => Versioned(message, ExtractGameCommand<T>, out version);

    public static T? ExtractGameSnack<T>(MultiGameMessage message, out int version) => Versioned(message, ExtractGameSnack<T>, out version);

    /// <summary>A snapshot of the value as JSON. Later changes to the value don't affect it.</summary>
    public static JsonElement ToJson(object? value) => JsonSerializer.SerializeToElement(value, Format);

    /// <summary>Returns the type's default if the JSON doesn't fit it.</summary>
    public static T? FromJson<T>(JsonElement json)
    {
        try
        {
            return json.ValueKind == JsonValueKind.Undefined ? default : json.Deserialize<T>(Format);
        }
        catch (Exception error) when (error is JsonException or FormatException)
        {
            return default;
        }
    }

    private static T? Read<T>(JsonElement? payload) => payload is { ValueKind: JsonValueKind.Object } record ? FromJson<T>(record) : default;

    private static T? Versioned<T>(MultiGameMessage message, Func<MultiGameMessage, T?> extract, out int version)
    {
        version = message.Version;
        return extract(message);
    }
}
