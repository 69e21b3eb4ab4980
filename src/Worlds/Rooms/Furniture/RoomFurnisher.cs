namespace Tesmira.Worlds;

/// <summary>Loads the room's furniture, and puts each piece where its data says.</summary>
public sealed class RoomFurnisher(
    RoomPlacedFurnitureEntity placed,
    RoomResourceLoader loader,
    RoomFurnitureMasterService masterService,
    RoomObjectHolder holder,
    RoomService roomService
)
{
    /// <summary>If nothing more has loaded for this long, the room opens with the pieces that have.</summary>
    private const float LoadTimeoutSeconds = 8;

    /// <summary>The time until a piece that couldn't be loaded is requested again.</summary>
    private const float RetryDelaySeconds = 30;

    private readonly Subject<RoomFurniture> _onUsed = new();

    /// <summary>Cancelled when another room is shown.</summary>
    private CancellationTokenSource _room = new();

    /// <summary>Whether this device drives the pieces that do something by themselves.</summary>
    public bool IsOwner { get; set; }

    /// <summary>Emits a piece whose mode was changed on this device.</summary>
    public Observable<RoomFurniture> OnUsed => _onUsed;

    /// <summary>Loads the furniture catalogue, which is needed before any piece.</summary>
    public async Task PrepareAsync(CancellationToken cancel) =>
        _ =
            await masterService.FetchAsync(forceFetch: false, cancel)
            ?? masterService.Master
            ?? throw new RoomLoadException("The furniture catalogue cannot be read.");

    /// <summary>
    /// Replaces the room's furniture. Pieces that the new room has too stay, because an avatar that sits on one would fall. Pieces that load late are
    /// added afterwards, without being awaited.
    /// </summary>
    public async Task FurnishAsync(IReadOnlyList<RoomFurniturePlacementModel> placements, CancellationToken cancel)
    {
        _room.Cancel();
        _room = new();
        var token = CancellationTokenSource.CreateLinkedTokenSource(cancel, _room.Token).Token;
        var slots = RoomSettings.DefaultEnvironmentFurniture.ToDictionary(static slot => slot.Slot, static slot => slot.FurnitureId);
        var pieces = new List<RoomFurnitureShareData>();
        foreach (var placement in placements)
            if (GetSlotOf(placement.FurnitureId) is { } slot)
                slots[slot] = placement.FurnitureId;
            else if (placement.InstanceId != 0)
                pieces.Add(RoomFurnitureShareData.Of(placement));
        placed.ResetAllFurniture(pieces);
        var loaded = 0;
        roomService.NotifyRoomInitializeProgress(0);
        await WaitForMostAsync(
            [
                .. slots.Select(slot => CountAsync(FillSlotAsync(slot.Key, slot.Value, token))),
                .. pieces.Select(piece => CountAsync(PlaceAsync(piece))),
            ],
            token
        );
        pieces.ForEach(SetParent);
        await WaitForMostAsync(
            [.. RoomSettings.DefaultEnvironmentFurniture.Select(slot => ShowDefaultAsync(slot.Slot, slot.FurnitureId, token))],
            token
        );

        Task PlaceAsync(RoomFurnitureShareData piece)
        {
            if (placed.GetRoomFurniture(piece.InstanceId) is not { } known)
                return ShowAsync(piece, token);
            SetData(known, piece);
            return Task.CompletedTask;
        }

        async Task CountAsync(Task load)
        {
            await load;
            loaded++;
            roomService.NotifyRoomInitializeProgress(loaded / (float)(slots.Count + pieces.Count));
        }
    }

    /// <summary>Completes when all have loaded, or when none has for a while: one missing file must not keep the others hidden.</summary>
    public static async Task WaitForMostAsync(IReadOnlyList<Task> loads, CancellationToken cancel)
    {
        var all = Task.WhenAll(loads);
        all.Forget();
        int loadedCount;
        do
        {
            loadedCount = loads.Count(static load => load.IsCompleted);
        } while (!await all.Within(LoadTimeoutSeconds, cancel) && loads.Count(static load => load.IsCompleted) > loadedCount);
    }

    /// <summary>The splash stays until the room and its owner can be drawn without a stall.</summary>
    public async Task ShowRoomAsync(CancellationToken cancel)
    {
        if (!roomService.IsRoomInitialized.Value)
            await App.Graphics.PrepareAsync(holder.Owner, cancel);
        roomService.IsRoomInitialized.Value = true;
    }

    /// <summary>Adds a piece; null if it can't be loaded now. When it loads later, it gets the newest data, unless it was removed.</summary>
    public async Task<RoomFurniture?> ShowAsync(RoomFurnitureShareData data, CancellationToken cancel)
    {
        var isLoading = placed.IsMissing(data.InstanceId);
        placed.KeepMissing(data.ToPlacement());
        if (isLoading || data.BuildMode is < 0 or > (long)RoomCameraMode.Ceiling)
            return null;
        if (await LoadAsync(data.FurnitureId, cancel) is not { } loaded)
        {
            RetryLaterAsync(
                    () =>
                        placed.TakeMissing(data.InstanceId) is { } newest ? ShowAsync(RoomFurnitureShareData.Of(newest), cancel) : Task.CompletedTask,
                    cancel
                )
                .Forget();
            return null;
        }
        if (
            loaded is not RoomFurniture furniture
            || placed.TakeMissing(data.InstanceId) is not { } newest
            || !placed.AddRoomFurniture(furniture, data.InstanceId)
        )
        {
            loaded.Owner.Destroy();
            return null;
        }
        data = RoomFurnitureShareData.Of(newest);
        holder.AttachToSurface(furniture, (RoomCameraMode)data.BuildMode);
        Connect(furniture);
        SetData(furniture, data);
        SetParent(data);
        foreach (
            var child in placed.Furniture.Where(child => child.ParentFurniture == null && child.ParentInstanceId == furniture.InstanceId).ToList()
        )
            SetParent(RoomFurnitureShareData.Of(child));
        return furniture;
    }

    /// <summary>Returns null if the piece can't be loaded. Cancelled when another room is shown, or a late piece would appear there.</summary>
    public async Task<RoomFurnitureBase?> LoadAsync(long furnitureId, CancellationToken cancel)
    {
        using var either = CancellationTokenSource.CreateLinkedTokenSource(cancel, _room.Token);
        return await loader.LoadRoomFurnitureAsync(furnitureId, holder.ShellParent, either.Token);
    }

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
            parent != null && parent != child && parent.ParentFurniture == null && child.PutOnFurnitureList.Count == 0 ? parent : null,
            awaitedId: placed.IsMissing((int)data.ParentInstanceId) ? (int)data.ParentInstanceId : 0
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

    /// <summary>Starts the piece's own behaviour, and reports when it is used.</summary>
    public void Connect(RoomFurniture furniture)
    {
        (furniture as IHostGimmickFurniture)?.Initialize(IsOwner);
        furniture.OnModeChanged.Where(static isOwnChange => isOwnChange).Subscribe(_ => _onUsed.OnNext(furniture)).AddTo(furniture);
    }

    /// <summary>Determines a piece's slot without loading it: that of the default piece in the same category.</summary>
    public PlacementType? GetSlotOf(long furnitureId) =>
        masterService.GetFurnitureById(furnitureId) is { Category: { } category }
            ? RoomSettings
                .DefaultEnvironmentFurniture.Where(slot => masterService.GetFurnitureById(slot.FurnitureId)?.Category == category)
                .Select(static slot => (PlacementType?)slot.Slot)
                .FirstOrDefault()
            : null;

    /// <summary>Until the piece has loaded, the slot shows the previous one.</summary>
    private async Task FillSlotAsync(PlacementType slot, long furnitureId, CancellationToken cancel)
    {
        if (placed.GetSlotFurnitureId(slot) == furnitureId)
            return;
        placed.KeepMissingInSlot(slot, furnitureId);
        await LoadForSlotAsync(slot, furnitureId, cancel);
    }

    private async Task LoadForSlotAsync(PlacementType slot, long furnitureId, CancellationToken cancel)
    {
        // Another may have been chosen meanwhile.
        if (placed.GetSlotFurnitureId(slot) != furnitureId)
            return;
        if (await LoadAsync(furnitureId, cancel) is not { } loaded)
            RetryLaterAsync(() => LoadForSlotAsync(slot, furnitureId, cancel), cancel).Forget();
        else if (loaded.PlacementType == slot && placed.GetSlotFurnitureId(slot) == furnitureId)
            FillSlot(loaded);
        else
            loaded.Owner.Destroy();
    }

    private async Task RetryLaterAsync(Func<Task> load, CancellationToken cancel)
    {
        using var either = CancellationTokenSource.CreateLinkedTokenSource(cancel, _room.Token);
        await App.Frame.Delay(RetryDelaySeconds, either.Token);
        await load();
    }

    /// <summary>Shows the default until the slot's own piece has loaded, because a room needs walls.</summary>
    private async Task ShowDefaultAsync(PlacementType slot, long defaultId, CancellationToken cancel)
    {
        if (placed.GetShownInSlot(slot) != null || await LoadAsync(defaultId, cancel) is not { } loaded)
            return;
        if (placed.GetShownInSlot(slot) != null)
        {
            loaded.Owner.Destroy();
            return;
        }
        var awaited = placed.GetSlotFurnitureId(slot);
        FillSlot(loaded);
        if (awaited is { } furnitureId && furnitureId != defaultId)
            placed.KeepMissingInSlot(slot, furnitureId);
    }
}

/// <summary>Thrown when the room can't be opened. Its window tells the user.</summary>
public sealed class RoomLoadException(string message) : Exception(message);
