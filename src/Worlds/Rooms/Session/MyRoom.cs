/*
 * Runs the steps that open the user's room, in an order that matters: inventory, furniture, the
 * user's place, the camera, and only then the visible room. An untouched room is filled from
 * FirstRoom, any other is shown from the inventory and pending changes. Saving is started without
 * waiting for it, so it does not delay the opening.
 */
namespace Tesmira.Worlds;

/// <summary>Opens the user's own room, as they left it. The first time, it comes furnished.</summary>
public sealed class MyRoom(
    RoomInventoryReader inventoryReader,
    RoomFurnitureMasterService masterService,
    RoomTriedOnSaveService triedOn,
    FirstRoom firstRoom,
    RoomChanges changes,
    RoomFurnisher furnisher,
    RoomMainPlayer mainPlayer,
    RoomSlots slots,
    RoomPortrait portrait,
    RoomCameraMover cameraMover,
    RoomUIPresenter ui
)
{
    public async Task SetupAsync(CancellationToken cancel)
    {
        var inventory = await inventoryReader.ReadAsync(cancel);
        masterService.MyInventorySubject.Subscribe(latest => ui.SetupInventory(latest, masterService.Master!.CategoryList)).RegisterTo(cancel);
        inventoryReader.Follow(cancel);
        // Read once, before EndFirstVisitAsync can record the tried furniture and so change the
        // answer.
        var isFirstVisit = !triedOn.HasLocalSaveData();
        // Stored placements or pending changes rule out the furnished room, which would otherwise
        // replace them.
        if (isFirstVisit && inventory.PlacementList.Count == 0 && !changes.IsPending)
            await SetupFirstRoomAsync(inventory, cancel);
        else
        {
            await changes.ShowAsync(inventory, cancel);
            await mainPlayer.SitDownAgainAsync(cancel);
        }
        if (isFirstVisit)
            EndFirstVisitAsync(inventory).Forget();
        await mainPlayer.StandOnFloorAsync(cancel);
        mainPlayer.TrackPlace();
        await cameraMover.ShowFacesAsync(cancel);
        // Needs the camera in its final place, so it follows ShowFacesAsync; whoever sits keeps
        // the direction of the seat.
        if (mainPlayer.Player.RidableItem == null)
            mainPlayer.FaceCamera();
        await furnisher.ShowRoomAsync(cancel);
        slots.Connect(cancel);
        portrait.Follow(mainPlayer.Player, cancel);
    }

    private async Task SetupFirstRoomAsync(RoomFurnitureInventory inventory, CancellationToken cancel)
    {
        var room = await firstRoom.LoadAsync(cancel);
        await changes.ShowAsync(inventory, room.Placements, cancel);
        changes.SaveAllAsync().Forget();
        await mainPlayer.ApplyAsync(room.InitialParameter, cancel);
    }

    /// <summary>Ends the first visit: only later furniture is marked as new. If saving fails, the next visit counts as the first.</summary>
    private async Task EndFirstVisitAsync(RoomFurnitureInventory inventory)
    {
        // Records nothing unless the save succeeded.
        if (await changes.SaveAsync())
            triedOn.SetAllTriedSet(inventory.InventoryItemList.Select(static item => item.FurnitureId));
    }
}
