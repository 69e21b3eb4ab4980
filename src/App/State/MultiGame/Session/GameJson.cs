using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>JSON as the game servers write it: names such as "fish_shadow_id", read in any letter case.</summary>
public static class GameJson
{
    public static readonly JsonSerializerOptions Format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.SnakeCaseLower,
        PropertyNameCaseInsensitive = true,
        NumberHandling = JsonNumberHandling.AllowReadingFromString,
    };
}
