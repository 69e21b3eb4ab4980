using System.Text.Json;

namespace Tesmira.Features;

/// <summary>A ready-made room: the first one of every user, or a showroom of the furniture gacha.</summary>
public sealed record RoomShowroomPlacements(IReadOnlyList<RoomFurniturePlacementModel> Placements, RoomShowroomParameter? InitialParameter = null)
{
    public static RoomShowroomPlacements CreateBlank() => new([]);

    /// <summary>Null for an invalid text.</summary>
    public static RoomShowroomPlacements? Parse(string json) =>
        RoomJson.Read<RoomShowroomPlacements>(json) is { Placements: not null } room && room.Placements.All(static placement => placement is not null)
            ? room
            : null;
}

/// <summary>How a visit to a ready-made room begins.</summary>
public sealed record RoomShowroomParameter(
    RoomCameraSaveParameter? CameraParameter,
    RoomMyAvatarPositionSaveParameter? AvatarPositionParameter,
    string? RidableItemSyncHint
);

/// <summary>The JSON of rooms: keys in camel case, vectors as objects.</summary>
public static class RoomJson
{
    private static readonly JsonSerializerOptions Format = new(JsonSerializerDefaults.Web) { IncludeFields = true, IgnoreReadOnlyProperties = true };
    private static readonly JsonSerializerOptions Indented = new(Format) { WriteIndented = true };

    public static string Write<T>(T value, bool indented = false) => JsonSerializer.Serialize(value, indented ? Indented : Format);

    /// <summary>Null for an empty or broken text.</summary>
    public static T? Read<T>(string json)
        where T : class
    {
        try
        {
            return json == "" ? null : JsonSerializer.Deserialize<T>(json, Format);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
