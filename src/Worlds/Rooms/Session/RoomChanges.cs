namespace Tesmira.Worlds;

/// <summary>What the owner has changed since the last save. Everybody in the room is told at once, the server when the room is saved.</summary>
public sealed class RoomChanges(
    RoomPlacedFurnitureEntity placed,
    RoomFurnisher furnisher,
    RoomSaves saves,
    LiveService liveService,
    RoomService roomService
) : IDisposable
{
    /// <summary>
    /// While the user decorates, the room is saved this long after a change, since the program may be killed. It doesn't wait for a pause: a user may
    /// go on without one, and so does a television.
    /// </summary>
    private static readonly TimeSpan DraftDelay = TimeSpan.FromSeconds(3);

    private readonly CancellationTokenSource _closed = new();
    private readonly Subject<Unit> _changed = new();
    private readonly ReactiveProperty<string> _roomId = new("");

    // What differs from the last save, by instance id.
    private readonly OrderedDictionary<int, RoomFurnitureShareData> _moved = [];
    private readonly List<int> _deleted = [];
    private SynchronizedValue<RoomFurnitureShareEntity?>? _movedRoomItems;
    private Task<bool> _saving = Task.FromResult(true);

    // The times of the last change, of the last one sent to the server, and of the last one that the server has saved.
    private float _dirtyTime;
    private float _sentTime;
    private float _savedTime;

    /// <summary>Set while the shown room may not be the server's current one: then nothing is sent or saved.</summary>
    public bool IsPaused { get; set; }

    /// <summary>The shown room's id; empty before the first. The server's current room may differ, if a second program has changed it.</summary>
    public ReadOnlyReactiveProperty<string> RoomId => _roomId;

    /// <summary>The last state that the owner's device has sent.</summary>
    public ReadOnlyReactiveProperty<RoomFurnitureShareEntity?> OwnerState => _movedRoomItems!.GetReactivePropertyOfHost();

    /// <summary>Whether something is still on its way to the server, or was refused.</summary>
    public bool IsPending => saves.IsPending;

    /// <summary>Whether the last save was refused, or got no answer.</summary>
    public bool HasFailed => saves.HasFailed;

    public void Connect()
    {
        if (_movedRoomItems is not null)
            return;
        _movedRoomItems = new("moved_room_item", isRemained: true);
        _changed.ThrottleLast(DraftDelay).Subscribe(_ => SaveDraft()).RegisterTo(_closed.Token);
        saves
            .ChangedElsewhere.Where(update => update.RoomId == _roomId.Value)
            .Subscribe(update => JoinAsync(update).Forget())
            .RegisterTo(_closed.Token);
    }

    public void Dispose() => _closed.Cancel();

    /// <summary>Shows the current room, as the user left it. The new save time makes visitors load it again.</summary>
    public async Task ShowAsync(RoomFurnitureInventory inventory, CancellationToken cancel)
    {
        var unsaved = saves.FindUnsaved(inventory.CurrentRoomId);
        await ShowAsync(inventory, unsaved ?? inventory.PlacementList, cancel);
        if (unsaved is not null)
            SaveAllAsync().Forget();
    }

    /// <summary>Shows the current room with this furniture instead of its own.</summary>
    public async Task ShowAsync(RoomFurnitureInventory inventory, IReadOnlyList<RoomFurniturePlacementModel> placements, CancellationToken cancel)
    {
        saves.Begin(inventory.CurrentRoomId, inventory.PlacementList);
        _roomId.Value = inventory.CurrentRoomId;
        _moved.Clear();
        _deleted.Clear();
        await furnisher.FurnishAsync(placements, cancel);
        _dirtyTime = NextTime();
        _savedTime = _dirtyTime;
        _sentTime = _dirtyTime;
        _saving = Task.FromResult(true);
        Tell();
    }

    /// <summary>Marks everything in the room as changed, and saves it. Until then visitors get it from this device.</summary>
    public Task<bool> SaveAllAsync()
    {
        foreach (var piece in placed.Furniture)
            _moved[piece.InstanceId] = RoomFurnitureShareData.Of(piece);
        MarkDirty();
        return SaveAsync();
    }

    /// <summary>Records that a piece, and what stands on it, has moved or changed its mode.</summary>
    public void Add(RoomFurniture furniture)
    {
        foreach (var piece in furniture.PutOnFurnitureList.Prepend(furniture))
        {
            _moved.Remove(piece.InstanceId);
            _moved.Add(piece.InstanceId, RoomFurnitureShareData.Of(piece));
        }
        MarkDirty();
    }

    public void Remove(IReadOnlyList<RoomFurniture> pieces)
    {
        foreach (var piece in pieces)
        {
            _moved.Remove(piece.InstanceId);
            _deleted.Add(piece.InstanceId);
            placed.RemoveRoomFurniture(piece);
        }
        MarkDirty();
    }

    /// <summary>Also removes pieces that haven't loaded here, because a visitor may already have them.</summary>
    public void RemoveAll()
    {
        _deleted.AddRange(placed.ForgetMissing());
        Remove([.. placed.Furniture]);
    }

    public void MarkDirty()
    {
        _dirtyTime = NextTime();
        Tell();
        _changed.OnNext(Unit.Default);
    }

    public void Tell()
    {
        if (!IsPaused)
            _movedRoomItems!.SetValue(placed.CreateRoomItemShareEntity(_savedTime, _dirtyTime, _moved.Values, _deleted));
    }

    /// <summary>Returns false if the server doesn't have the room. Continues after the room has closed, so that no change is lost.</summary>
    public Task<bool> SaveAsync()
    {
        // A user who leaves before the room has loaded must not save an empty one.
        if (IsPaused || _roomId.Value == "")
            return Task.FromResult(false);
        if (_sentTime != _dirtyTime || HasFailed)
            _saving = SendAsync();
        return _saving;
    }

    /// <summary>Visitors aren't told about it: they would load the room again each time.</summary>
    private void SaveDraft()
    {
        if (roomService.IsBuildMode.Value && !IsPaused && _roomId.Value != "" && _sentTime != _dirtyTime)
            saves.SaveDraftAsync(MakeSave()).Forget();
    }

    /// <summary>Shows what another program of the user has changed in this room. All is saved again, as one room.</summary>
    private async Task JoinAsync(RoomUpdate update)
    {
        await furnisher.FurnishAsync(update.ApplyTo(placed.CreateRoomFurnitureSaveEntity()), _closed.Token);
        await SaveAllAsync();
    }

    private RoomSave MakeSave() => new(_roomId.Value, placed.CreateRoomFurnitureSaveEntity(), liveService.MediaId.Value);

    private async Task<bool> SendAsync()
    {
        _sentTime = _dirtyTime;
        var changeTime = _dirtyTime;
        if (!await saves.SaveAsync(MakeSave()))
            return false;
        ClearSavedChanges(changeTime);
        return true;
    }

    /// <summary>
    /// Clears the changes after a save, unless there were new ones meanwhile: a new save time would then make visitors rebuild the room, and avatars
    /// that sit there would fall.
    /// </summary>
    private void ClearSavedChanges(float changeTime)
    {
        if (_dirtyTime != changeTime || _closed.IsCancellationRequested)
            return;
        _savedTime = changeTime;
        _moved.Clear();
        // The server doesn't know who holds a piece, so visitors who join later learn it from this device.
        foreach (var piece in placed.Furniture.Where(static piece => piece.IsHeld))
            _moved.Add(piece.InstanceId, RoomFurnitureShareData.Of(piece));
        _deleted.Clear();
        placed.ClearRemovedInstanceId();
        Tell();
    }

    /// <summary>Times identify changes, so no two may be equal.</summary>
    private float NextTime() => Math.Max((float)App.Time.Real, MathF.BitIncrement(_dirtyTime));
}
