using System.Text.Json.Serialization;

namespace Tesmira.Worlds;

/// <summary>What the owner's device sends to everybody in the room: all changes since the last save.</summary>
/// <param name="SharedTime">Identifies that save. A device that has another one reads the room from the server first.</param>
/// <param name="DirtyTime">Identifies the last change.</param>
public sealed record RoomFurnitureShareEntity(
    float SharedTime,
    float DirtyTime,
    RoomEnvironmentSaveData? Wall,
    RoomEnvironmentSaveData? Carpet,
    RoomEnvironmentSaveData? Environment,
    RoomEnvironmentSaveData? Window,
    RoomEnvironmentSaveData? Garden,
    RoomFurnitureShareData?[]? RoomItemsShareData,
    int[]? DeletedInstanceIds
);

public sealed record RoomEnvironmentSaveData(long FurnitureId);

/// <summary>One piece, with the mode that it has now, whether or not that is saved.</summary>
public sealed record RoomFurnitureShareData(
    int InstanceId,
    long FurnitureId,
    long X,
    long Y,
    long Z,
    long PlacePattern,
    long BuildMode,
    long Mode,
    long ParentInstanceId
)
{
    public static RoomFurnitureShareData Of(RoomFurniture piece)
    {
        var point = piece.CurrentRoomItemPoint.GetPointAsLongArray();
        return new(
            piece.InstanceId,
            piece.FurnitureId,
            point[0],
            point[1],
            point[2],
            (long)piece.CurrentRoomItemPoint.CurrentPlacementDirection,
            (long)piece.Surface,
            piece.Mode,
            piece.ParentInstanceId
        );
    }

    public static RoomFurnitureShareData Of(RoomFurniturePlacementModel saved) =>
        new(
            (int)saved.InstanceId,
            saved.FurnitureId,
            saved.PositionX,
            saved.PositionY,
            saved.PositionZ,
            saved.Direction,
            saved.Location,
            saved.Mode,
            saved.ParentInstanceId
        );

    public RoomFurniturePlacementModel ToPlacement() => new(FurnitureId, X, Y, Z, PlacePattern, BuildMode, InstanceId, Mode, ParentInstanceId);
}

/// <summary>A visitor asks the owner to set a piece's mode.</summary>
/// <param name="Version">Counts up, so that two touches with the same mode differ.</param>
public readonly record struct TouchedFurniture(
    [property: JsonPropertyName("InstanceId")] int InstanceId,
    [property: JsonPropertyName("Mode")] int Mode,
    [property: JsonPropertyName("Version")] int Version
);
