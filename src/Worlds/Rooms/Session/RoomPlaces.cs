namespace Tesmira.Worlds;

/// <summary>Finds where somebody can stand in a furnished room.</summary>
public sealed class RoomPlaces
{
    /// <summary>Nobody gets this high by themselves, also from a table.</summary>
    public const float MaxJumpHeight = 2;

    /// <summary>Whoever stands higher stands on furniture.</summary>
    public const float MaxRugHeight = 0.1f;

    private const float WallClearance = 0.4f;

    /// <summary>With this much room, arms and skirts are free, too.</summary>
    private const float BodyRadius = 0.35f;

    /// <summary>Rugs are too low to be in the way.</summary>
    private const float BodyHeight = 0.6f;

    /// <summary>How many times farther a place counts if it is behind the goal, where the furniture would hide somebody.</summary>
    private const float LossBehind = 4;

    private readonly Collider[] _inTheWay = new Collider[1];

    /// <summary>The free floor nearest to the goal. In a room without any, the lowest piece of furniture, to stand on.</summary>
    public Vector3 FindNear(Vector3 goal, Func<Vector3, bool> isTaken)
    {
        var spots = (
            from x in Enumerable.Range(-RoomSettings.GridSizeX / 2, RoomSettings.GridSizeX + 1)
            from z in Enumerable.Range(-RoomSettings.GridSizeZ / 2, RoomSettings.GridSizeZ + 1)
            let spot = new Vector3(x, 0, z) * RoomSettings.GridSize
            let way = spot - goal
            orderby way.Length() * (way.Z < 0 ? LossBehind : 1)
            select spot
        )
            .Prepend(goal)
            .Where(IsInside)
            .ToList();
        foreach (var spot in spots)
            if (IsFree(spot) && !isTaken(spot))
                return spot;
        return spots.Select(OnTop).MinBy(static spot => spot.Y);
    }

    public static bool IsInside(Vector3 spot) =>
        MathF.Abs(spot.X) < RoomSettings.HalfWidth - WallClearance && MathF.Abs(spot.Z) < RoomSettings.HalfDepth - WallClearance;

    public bool IsFree(Vector3 spot, float radius = BodyRadius) =>
        App.Physics.Overlap(spot + Vector3.UnitY * BodyHeight, radius, _inTheWay, RoomSettings.FurnitureLayers) == 0;

    private static Vector3 OnTop(Vector3 spot) =>
        App.Physics.Cast(new Ray(spot + Vector3.UnitY * MaxJumpHeight, -Vector3.UnitY), out var hit, MaxJumpHeight, RoomSettings.FurnitureLayers)
            ? hit.Point
            : spot;
}
