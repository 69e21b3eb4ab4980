/*
 * Carries one worn item between the JSON form, whose names the attributes fix, and the protobuf
 * message. The message constructor reads a message and ToProtobuf builds one from the same
 * thirteen values, so a new field must go into both. Color and AdjustedTransform are views
 * computed from these values on each read.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Avatars;

/// <summary>An item that is worn in a saved look, as the servers keep it.</summary>
public sealed record UserAvatarPartsSet
{
    /// <summary>
    /// System.Text.Json creates the item through this constructor and then sets the properties; it
    /// could not bind the message constructor's parameter to any of them.
    /// </summary>
    public UserAvatarPartsSet() { }

    public UserAvatarPartsSet(Api.UserAvatar.Types.UserAvatarPartsSet message)
    {
        // Narrows to int, while ToProtobuf widens again without a cast, so only ids in the int
        // range come back unchanged.
        Id = (int)message.Id;
        Texture = message.Texture;
        Color1 = message.Color1;
        Color2 = message.Color2;
        Color3 = message.Color3;
        GestureEmoteIndex = message.GestureEmoteIndex;
        Scale = message.Scale;
        PositionX = message.PositionX;
        PositionY = message.PositionY;
        PositionZ = message.PositionZ;
        RotationX = message.RotationX;
        RotationY = message.RotationY;
        RotationZ = message.RotationZ;
    }

    [JsonPropertyName("id")]
    public int Id { get; init; }

    /// <summary>The chosen colour, "0001" for the first.</summary>
    [JsonPropertyName("texture")]
    public string? Texture { get; set; } = "";

    [JsonPropertyName("color1")]
    public string? Color1 { get; init; } = "";

    [JsonPropertyName("color2")]
    public string? Color2 { get; init; } = "";

    [JsonPropertyName("color3")]
    public string? Color3 { get; init; } = "";

    /// <summary>The item's place in the circle of emotes, "0" to "3", or an empty text.</summary>
    [JsonPropertyName("gesture_emote_index")]
    public string? GestureEmoteIndex { get; init; } = "";

    /// <summary>
    /// Has no initial value, so JSON without it gives 0, not 1.
    /// </summary>
    [JsonPropertyName("scale")]
    public float Scale { get; init; }

    [JsonPropertyName("position_x")]
    public float PositionX { get; init; }

    [JsonPropertyName("position_y")]
    public float PositionY { get; init; }

    [JsonPropertyName("position_z")]
    public float PositionZ { get; init; }

    [JsonPropertyName("rotation_x")]
    public float RotationX { get; init; }

    [JsonPropertyName("rotation_y")]
    public float RotationY { get; init; }

    [JsonPropertyName("rotation_z")]
    public float RotationZ { get; init; }

    [JsonIgnore]
    public SelectColor Color => new("", Texture ?? "", Color1 ?? "", Color2 ?? "", Color3 ?? "");

    /// <summary>
    /// A new object on each read, keyed by this item's Id; changing it leaves the item as it was.
    /// </summary>
    [JsonIgnore]
    public AdjustedTransform AdjustedTransform =>
        new()
        {
            PartsSetId = Id,
            Scale = Scale,
            PositionX = PositionX,
            PositionY = PositionY,
            PositionZ = PositionZ,
            RotationX = RotationX,
            RotationY = RotationY,
            RotationZ = RotationZ,
        };

    /// <summary>
    /// Protobuf's string setters throw on null, which JSON can put into these properties. A null
    /// therefore comes back as an empty text after a round trip.
    /// </summary>
    public Api.UserAvatar.Types.UserAvatarPartsSet ToProtobuf() =>
        new()
        {
            Id = Id,
            Texture = Texture ?? "",
            Color1 = Color1 ?? "",
            Color2 = Color2 ?? "",
            Color3 = Color3 ?? "",
            GestureEmoteIndex = GestureEmoteIndex ?? "",
            Scale = Scale,
            PositionX = PositionX,
            PositionY = PositionY,
            PositionZ = PositionZ,
            RotationX = RotationX,
            RotationY = RotationY,
            RotationZ = RotationZ,
        };
}
