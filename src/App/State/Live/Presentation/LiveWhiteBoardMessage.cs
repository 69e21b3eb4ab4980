using System.Text.Json;

namespace Tesmira.Features;

/// <summary>The whiteboard, as it is sent and stored.</summary>
/// <param name="Pos">Where it stands in the overlay.</param>
/// <param name="Mes">What is written on it.</param>
/// <param name="HideMessage">The board is closed.</param>
public sealed record LiveWhiteBoardMessage(Vector2 Pos = default, string Mes = "", bool HideMessage = false)
{
    private static readonly JsonSerializerOptions Format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        IncludeFields = true,
        RespectNullableAnnotations = true,
    };

    /// <summary>Null for text that is not a valid whiteboard.</summary>
    public static LiveWhiteBoardMessage? FromJson(string json)
    {
        try
        {
            return JsonSerializer.Deserialize<LiveWhiteBoardMessage>(json, Format) is { } board && float.IsFinite(board.Pos.LengthSquared())
                ? board
                : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    public string ToJson() => JsonSerializer.Serialize(this, Format);

    public override string ToString() => $"pos:{Pos} message:{Mes} hideMessage:{HideMessage}";
}
