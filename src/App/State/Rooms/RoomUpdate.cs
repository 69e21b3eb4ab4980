namespace Tesmira.Features;

/// <summary>What another program of the same user has changed in a room.</summary>
/// <param name="LimitOf">How many pieces of a kind of furniture may stand in one room.</param>
public sealed record RoomUpdate(
    string RoomId,
    IReadOnlyList<RoomFurniturePlacementModel> Before,
    IReadOnlyList<RoomFurniturePlacementModel> After,
    Func<long, long> LimitOf
)
{
    /// <summary>Adds these changes to the room as it is in this program. A piece that both have changed stays as it is here.</summary>
    public List<RoomFurniturePlacementModel> ApplyTo(IReadOnlyList<RoomFurniturePlacementModel> own)
    {
        var before = Before.Where(IsPiece).ToDictionary(KeyOf);
        var after = After.Where(IsPiece).ToDictionary(KeyOf);
        var added = After.Where(piece => IsPiece(piece) && !before.ContainsKey(KeyOf(piece)) && !own.Contains(piece)).ToList();
        // Both programs give the next free id to a new piece. The one that was saved first keeps it.
        var lastId = own.Concat(After).Max(IdOf);
        var newIds = own.Select(IdOf).Intersect(added.Select(IdOf)).ToDictionary(static id => id, _ => ++lastId);
        var room = MergeSlots([.. own.Where(IsSlot)]);
        foreach (var piece in own.Where(IsPiece))
            if (piece != before.GetValueOrDefault(KeyOf(piece)))
                room.Add(
                    piece with
                    {
                        InstanceId = newIds.GetValueOrDefault(piece.InstanceId, piece.InstanceId),
                        ParentInstanceId = newIds.GetValueOrDefault(piece.ParentInstanceId, piece.ParentInstanceId),
                    }
                );
            else if (after.TryGetValue(KeyOf(piece), out var changed))
                room.Add(changed);
        foreach (var piece in added)
            if (room.Count(other => other.FurnitureId == piece.FurnitureId) < LimitOf(piece.FurnitureId))
                room.Add(piece);
        return room;
    }

    /// <summary>Wallpaper, carpet and so on always stand in the same order. A room that was never saved has none.</summary>
    private List<RoomFurniturePlacementModel> MergeSlots(List<RoomFurniturePlacementModel> own)
    {
        var before = Before.Where(IsSlot).ToList();
        var after = After.Where(IsSlot).ToList();
        return before.Count == own.Count && after.Count == own.Count
            ? [.. own.Select((slot, place) => slot == before[place] ? after[place] : slot)]
            : own;
    }

    private static bool IsSlot(RoomFurniturePlacementModel placement) => placement.InstanceId == 0;

    private static bool IsPiece(RoomFurniturePlacementModel placement) => placement.InstanceId != 0;

    private static long IdOf(RoomFurniturePlacementModel placement) => placement.InstanceId;

    /// <summary>The id of a piece that was put away may be given to another.</summary>
    private static (long, long) KeyOf(RoomFurniturePlacementModel placement) => (placement.InstanceId, placement.FurnitureId);
}
