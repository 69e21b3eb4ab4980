namespace Tesmira.Worlds;

/// <summary>Loads the room's pieces, and puts each where its data says.</summary>
public sealed class RoomFurnisher(
    RoomPlacedFurnitureEntity placed,
    RoomResourceLoader loader,
    RoomFurnitureMasterService masterService,
    RoomObjectHolder holder,
    RoomService roomService
)
{
    private readonly Subject<RoomFurniture> _onUsed = new();

    /// <summary>Whether this device drives the pieces that do something by themselves.</summary>
    public bool IsOwner { get; set; }

    /// <summary>A piece whose mode has changed on this device.</summary>
    public Observable<RoomFurniture> OnUsed => _onUsed;

    /// <summary>Pieces that are gone again before they have loaded.</summary>
    public Func<int, bool> IsDeleted { private get; set; } = static _ => false;

    /// <summary>The catalogue, which must be there before any piece.</summary>
    public async Task PrepareAsync(CancellationToken cancel) =>
        _ =
            await masterService.FetchAsync(forceFetch: false, cancel)
            ?? masterService.Master
            ?? throw new RoomLoadException("The furniture catalogue cannot be read.");

    /// <summary>Replaces all that stands in the room. A slot that the list leaves empty gets its default.</summary>
    public async Task FurnishAsync(IReadOnlyList<RoomFurniturePlacementModel> placements, CancellationToken cancel)
    {
        placed.ResetAllFurniture();
        var pieces = placements.Select(RoomFurnitureShareData.Of).Where(piece => !IsDeleted(piece.InstanceId)).ToList();
        var loaded = 0;
        var filled = new HashSet<PlacementType>();
        var missing = new Dictionary<PlacementType, long>();
        roomService.NotifyRoomInitializeProgress(0);
        await Task.WhenAll(pieces.Select(LoadAsync));
        pieces.ForEach(SetParent);
        await FillSlotsAsync(RoomSettings.DefaultEnvironmentFurniture.Where(slot => !filled.Contains(slot.Slot)), cancel);
        foreach (var (slot, furnitureId) in missing)
            placed.KeepMissingInSlot(slot, furnitureId);

        async Task LoadAsync(RoomFurnitureShareData piece)
        {
            if (await AddAsync(piece, cancel) is { } furniture)
                filled.Add(furniture.PlacementType);
            else if (piece.InstanceId != 0)
                placed.KeepMissing(piece.ToPlacement());
            else if (GetSlotOf(piece.FurnitureId) is { } slot)
                missing[slot] = piece.FurnitureId;
            roomService.NotifyRoomInitializeProgress(++loaded / (float)pieces.Count);
        }
    }

    /// <summary>The splash stays until the room and its owner can be drawn without a stall.</summary>
    public async Task ShowRoomAsync(CancellationToken cancel)
    {
        if (!roomService.IsRoomInitialized.Value)
            await App.Graphics.PrepareAsync(holder.Owner, cancel);
        roomService.IsRoomInitialized.Value = true;
    }

    public async Task<RoomFurnitureBase?> AddAsync(RoomFurnitureShareData data, CancellationToken cancel)
    {
        if (data.BuildMode is < 0 or > (long)RoomCameraMode.Ceiling || await LoadAsync(data.FurnitureId, cancel) is not { } loaded)
            return null;
        if (loaded is not RoomFurniture furniture)
            FillSlot(loaded);
        else if (IsDeleted(data.InstanceId) || !placed.AddRoomFurniture(furniture, data.InstanceId))
            loaded.Owner.Destroy();
        else
        {
            holder.Adopt(furniture, (RoomCameraMode)data.BuildMode);
            Connect(furniture);
            SetData(furniture, data);
        }
        return loaded;
    }

    /// <summary>Null for one that cannot be had.</summary>
    public Task<RoomFurnitureBase?> LoadAsync(long furnitureId, CancellationToken cancel) =>
        loader.LoadRoomFurnitureAsync(furnitureId, holder.ShellParent, cancel);

    public static void SetData(RoomFurniture furniture, RoomFurnitureShareData data)
    {
        furniture.Place(
            RoomUtility.ConvertLongToVector3(data.X, data.Y, data.Z),
            // One of the eight directions, whatever the data says.
            (PlacementDirection)(data.PlacePattern & 7),
            (RoomCameraMode)data.BuildMode
        );
        furniture.SetMode(furniture.HasMode(data.Mode) ? (int)data.Mode : furniture.Mode, shouldNotifyToRemote: false);
    }

    /// <summary>Stacks are one level deep, whatever the data says.</summary>
    public void SetParent(RoomFurnitureShareData data)
    {
        if (placed.GetRoomFurniture(data.InstanceId) is not { } child)
            return;
        var parent = placed.GetRoomFurniture((int)data.ParentInstanceId);
        child.SetParentFurniture(
            parent != null && parent != child && parent.ParentFurniture == null && child.PutOnFurnitureList.Count == 0 ? parent : null
        );
    }

    public Task FillSlotsAsync(IEnumerable<(PlacementType Slot, long FurnitureId)> slots, CancellationToken cancel) =>
        Task.WhenAll(slots.Select(slot => FillSlotAsync(slot.Slot, slot.FurnitureId, cancel)));

    public void FillSlot(RoomFurnitureBase furniture)
    {
        placed.FillSlot(furniture);
        holder.SetShell(furniture);
    }

    public List<RoomFurniturePlacementModel> CreateSaveEntity() => placed.CreateRoomFurnitureSaveEntity();

    /// <summary>Lets the piece do what it does, for everybody.</summary>
    public void Connect(RoomFurniture furniture)
    {
        (furniture as IHostGimmickFurniture)?.Initialize(IsOwner);
        furniture.OnModeChanged.Where(static began => began).Subscribe(_ => _onUsed.OnNext(furniture)).AddTo(furniture);
    }

    /// <summary>The slot of what cannot be loaded, and so cannot tell: that of the default in the same category.</summary>
    private PlacementType? GetSlotOf(long furnitureId) =>
        masterService.GetFurnitureById(furnitureId) is { Category: { } category }
            ? RoomSettings
                .DefaultEnvironmentFurniture.Where(slot => masterService.GetFurnitureById(slot.FurnitureId)?.Category == category)
                .Select(static slot => (PlacementType?)slot.Slot)
                .FirstOrDefault()
            : null;

    private async Task FillSlotAsync(PlacementType slot, long furnitureId, CancellationToken cancel)
    {
        if (placed.GetSlotFurnitureId(slot) == furnitureId)
            return;
        var loaded = await LoadAsync(furnitureId, cancel);
        if (loaded != null && loaded.PlacementType == slot)
            FillSlot(loaded);
        else if (loaded != null)
            loaded.Owner.Destroy();
        else
            placed.KeepMissingInSlot(slot, furnitureId);
    }
}

/// <summary>The room cannot be opened. Its window says so.</summary>
public sealed class RoomLoadException(string message) : Exception(message);
