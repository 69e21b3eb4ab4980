using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>A saved look as it travels and as it is kept. Whoever reads it later can rely on its fields.</summary>
public sealed record Look(
    int Id,
    string BaseBody,
    IReadOnlyList<WornItem> PartsSets,
    string? Name = "",
    string? Skincolor = "",
    [property: JsonPropertyName("skinHexColor1")] string? SkinHexColor1 = "",
    [property: JsonPropertyName("skinHexColor2")] string? SkinHexColor2 = "",
    [property: JsonPropertyName("skinHexColor3")] string? SkinHexColor3 = "",
    decimal Bustsize = 0,
    decimal Tall = 0
)
{
    public JsonNode ToJson() => JsonSerializer.SerializeToNode(this, Calls.Format)!;
}

/// <summary>An item of a look, with its colours and how the user moved it.</summary>
public sealed record WornItem(
    int Id,
    string? Texture = "",
    string? Color1 = "",
    string? Color2 = "",
    string? Color3 = "",
    string? GestureEmoteIndex = "",
    decimal Scale = 0,
    decimal PositionX = 0,
    decimal PositionY = 0,
    decimal PositionZ = 0,
    decimal RotationX = 0,
    decimal RotationY = 0,
    decimal RotationZ = 0
);
