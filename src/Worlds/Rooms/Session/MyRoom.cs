namespace Tesmira.Worlds;

/// <summary>Opens the user's own room, as they left it. The first time, it comes furnished.</summary>
public sealed class MyRoom(
    RoomInventoryReader inventoryReader,
    RoomFurnitureMasterService masterService,
    RoomTriedOnSaveService triedOn,
    MultiGameResourceManager resources,
    RoomChanges changes,
    RoomFurnisher furnisher,
    RoomMainPlayer mainPlayer,
    RoomSlots slots,
    RoomUIPresenter ui
)
{
    public async Task SetupAsync(CancellationToken cancel)
    {
        await changes.WaitForEarlierAsync(cancel);
        var isFirstVisit = triedOn.IsFirstTriedOn;
        var inventory = await inventoryReader.ReadAsync(cancel);
        masterService.MyInventorySubject.Subscribe(Show).RegisterTo(cancel);
        inventoryReader.Follow(cancel);
        if (inventory.PlacementList.Count == 0 && isFirstVisit)
            await SetupFirstRoomAsync(cancel);
        else
        {
            await changes.BeginAsync(inventory.PlacementList, cancel);
            await mainPlayer.SitDownAgainAsync(cancel);
        }
        // Only now: a first room that could not be made is tried again at the next visit.
        if (!triedOn.HasLocalSaveData())
            triedOn.SetAllTriedSet(inventory.InventoryItemList.Select(static item => item.FurnitureId));
        mainPlayer.KeepPlace();
        await furnisher.ShowRoomAsync(cancel);
        slots.Connect(cancel);
    }

    private async Task SetupFirstRoomAsync(CancellationToken cancel)
    {
        var file = await resources.LoadAssetAsync<TextAsset>(RoomService.ServiceName, RoomAdditionalFileNames.DefaultRoomPlacement, cancel);
        var room = (file != null ? RoomShowroomPlacements.Parse(file.Text) : null) ?? throw new RoomLoadException("The first room cannot be read.");
        await changes.BeginAsync(room.Placements, cancel);
        changes.AddAll();
        await changes.SaveAsync();
        await mainPlayer.ApplyAsync(room.InitialParameter, cancel);
    }

    private void Show(RoomFurnitureInventory inventory)
    {
        ui.SetupInventory(inventory, masterService.Master!.CategoryList);
        slots.Show(inventory);
    }
}
