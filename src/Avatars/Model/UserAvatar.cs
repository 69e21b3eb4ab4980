using System.Text.Json.Serialization;

namespace Tesmira.Avatars;

/// <summary>A saved look of a user.</summary>
public sealed record UserAvatar
{
    public UserAvatar() { }

    public UserAvatar(Api.UserAvatar message)
    {
        Id = (int)message.Id;
        Name = message.Name;
        BaseBody = message.BaseBody;
        SkinColor = message.SkinColor;
        SkinHexColor1 = message.SkinHexColor1;
        SkinHexColor2 = message.SkinHexColor2;
        SkinHexColor3 = message.SkinHexColor3;
        BustSize = message.BustSize;
        Tall = message.Tall;
        PartsSets = [.. message.PartsSets.Select(item => new UserAvatarPartsSet(item))];
    }

    /// <summary>The look's place in the user's list.</summary>
    [JsonPropertyName("id")]
    public int Id { get; init; }

    /// <summary>Tells the look from the user's others for good, also when it moves up in the list. Empty for the looks of others.</summary>
    [JsonPropertyName("key")]
    public string Key { get; init; } = "";

    [JsonPropertyName("name")]
    public string? Name { get; set; } = "";

    /// <summary>"F001" or "M001".</summary>
    [JsonPropertyName("base_body")]
    public string? BaseBody { get; set; } = "";

    /// <summary>"0001" to "0010".</summary>
    [JsonPropertyName("skincolor")]
    public string? SkinColor { get; init; } = "";

    /// <summary>This and the next two: a skin colour of the user's own, from shadow to light.</summary>
    [JsonPropertyName("skinHexColor1")]
    public string? SkinHexColor1 { get; init; } = "";

    [JsonPropertyName("skinHexColor2")]
    public string? SkinHexColor2 { get; init; } = "";

    [JsonPropertyName("skinHexColor3")]
    public string? SkinHexColor3 { get; init; } = "";

    [JsonPropertyName("bustsize")]
    public float BustSize { get; init; }

    [JsonPropertyName("tall")]
    public float Tall { get; init; }

    [JsonPropertyName("parts_sets")]
    public List<UserAvatarPartsSet> PartsSets { get; init; } = [];

    [JsonIgnore]
    public SelectColor Skin => new("", SkinColor ?? "", SkinHexColor1 ?? "", SkinHexColor2 ?? "", SkinHexColor3 ?? "");

    public static string NewKey() => $"{Guid.NewGuid():N}";

    public Api.UserAvatar ToProtobuf()
    {
        var message = new Api.UserAvatar
        {
            Id = Id,
            Name = Name ?? "",
            BaseBody = BaseBody ?? "",
            SkinColor = SkinColor ?? "",
            SkinHexColor1 = SkinHexColor1 ?? "",
            SkinHexColor2 = SkinHexColor2 ?? "",
            SkinHexColor3 = SkinHexColor3 ?? "",
            BustSize = BustSize,
            Tall = Tall,
        };
        message.PartsSets.Add(PartsSets.Select(item => item.ToProtobuf()));
        return message;
    }
}
