namespace Tesmira.Features;

/// <summary>One piece of furniture as it is saved. Wallpaper, carpet, view, window and garden have only their id.</summary>
/// <param name="PositionX">This and the next two: in hundredths of a metre.</param>
/// <param name="Direction">In eighths of a turn.</param>
/// <param name="Location">The surface: a <see cref="RoomCameraMode"/>.</param>
/// <param name="ParentInstanceId">The piece that it stands on; 0 for none.</param>
public sealed record RoomFurniturePlacementModel(
    long FurnitureId,
    long PositionX = 0,
    long PositionY = 0,
    long PositionZ = 0,
    long Direction = 0,
    long Location = 0,
    long InstanceId = 0,
    long Mode = 0,
    long ParentInstanceId = 0
)
{
    public static List<RoomFurniturePlacementModel> FromList(IEnumerable<Api.RoomFurniturePlacement>? messages) =>
        [
            .. (messages ?? []).Select(static one => new RoomFurniturePlacementModel(
                one.FurnitureId,
                one.PositionX,
                one.PositionY,
                one.PositionZ,
                one.Direction,
                one.Location,
                one.InstanceId,
                one.Mode,
                one.ParentInstanceId
            )),
        ];

    public static Api.RoomFurniturePlacementsUpdateRequest ToUpdateRequest(IEnumerable<RoomFurniturePlacementModel>? placements, int mediaId)
    {
        var request = new Api.RoomFurniturePlacementsUpdateRequest { Placements = { (placements ?? []).Select(static one => one.ToMessage()) } };
        if (mediaId > 0)
            request.MediaId = mediaId;
        return request;
    }

    public static string GetDebugStringFromList(IReadOnlyList<RoomFurniturePlacementModel> placements) =>
        string.Join('\n', placements.Select(static one => one.ToDebugString()).Prepend($"placements count={placements.Count}"));

    public string ToDebugString() =>
        $"id={FurnitureId} x={PositionX} y={PositionY} z={PositionZ} dir={Direction} lo={Location} mo={Mode} ii={InstanceId}";

    private Api.RoomFurniturePlacement ToMessage() =>
        new()
        {
            FurnitureId = FurnitureId,
            PositionX = PositionX,
            PositionY = PositionY,
            PositionZ = PositionZ,
            Direction = Direction,
            Location = Location,
            Mode = Mode,
            InstanceId = InstanceId,
            ParentInstanceId = ParentInstanceId,
        };
}

/// <summary>A surface of the room, and the build camera that faces it. The front wall is at -Z, the left one at +X.</summary>
public enum RoomCameraMode
{
    Floor,
    BackWall,
    FrontWall,
    LeftWall,
    RightWall,
    Ceiling,
}
