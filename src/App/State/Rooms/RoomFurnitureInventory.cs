/*
 * Wraps the server's reply, whose items at first have just an id and a count. ApplyMaster or
 * ApplyMasterAsCompleteInventory then replaces the item list through Join, which gives each item
 * its catalogue entry; the two differ in the rule that sets the count. Until then items have no
 * icon and a MaxPlaceableCount of 0. Placements and rooms stay as the reply gave them.
 */
namespace Tesmira.Features;

/// <summary>What a user owns, their rooms, and what stands in the current one.</summary>
public sealed class RoomFurnitureInventory(Api.RoomFurnitureInventoryListResponse reply)
{
    /// <summary>
    /// Limits on placing still hold, since MaxPlaceableCount takes the smaller of this and the
    /// piece's PlacementLimit.
    /// </summary>
    private const int DebugCount = 100;

    public IReadOnlyList<RoomFurnitureInventoryItemModel> InventoryItemList { get; private set; } =
    [.. reply.Items.Select(static item => new RoomFurnitureInventoryItemModel(item.FurnitureId, item.Count))];
    public IReadOnlyList<RoomFurniturePlacementModel> PlacementList { get; } = RoomFurniturePlacementModel.FromList(reply.Placements);
    public string CurrentRoomId => reply.CurrentRoomId;
    public IReadOnlyList<Api.Room> Rooms => reply.Rooms;
    public int MaxRoomCount => (int)reply.MaxRooms;

    /// <summary>
    /// Compares ids and counts in list order, so the same items in another order are unequal. If
    /// either inventory is null the result is false, even when both are.
    /// </summary>
    public static bool IsInventoryItemSequentialEqual(RoomFurnitureInventory? a, RoomFurnitureInventory? b) =>
        a is not null && b is not null && a.Counts.SequenceEqual(b.Counts);

    private IEnumerable<(long, long)> Counts => InventoryItemList.Select(static item => (item.FurnitureId, item.Count));

    /// <summary>Brings the items into the catalogue's order, adds what is free, and drops what the catalogue does not know.</summary>
    public void ApplyMaster(IEnumerable<RoomFurnitureModel> masterFurnitureList) =>
        Join(masterFurnitureList, static (furniture, owned) => owned ?? (IsFree(furniture) ? furniture.CountForFree : null));

    /// <summary>For developers: pretends that the user owns nearly everything.</summary>
    public void ApplyMasterAsCompleteInventory(IEnumerable<RoomFurnitureModel> masterFurnitureList, bool ignoreExternalUse, bool includeNoIcon) =>
        Join(
            masterFurnitureList,
            (furniture, owned) =>
                owned is not null ? DebugCount
                : furniture.IconUrl == "" && !includeNoIcon ? null
                : IsFree(furniture) ? furniture.CountForFree
                : furniture.ExternalUse || ignoreExternalUse ? DebugCount
                : null
        );

    public string ToDebugString() =>
        $"{RoomFurnitureInventoryItemModel.GetDebugStringFromList(InventoryItemList)}\n{RoomFurniturePlacementModel.GetDebugStringFromList(PlacementList)}";

    private static bool IsFree(RoomFurnitureModel furniture) => furniture.DistributionType == RoomFurnitureDistributionType.Free;

    /// <summary>
    /// Walks the catalogue, so its order and its pieces decide the result. countOf gets the owned
    /// count, or null if the piece isn't owned, and returns null to leave it out. An owned count of
    /// 0 isn't null, so ApplyMaster keeps it instead of using CountForFree. The items are new
    /// objects: PlacedCount and IsInSlot start afresh and must be set after the join.
    /// </summary>
    private void Join(IEnumerable<RoomFurnitureModel> master, Func<RoomFurnitureModel, long?, long?> countOf)
    {
        // A lookup accepts repeated ids, of which the first counts below, and gives an empty
        // sequence for an unknown id.
        var owned = InventoryItemList.ToLookup(static item => item.FurnitureId);
        InventoryItemList =
        [
            .. from furniture in master
            let count = countOf(furniture, owned[furniture.FurnitureId].FirstOrDefault()?.Count)
            where count is not null
            select new RoomFurnitureInventoryItemModel(furniture.FurnitureId, count.Value, furniture),
        ];
    }
}

/// <param name="furniture">Null until the catalogue is applied.</param>
public sealed class RoomFurnitureInventoryItemModel(long furnitureId, long count, RoomFurnitureModel? furniture = null)
{
    public long FurnitureId => furnitureId;
    public long Count => count;
    public RoomFurnitureModel? Furniture => furniture;
    public string IconUrl => furniture?.IconUrl ?? "";
    public long CategoryId => furniture?.CategoryId ?? RoomFurnitureModel.InvalidCategoryId;
    /// <summary>
    /// Owning 5 of a piece with a limit of 3 gives 3; with 2 of them placed, PlaceableCount is 1.
    /// </summary>
    public long MaxPlaceableCount => Math.Min(count, furniture?.PlacementLimit ?? 0);

    /// <summary>How many stand in the room that is shown.</summary>
    public long PlacedCount { get; set; }

    /// <summary>Whether it is the wallpaper, floor, window or sky of the room that is shown.</summary>
    public bool IsInSlot { get; set; }
    public long PlaceableCount => MaxPlaceableCount - PlacedCount;

    public static string GetDebugStringFromList(IReadOnlyList<RoomFurnitureInventoryItemModel> items) =>
        string.Join('\n', items.Select(static item => item.ToDebugString()).Prepend($"inventory item count={items.Count}"));

    public string ToDebugString() => $"id={furnitureId} count={count} {furniture?.Name} {furniture?.DistributionType}";
}
