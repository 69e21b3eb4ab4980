namespace Tesmira.Worlds;

/// <summary>The user's rooms: which one is shown, and adding, deleting and changing them.</summary>
public sealed class RoomSlots(
    RoomSlotSelectView view,
    RoomUIPresenter ui,
    RoomInventoryReader inventoryReader,
    RoomFurnitureMasterService masterService,
    RoomRepository repository,
    RoomService roomService,
    LiveService liveService,
    RoomChanges changes,
    RoomSaves saves,
    LoadingCover loadingCover,
    ErrorHandler errorHandler
)
{
    private readonly AsyncLock _changing = new();

    public void Connect(CancellationToken cancel)
    {
        masterService
            .MyInventorySubject.CombineLatest(changes.RoomId, ValueTuple.Create)
            .Subscribe(shown => Show(shown.Item1, shown.Item2))
            .RegisterTo(cancel);
        Observable
            .Merge(
                view.OnCreateSlotRequested.Select(_ => new RoomChange(
                    true,
                    cancel => repository.CreateRoomAsync(liveService.IsOnAir ? liveService.MediaId.Value : 0, cancel)
                )),
                view.OnDeleteSlotRequested.Select(_ => new RoomChange(
                    false,
                    cancel => repository.DeleteRoomAsync(changes.RoomId.CurrentValue, cancel)
                )),
                // While the room is saved, the list may change: the user's second program may delete a room.
                view.OnChangeSlotRequested.Select(index => masterService.MyInventory!.Rooms[index].RoomId)
                    .Select(roomId => new RoomChange(true, cancel => repository.SetCurrentRoomAsync(roomId, cancel)))
            )
            .Subscribe(change => _changing.TryRunAsync(cancel => ChangeRoomAsync(change, cancel), cancel).Forget())
            .RegisterTo(cancel);
        saves
            .DeletedElsewhere.Where(roomId => roomId == changes.RoomId.CurrentValue)
            .Subscribe(_ => _changing.TryRunAsync(ShowCurrentAsync, cancel).Forget())
            .RegisterTo(cancel);
    }

    private void Show(RoomFurnitureInventory inventory, string roomId) =>
        view.SetSlotInfo(
            inventory.Rooms.Count,
            Math.Max(inventory.Rooms.ToList().FindIndex(room => room.RoomId == roomId), 0),
            inventory.MaxRoomCount
        );

    /// <summary>The back key cancels a request that gets no response.</summary>
    private async Task ChangeRoomAsync(RoomChange change, CancellationToken cancel)
    {
        // A save that is still under way would land in the next room.
        if (
            (change.SavesFirst || changes.IsPending)
            && !await loadingCover.ShowWhileAsync(giveUp => changes.SaveAsync().WaitAsync(giveUp), cancel)
            && change.SavesFirst
        )
            return;
        changes.IsPaused = true;
        await CallAsync(change, cancel);
        await ShowCurrentAsync(cancel);
    }

    /// <summary>
    /// Only the inventory tells which room is current: a call whose answer was lost may have been carried out, and a second program may have deleted
    /// the room.
    /// </summary>
    private async Task ShowCurrentAsync(CancellationToken cancel)
    {
        changes.IsPaused = true;
        try
        {
            // The loading cover ends with build mode: a user who has stopped decorating needn't wait, least of all on air.
            using (roomService.IsBuildMode.HoldWhile(() => loadingCover.Hold()))
            {
                var inventory = await inventoryReader.ReadAsync(cancel);
                if (inventory.CurrentRoomId != changes.RoomId.CurrentValue)
                    await changes.ShowAsync(inventory, cancel);
                // In a wide window the list stays open beside the room.
                ui.RefreshAllInventoryItemView();
            }
            changes.IsPaused = false;
            changes.Tell();
        }
        catch (RoomLoadException)
        {
            roomService.NotifyRoomFailed();
        }
    }

    private async Task CallAsync(RoomChange change, CancellationToken cancel)
    {
        try
        {
            var response = await loadingCover.ShowWhileAsync(change.Call, cancel);
            await errorHandler.AcceptsAsync(response, cancel);
        }
        catch (OperationCanceledException) when (!cancel.IsCancellationRequested)
        {
            // The user has cancelled the request.
        }
    }

    private sealed record RoomChange(bool SavesFirst, Func<CancellationToken, Task<APIResponse>> Call);
}
