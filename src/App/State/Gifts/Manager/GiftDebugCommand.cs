using System.Text.Json;

namespace Tesmira.Features;

public enum GiftDebugCommandType
{
    ExpireAllGift = 1,
}

/// <summary>A developer's command to the gifts on the devices of all viewers.</summary>
public sealed record GiftDebugCommand(GiftDebugCommandType Type)
{
    public static GiftDebugCommand ExpireAllGift() => new(GiftDebugCommandType.ExpireAllGift);

    /// <summary>Null for a text that is no command.</summary>
    public static GiftDebugCommand? FromJson(string? json)
    {
        try
        {
            return string.IsNullOrEmpty(json) ? null : JsonSerializer.Deserialize<GiftDebugCommand>(json, JsonSerializerOptions.Web);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    public string ToJson() => JsonSerializer.Serialize(this, JsonSerializerOptions.Web);
}
