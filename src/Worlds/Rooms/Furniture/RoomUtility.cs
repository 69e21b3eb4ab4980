/*
 * Holds the room's measurements and the geometry for placing furniture in it. The camera mode
 * selects the surface, whose pattern tells which two coordinates of a 3D position count; the sums
 * are done in 2D, and WithEffectivePosition puts the result back while keeping the third
 * coordinate. GetRange gives the bounds for a piece's centre, and ClampTargetPosition and
 * SearchEmptyPosition build on it. The search also uses Snap and asks the placed furniture which
 * spots are taken. No state is kept here, and a position found is only returned, so the caller has
 * to apply it.
 */
namespace Tesmira.Worlds;

public enum PlacementType
{
    FurnitureFloor,
    FurnitureWall,
    /// <summary>
    /// Like Floor, WallWindowFrame, Environment and Garden, this is a slot of the room itself with
    /// a default in RoomSettings; the three Furniture values have no default there.
    /// </summary>
    WallPaper,
    Floor,
    WallWindowFrame,
    Environment,
    Garden,
    FurnitureCeiling,
}

/// <summary>The two axes that a surface spans.</summary>
public enum PlaceLocationPattern
{
    XZ,
    XY,
    YZ,
}

public static class RoomSettings
{
    public const float GridSize = 0.25f;
    public const float GridSizePutOn = 0.125f;

    /// <summary>Saved positions are in centimetres.</summary>
    public const float PositionCoefficient = 100;
    public const float MoveThresholdXZ = 0.15f;
    public const float MoveThresholdOther = 0.075f;
    public const float MoveThresholdPutOn = 0.05f;
    public const int GridSizeX = 20;
    public const int GridSizeY = 20;
    public const int GridSizeZ = 32;
    public const float StackableMaxY = 4;
    public const long DefaultWindow = 49;
    public const long DefaultCarpet = 45;
    public const long DefaultWallPaper = 47;
    public const long DefaultEnvironment = 111;
    public const long DefaultGarden = 110;
    public const int MaxFurnitureCount = 200;
    /// <summary>
    /// 20 cells of 0.25 m, halved, make 2.5 m, so X runs from -2.5 to 2.5. Height is not halved,
    /// because Y starts at 0 and ends at 5.
    /// </summary>
    public const float HalfWidth = GridSizeX * GridSize / 2;
    public const float Height = GridSizeY * GridSize;
    public const float HalfDepth = GridSizeZ * GridSize / 2;

    /// <summary>What colliders of furniture are on.</summary>
    public const uint FurnitureLayers = 1u << LayerValue.MultiGameLayer;

    /// <summary>The slots for the parts of the room itself, in the order of a save, each with its default.</summary>
    public static IReadOnlyList<(PlacementType Slot, long FurnitureId)> DefaultEnvironmentFurniture { get; } =
    [
        (PlacementType.WallPaper, DefaultWallPaper),
        (PlacementType.Floor, DefaultCarpet),
        (PlacementType.Environment, DefaultEnvironment),
        (PlacementType.WallWindowFrame, DefaultWindow),
        (PlacementType.Garden, DefaultGarden),
    ];

    /// <summary>
    /// Has to stay below DefaultEnvironmentFurniture: static initializers run in the order of the
    /// text, and the list would still be null if this came first.
    /// </summary>
    public static IReadOnlySet<long> DefaultFurnitureIdSet { get; } = DefaultEnvironmentFurniture.Select(static slot => slot.FurnitureId).ToHashSet();
}

/// <summary>The geometry of placing: surfaces, the grid, and the room's bounds.</summary>
public static class RoomUtility
{
    private const float Cell = RoomSettings.GridSize;

    /// <summary>
    /// Pads the id with zeros to seven digits, so 49 gives RF0000049; a longer id keeps its digits.
    /// </summary>
    public static string GetFurnitureResourcesName(long furnitureId) => $"RF{furnitureId:0000000}";

    public static Vector3 ConvertLongToVector3(long x, long y, long z) => new Vector3(x, y, z) / RoomSettings.PositionCoefficient;

    public static PlaceLocationPattern GetPlaceLocationPatternByBuildMode(RoomCameraMode mode) =>
        mode switch
        {
            RoomCameraMode.Floor => PlaceLocationPattern.XZ,
            RoomCameraMode.LeftWall or RoomCameraMode.RightWall => PlaceLocationPattern.YZ,
            _ => PlaceLocationPattern.XY,
        };

    /// <summary>
    /// The check with IsDefined keeps a number that is no camera mode from passing as a wall.
    /// </summary>
    public static RoomFurnitureCategoryGroup GetCategoryGroupByCameraMode(RoomCameraMode mode) =>
        mode switch
        {
            RoomCameraMode.Floor => RoomFurnitureCategoryGroup.Floor,
            RoomCameraMode.Ceiling => RoomFurnitureCategoryGroup.Ceiling,
            _ => Enum.IsDefined(mode) ? RoomFurnitureCategoryGroup.Wall : RoomFurnitureCategoryGroup.Undefined,
        };

    /// <summary>
    /// Not a full inverse of GetCategoryGroupByCameraMode: the left wall gives Wall, and Wall leads
    /// back to the front wall. Undefined ends at the floor.
    /// </summary>
    public static RoomCameraMode GetCameraModeByCategoryGroup(RoomFurnitureCategoryGroup group) =>
        group switch
        {
            RoomFurnitureCategoryGroup.Ceiling => RoomCameraMode.Ceiling,
            RoomFurnitureCategoryGroup.Wall => RoomCameraMode.FrontWall,
            _ => RoomCameraMode.Floor,
        };

    /// <summary>
    /// Steps from the left wall over the front wall to the right one and stays there, without
    /// wrapping round. From a mode outside this row, such as Floor, it goes straight to the right
    /// wall.
    /// </summary>
    public static RoomCameraMode GetNextBuildMode(RoomCameraMode mode) =>
        mode == RoomCameraMode.LeftWall ? RoomCameraMode.FrontWall : RoomCameraMode.RightWall;

    public static RoomCameraMode GetPrevBuildMode(RoomCameraMode mode) =>
        mode == RoomCameraMode.RightWall ? RoomCameraMode.FrontWall : RoomCameraMode.LeftWall;

    public static PlacementDirection GetDefaultPlacePattern(RoomCameraMode mode) =>
        mode switch
        {
            RoomCameraMode.RightWall => PlacementDirection.Right,
            RoomCameraMode.LeftWall => PlacementDirection.Left,
            _ => PlacementDirection.Up,
        };

    /// <summary>
    /// Compares two conditions, so it holds when both or neither are true: floor furniture goes
    /// with the floor mode, and every other type with every other mode.
    /// </summary>
    public static bool IsPlaceableItem(PlacementType type, RoomCameraMode mode) =>
        type == PlacementType.FurnitureFloor == (mode == RoomCameraMode.Floor);

    /// <summary>
    /// On a side wall the result's X holds the height and its Y the depth; WithEffectivePosition
    /// relies on the same order to undo this.
    /// </summary>
    public static Vector2 ConvertEffectivePosition(Vector3 pos, PlaceLocationPattern pattern) =>
        pattern switch
        {
            PlaceLocationPattern.XZ => new(pos.X, pos.Z),
            PlaceLocationPattern.XY => new(pos.X, pos.Y),
            _ => new(pos.Y, pos.Z),
        };

    /// <summary>The position with its two coordinates on the surface replaced.</summary>
    public static Vector3 WithEffectivePosition(Vector3 pos, Vector2 onSurface, PlaceLocationPattern pattern) =>
        pattern switch
        {
            PlaceLocationPattern.XZ => new(onSurface.X, pos.Y, onSurface.Y),
            PlaceLocationPattern.XY => new(onSurface.X, onSurface.Y, pos.Z),
            _ => new(pos.X, onSurface.X, onSurface.Y),
        };

    /// <summary>The axis that a surface does not span.</summary>
    public static Vector3 AxisOf(RoomCameraMode mode) => WithEffectivePosition(Vector3.One, Vector2.Zero, GetPlaceLocationPatternByBuildMode(mode));

    /// <summary>Where a ray meets the plane through <paramref name="point"/> that is parallel to the surface.</summary>
    public static Vector3? Intersect(Ray ray, Vector3 point, RoomCameraMode mode) =>
        Vector3.Dot(point - ray.Origin, AxisOf(mode)) / Vector3.Dot(ray.Direction, AxisOf(mode)) is > 0 and < float.PositiveInfinity and var distance
            ? ray.At(distance)
            : null;

    /// <summary>The range of a piece's centre on a surface.</summary>
    public static (Vector2 Min, Vector2 Max) GetRange(RoomCameraMode mode, Vector3 itemScale)
    {
        // The scale counts cells, so this is half the size in metres. For 2 x 2 x 2 cells it is
        // 0.25 on each axis, which gives X from -2.25 to 2.25 and Z from -3.75 to 3.5: the far end
        // in Z is one cell shorter.
        var half = itemScale * Cell / 2;
        var pattern = GetPlaceLocationPatternByBuildMode(mode);
        var min = new Vector3(half.X - RoomSettings.HalfWidth, (itemScale.Y - 1) * Cell, half.Z - RoomSettings.HalfDepth);
        var max = new Vector3(RoomSettings.HalfWidth, RoomSettings.Height, RoomSettings.HalfDepth - Cell) - half;
        return (ConvertEffectivePosition(min, pattern), ConvertEffectivePosition(max, pattern));
    }

    /// <summary>
    /// Positions on the back wall and the ceiling come back unchanged. Elsewhere the upper bound is
    /// applied last, so it wins if a piece is too large for the room and min exceeds max.
    /// </summary>
    public static Vector2 ClampTargetPosition(Vector2 target, RoomCameraMode mode, Vector3 itemScale) =>
        mode is not (RoomCameraMode.BackWall or RoomCameraMode.Ceiling) && GetRange(mode, itemScale) is var (min, max)
            ? Vector2.Min(Vector2.Max(target, min), max)
            : target;

    /// <summary>
    /// The remainder has the sign of the coordinate, so points move towards zero: with a grid of
    /// 0.25, 0.3 becomes 0.25 and -0.3 becomes -0.25.
    /// </summary>
    public static Vector2 Snap(Vector2 point, float gridSize) => new(point.X - point.X % gridSize, point.Y - point.Y % gridSize);

    /// <summary>A dragged piece follows only along the axes on which the pointer has clearly moved away, and then jumps to the grid.</summary>
    public static Vector2 GetClosestItemPosition(Vector2 currentPosition, Vector2 clickedPosition, float threshold, float gridSize)
    {
        var offset = clickedPosition - currentPosition;
        var snapped = Snap(clickedPosition, gridSize);
        var distance = offset.Length();
        // Each axis is decided separately. With a grid of 0.25 and a threshold of 0.15, a straight
        // drag must exceed 0.2: from 0.25 to 0.1 the piece stays, since 0.15 is less than 0.1 +
        // 0.15, but at 0.03 it jumps to 0. In a slanted drag the smaller part must also be at
        // least 0.3 of the distance.
        return new(Follows(offset.X, offset.Y) ? snapped.X : currentPosition.X, Follows(offset.Y, offset.X) ? snapped.Y : currentPosition.Y);

        bool Follows(float along, float across) =>
            (MathF.Abs(along) > MathF.Abs(across) || MathF.Abs(along) >= 0.3f * distance)
            && distance > MathF.Abs(MathF.Abs(along) - gridSize) + threshold;
    }

    /// <summary>The piece's current position if that is free, else the nearest free one on the grid; null if there is none.</summary>
    /// <param name="keptFree">Stays free as long as there is a place beside it.</param>
    /// <param name="gap">In metres to the other pieces, as long as there is such a place.</param>
    public static Vector3? SearchEmptyPosition(
        RoomFurniture furniture,
        RoomPlacedFurnitureEntity placed,
        (Vector3 Center, Vector2 Size)? keptFree = null,
        float gap = 0
    )
    {
        var point = furniture.CurrentRoomItemPoint;
        var origin = point.GetPointAsVector2();
        var (min, max) = GetRange(point.PlacedRoomCameraMode, point.TurnedScale);
        if (IsFree(origin))
            return point.Position;
        Vector2? best = null;
        // Tries the whole range cell by cell. The start may lie off the grid, hence Snap, which
        // can yield a spot twice; the strict comparison then skips the repeat and lets the first
        // of equally near spots win. The distance is compared before IsFree, so only nearer spots
        // are checked against the furniture.
        for (var a = min.X; a <= max.X; a += Cell)
        for (var b = min.Y; b <= max.Y; b += Cell)
            if (
                Snap(new(a, b), Cell) is var spot
                && (best is null || Vector2.DistanceSquared(spot, origin) < Vector2.DistanceSquared(best.Value, origin))
                && IsFree(spot)
            )
                best = spot;
        // Searches once more without the two wishes, starting again with the current position.
        // Both are then at their defaults, so this cannot recurse a second time.
        if (best is null && (keptFree is not null || gap > 0))
            return SearchEmptyPosition(furniture, placed);
        return best is null
            ? null
            : WithEffectivePosition(point.Position, best.Value, GetPlaceLocationPatternByBuildMode(point.PlacedRoomCameraMode));

        // The gap widens only the rectangle that is compared with other pieces; the area to keep
        // free is tested against the piece's real size.
        bool IsFree(Vector2 spot) =>
            placed.GetAlreadyPlacedFurniture(WithGap(point.GetCameraPlaneRect(spot)), furniture) == null
            && !IsKeptFree(point.GetCameraPlaneRect(spot));

        Rect WithGap(Rect rect) => new(rect.X - gap, rect.Y - gap, rect.Width + 2 * gap, rect.Height + 2 * gap);

        bool IsKeptFree(Rect rect)
        {
            if (keptFree is not var (center, size))
                return false;
            var pattern = GetPlaceLocationPatternByBuildMode(point.PlacedRoomCameraMode);
            var distance = Vector2.Abs(rect.Center - point.GetCameraPlaneRect(ConvertEffectivePosition(center, pattern)).Center);
            var reach = (rect.Size + size) / 2;
            // The rectangles overlap only if their centres are nearer than half of both sizes on
            // both axes, so one that just touches the area is allowed.
            return distance.X < reach.X && distance.Y < reach.Y;
        }
    }
}
