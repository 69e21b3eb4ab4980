using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>A saved look in the form in which it is sent and stored. Every stored look has all of these fields.</summary>
/// <param name="Id">Its place in the user's list.</param>
/// <param name="Key">Tells it from the user's others for good. Null only from programs that don't know it.</param>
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
    decimal Tall = 0,
    string? Key = null
)
{
    private const int MaxNameLength = 100;
    private const int MaxItems = 200;

    /// <summary>Equal for looks that nobody can tell apart in a picture.</summary>
    [JsonIgnore]
    public string Figure =>
        (this with { Id = 0, Key = null, Name = null, PartsSets = [.. PartsSets.Where(static item => string.IsNullOrEmpty(item.GestureEmoteIndex))] })
            .ToJson()
            .ToJsonString();

    /// <summary>Whether it is small and sane enough to be sent to everybody who sees its wearer.</summary>
    public bool IsWithinBounds() =>
        Name is not { Length: > MaxNameLength }
        && PartsSets.Count <= MaxItems
        && AreWords(Key, Skincolor, SkinHexColor1, SkinHexColor2, SkinHexColor3)
        && AreWithin(10, Bustsize, Tall)
        && PartsSets.All(item =>
            AreWords(item.Texture, item.Color1, item.Color2, item.Color3, item.GestureEmoteIndex)
            && AreWithin(1000, item.Scale, item.PositionX, item.PositionY, item.PositionZ, item.RotationX, item.RotationY, item.RotationZ)
        );

    /// <summary>Texture numbers, colours such as "#bcabf2", and positions in the circle of emotes.</summary>
    private static bool AreWords(params string?[] words) =>
        words.All(word =>
            word is null || (word.Length <= 32 && word.All(character => char.IsAsciiLetterOrDigit(character) || character is '#' or '-'))
        );

    private static bool AreWithin(decimal max, params decimal[] numbers) => numbers.All(number => Math.Abs(number) <= max);

    public JsonNode ToJson() => JsonSerializer.SerializeToNode(this, Calls.Format)!;

    public Api.UserAvatar ToProtobuf() =>
        new()
        {
            Id = Id,
            Name = Name ?? "",
            BaseBody = BaseBody,
            SkinColor = Skincolor ?? "",
            SkinHexColor1 = SkinHexColor1 ?? "",
            SkinHexColor2 = SkinHexColor2 ?? "",
            SkinHexColor3 = SkinHexColor3 ?? "",
            BustSize = (float)Bustsize,
            Tall = (float)Tall,
            PartsSets =
            {
                PartsSets.Select(item => new Api.UserAvatar.Types.UserAvatarPartsSet
                {
                    Id = item.Id,
                    Texture = item.Texture ?? "",
                    Color1 = item.Color1 ?? "",
                    Color2 = item.Color2 ?? "",
                    Color3 = item.Color3 ?? "",
                    GestureEmoteIndex = item.GestureEmoteIndex ?? "",
                    Scale = (float)item.Scale,
                    PositionX = (float)item.PositionX,
                    PositionY = (float)item.PositionY,
                    PositionZ = (float)item.PositionZ,
                    RotationX = (float)item.RotationX,
                    RotationY = (float)item.RotationY,
                    RotationZ = (float)item.RotationZ,
                }),
            },
        };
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
