namespace Tesmira.Worlds;

/// <summary>All furniture of the shown room, and the rules of what may stand where.</summary>
public sealed class RoomPlacedFurnitureEntity
{
    private readonly Dictionary<int, RoomFurniture> _pieces = [];
    private readonly Dictionary<PlacementType, RoomFurnitureBase> _slots = [];

    // Pieces that are still loading, or cannot be loaded this time. They are saved again as they were.
    private readonly List<RoomFurniturePlacementModel> _missing = [];

    // The same for slots, each of which shows something else meanwhile.
    private readonly Dictionary<PlacementType, long> _missingInSlots = [];
    private readonly HashSet<int> _removedInstanceIds = [];
    private int _currentInstanceId = 1;

    public IReadOnlyCollection<RoomFurniture> Furniture => _pieces.Values;
    public int RoomFurnitureCount => _pieces.Count + _missing.Count;

    /// <summary>The furniture that is saved for the slot; null for an empty one.</summary>
    public long? GetSlotFurnitureId(PlacementType slot) =>
        _missingInSlots.TryGetValue(slot, out var missing) ? missing
        : _slots.TryGetValue(slot, out var held) ? held.FurnitureId
        : null;

    /// <summary>The furniture that the slot shows now, whatever is saved for it.</summary>
    public RoomFurnitureBase? GetShownInSlot(PlacementType slot) => _slots.GetValueOrDefault(slot);

    public bool IsInSlot(long furnitureId) => _slots.Values.Any(furniture => furniture.FurnitureId == furnitureId);

    /// <summary>What filled the slot before is destroyed.</summary>
    public void FillSlot(RoomFurnitureBase furniture)
    {
        if (_slots.Remove(furniture.PlacementType, out var old))
            old.Owner.Destroy();
        _slots[furniture.PlacementType] = furniture;
        _missingInSlots.Remove(furniture.PlacementType);
    }

    public RoomFurniture? GetRoomFurniture(int instanceId) => _pieces.GetValueOrDefault(instanceId);

    public int GetPlacedCountByFurnitureId(long furnitureId) =>
        _pieces.Values.Count(piece => piece.FurnitureId == furnitureId) + _missing.Count(piece => piece.FurnitureId == furnitureId);

    /// <summary>False when the id is taken.</summary>
    /// <param name="instanceId">0 for a new one.</param>
    public bool AddRoomFurniture(RoomFurniture furniture, int instanceId = 0)
    {
        furniture.InstanceId = instanceId != 0 ? instanceId : AllocInstanceId();
        return _pieces.TryAdd(furniture.InstanceId, furniture);
    }

    public bool IsMissing(int instanceId) => _missing.Exists(piece => piece.InstanceId == instanceId);

    /// <summary>Remembers the newest data of a piece until it has loaded.</summary>
    public void KeepMissing(RoomFurniturePlacementModel placement)
    {
        _missing.RemoveAll(piece => piece.InstanceId == placement.InstanceId);
        _missing.Add(placement);
    }

    /// <summary>Returns null if the piece was removed before it had loaded.</summary>
    public RoomFurniturePlacementModel? TakeMissing(int instanceId)
    {
        var found = _missing.Find(piece => piece.InstanceId == instanceId);
        if (found is not null)
            _missing.Remove(found);
        return found;
    }

    public void KeepMissingInSlot(PlacementType slot, long furnitureId) => _missingInSlots[slot] = furnitureId;

    /// <summary>Returns the ids of the pieces, which are not used again before <see cref="ClearRemovedInstanceId"/>.</summary>
    public IReadOnlyList<int> ForgetMissing()
    {
        var ids = _missing.ConvertAll(static piece => (int)piece.InstanceId);
        _removedInstanceIds.UnionWith(ids);
        _missing.Clear();
        _missingInSlots.Clear();
        return ids;
    }

    /// <summary>Its id is not used again before <see cref="ClearRemovedInstanceId"/>.</summary>
    public void RemoveRoomFurniture(RoomFurniture furniture)
    {
        if (!_pieces.Remove(furniture.InstanceId))
            return;
        _removedInstanceIds.Add(furniture.InstanceId);
        foreach (var piece in furniture.PutOnFurnitureList.Append(furniture).ToList())
            piece.SetParentFurniture(null);
        furniture.Owner.Destroy();
    }

    public void ClearRemovedInstanceId() => _removedInstanceIds.Clear();

    /// <summary>Removes all pieces, except those that the next room has too, which are no longer stacked. The slots stay filled.</summary>
    public void ResetAllFurniture(IReadOnlyCollection<RoomFurnitureShareData> next)
    {
        var staying = next.Select(static piece => (piece.InstanceId, piece.FurnitureId, piece.BuildMode)).ToHashSet();
        foreach (var piece in _pieces.Values.ToList())
            if (staying.Contains((piece.InstanceId, piece.FurnitureId, (long)piece.Surface)))
                piece.SetParentFurniture(null);
            else
                RemoveRoomFurniture(piece);
        ForgetMissing();
        ClearRemovedInstanceId();
        _currentInstanceId = 1;
    }

    /// <summary>The piece that stands in the way on that footprint.</summary>
    public RoomFurniture? GetAlreadyPlacedFurniture(Rect targetRect, RoomFurniture myFurniture)
    {
        if (myFurniture is not RoomFurnitureRug)
            foreach (var piece in _pieces.Values)
                if (
                    piece is not RoomFurnitureRug
                    && piece != myFurniture
                    && piece.ParentFurniture == null
                    && piece.Surface == myFurniture.Surface
                    && piece.CurrentRoomItemPoint.IsIncludePosition(targetRect)
                )
                    return piece;
        return null;
    }

    /// <summary>Moves a piece along its surface, and onto what stands there if that can carry it. False where it cannot stay.</summary>
    public bool MoveTo(RoomFurniture furniture, Vector2 target)
    {
        var point = furniture.CurrentRoomItemPoint;
        var rect = point.GetCameraPlaneRect(target);
        var position = RoomUtility.WithEffectivePosition(point.Position, target, RoomUtility.GetPlaceLocationPatternByBuildMode(furniture.Surface));
        var placed = GetAlreadyPlacedFurniture(rect, furniture);
        var height = placed != null && furniture.Surface == RoomCameraMode.Floor ? GetStackHeight(placed, furniture, rect) : null;
        furniture.SetParentFurniture(height is null ? null : placed);
        furniture.MoveTo(furniture.Surface == RoomCameraMode.Floor ? position with { Y = height ?? 0 } : position);
        return placed == null || height is not null;
    }

    /// <summary>The five slots, and then every piece.</summary>
    public List<RoomFurniturePlacementModel> CreateRoomFurnitureSaveEntity() =>
        [
            .. SlotIds().Select(static id => new RoomFurniturePlacementModel(id)),
            .. _pieces.Values.Select(static piece => piece.ConvertToRoomFurniturePlacementModel()),
            .. _missing,
        ];

    public RoomFurnitureShareEntity CreateRoomItemShareEntity(
        float shareTime,
        float dirtyTime,
        IEnumerable<RoomFurnitureShareData> shareData,
        IEnumerable<int> deletedInstanceIds
    )
    {
        var slots = SlotIds().Select(static id => new RoomEnvironmentSaveData(id)).ToArray();
        return new(shareTime, dirtyTime, slots[0], slots[1], slots[2], slots[3], slots[4], [.. shareData], [.. deletedInstanceIds]);
    }

    private static float? GetStackHeight(RoomFurniture placed, RoomFurniture child, Rect rect)
    {
        var top = placed
            .PutOnFurnitureList.Where(other => other != child && other.CurrentRoomItemPoint.IsIncludePosition(rect))
            .Prepend(placed)
            .MaxBy(static piece => piece.CurrentRoomItemPoint.Position.Y)!;
        var height = top.CurrentRoomItemPoint.Position.Y + top.PutOnOffset;
        var childHeight = child.PutOnOffset > 0 ? child.PutOnOffset : child.GetItemScale().Y * RoomSettings.GridSize;
        var ceiling = Math.Min(Math.Min(child.StackableMaxY, RoomSettings.StackableMaxY), RoomSettings.Height - childHeight);
        return child.PutOnFurnitureList.Count == 0 && top.PutOnOffset > 0 && height < ceiling - 0.02f ? height : null;
    }

    private IEnumerable<long> SlotIds() => RoomSettings.DefaultEnvironmentFurniture.Select(slot => GetSlotFurnitureId(slot.Slot) ?? slot.FurnitureId);

    private int AllocInstanceId()
    {
        while (_pieces.ContainsKey(_currentInstanceId) || _removedInstanceIds.Contains(_currentInstanceId) || IsMissing(_currentInstanceId))
            _currentInstanceId++;
        return _currentInstanceId++;
    }
}
