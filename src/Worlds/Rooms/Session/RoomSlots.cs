namespace Tesmira.Worlds;

/// <summary>The user's rooms: which one is shown, and adding, deleting and changing them.</summary>
public sealed class RoomSlots(
    RoomSlotSelectView view,
    RoomInventoryReader inventoryReader,
    RoomFurnitureMasterService masterService,
    RoomRepository repository,
    RoomService roomService,
    LiveService liveService,
    RoomChanges changes,
    LoadingCover loadingCover,
    ErrorHandler errorHandler
)
{
    public void Show(RoomFurnitureInventory inventory) =>
        view.SetSlotInfo(
            inventory.Rooms.Count,
            Math.Max(inventory.Rooms.ToList().FindIndex(room => room.RoomId == inventory.CurrentRoomId), 0),
            inventory.MaxRoomCount
        );

    public void Connect(CancellationToken cancel) =>
        Observable
            .Merge(
                view.OnCreateSlotRequested.Select(_ => new RoomChange(
                    true,
                    async () => await repository.CreateRoomAsync(liveService.IsOnAir ? liveService.MediaId.Value : 0, cancel)
                )),
                view.OnDeleteSlotRequested.Select(_ => new RoomChange(
                    false,
                    () => repository.DeleteRoomAsync(masterService.MyInventory!.CurrentRoomId, cancel)
                )),
                view.OnChangeSlotRequested.Select(index => new RoomChange(
                    true,
                    () => repository.SetCurrentRoomAsync(masterService.MyInventory!.Rooms[index].RoomId, cancel)
                ))
            )
            .SubscribeAwait(async (change, _) => await ChangeRoomAsync(change, cancel), AwaitOperation.Drop)
            .RegisterTo(cancel);

    private async Task ChangeRoomAsync(RoomChange change, CancellationToken cancel)
    {
        if (!await loadingCover.ShowWhileAsync(change.SavesFirst ? changes.SaveAsync() : roomService.Saving) && change.SavesFirst)
            return;
        var before = masterService.MyInventory!.CurrentRoomId;
        changes.IsPaused = true;
        try
        {
            var response = await loadingCover.ShowWhileAsync(change.Call());
            await errorHandler.ThrowError(response).WaitAsync(cancel);
            // A call whose answer was lost may have been carried out, so only the inventory tells which room is current.
            var inventory = await loadingCover.ShowWhileAsync(inventoryReader.ReadAsync(cancel));
            if (inventory.CurrentRoomId != before)
                await loadingCover.ShowWhileAsync(RebuildAsync(inventory));
            changes.IsPaused = false;
            changes.Tell();
        }
        catch (RoomLoadException)
        {
            roomService.NotifyRoomFailed();
        }

        async Task<bool> RebuildAsync(RoomFurnitureInventory inventory)
        {
            await changes.BeginAsync(inventory.PlacementList, cancel);
            return true;
        }
    }

    private sealed record RoomChange(bool SavesFirst, Func<Task<APIResponse>> Call);
}
