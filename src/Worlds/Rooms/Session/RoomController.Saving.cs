namespace Tesmira.Worlds;

// The owner's rooms on the server: reading the current one, saving it, and changing to another.
public sealed partial class RoomController
{
    // What differs from the last save, by instance id.
    private readonly OrderedDictionary<int, RoomFurnitureShareData> _moved = [];
    private readonly List<int> _deleted = [];
    private float _anyFurnitureDirtyTime;
    private float _lastSaveToServerTime;

    /// <summary>The room on show may not be the server's current one, so it must not be saved.</summary>
    private bool _isChangingRoom;

    private bool IsAnyFurnitureDirty => _anyFurnitureDirtyTime != _lastSaveToServerTime;

    /// <summary>Whoever closes the room while decorating has not left build mode, which saves. Ends when the server has the room, or refuses it.</summary>
    public Task SaveBeforeClosingAsync() => IsMyAvatarHost && IsEnableBuild ? SaveMyPlacementsToServerIfNeededAsync() : _roomService.Saving;

    private async Task SetupMyRoomAsync(CancellationToken cancel)
    {
        // Whoever opens their room again at once finds it as they left it.
        await EndOf(_roomService.Saving).WaitAsync(cancel);
        _roomService.Saving = Task.FromResult(true);
        var isFirstVisit = _triedOn.IsFirstTriedOn;
        var inventory = await ReadInventoryAsync(cancel);
        _masterService.MyInventorySubject.Subscribe(ShowInventoryOf).RegisterTo(cancel);
        _broadcaster
            .NativeEventInputMissionNotifyFurnitureUpdated.SubscribeAwait(
                async (_, _) => _errorHandler.ThrowError(await UpdateInventoryAsync(cancel))
            )
            .RegisterTo(cancel);
        if (inventory.PlacementList.Count == 0 && isFirstVisit)
            await SetupDefaultFurnitureFirstTryAsync(cancel);
        else
        {
            await SetupMyRoomInternalAsync(inventory.PlacementList, cancel);
            await SetupFurnitureRidableItemStateAsync(
                RoomRidableItemSyncHintSaveParameter.LoadFromPreference(_appDataHolder.PumloId, _preference),
                cancel
            );
        }
        // Only now: a first room that could not be made is tried again at the next visit.
        if (!_triedOn.HasLocalSaveData())
            _triedOn.SetAllTriedSet(inventory.InventoryItemList.Select(static item => item.FurnitureId));
        _lastPlace = (_mainPlayer!.Owner.LocalPosition, _mainPlayer.Owner.LocalRotation, "");
        await ShowRoomAsync(cancel);
    }

    /// <summary>The splash stays until the room and its owner can be drawn without a stall.</summary>
    private async Task ShowRoomAsync(CancellationToken cancel)
    {
        if (!_roomService.IsRoomInitialized.Value)
            await App.Graphics.PrepareAsync(_objectHolder.Owner, cancel);
        _roomService.IsRoomInitialized.Value = true;
    }

    private async Task SetupDefaultFurnitureFirstTryAsync(CancellationToken cancel)
    {
        var file = await _resources.LoadAssetAsync<TextAsset>(RoomService.ServiceName, RoomAdditionalFileNames.DefaultRoomPlacement, cancel);
        var room = (file != null ? RoomShowroomPlacements.Parse(file.Text) : null) ?? throw new RoomLoadException("The first room cannot be read.");
        await SetupMyRoomInternalAsync(room.Placements, cancel);
        // Until it is saved, visitors find it only here.
        foreach (var piece in _placed.Furniture)
            _moved[piece.InstanceId] = RoomFurnitureShareData.Of(piece);
        MarkAnyFurnitureDirty();
        await SaveMyPlacementsToServerIfNeededAsync();
        await ApplyInitialParameterAsync(room.InitialParameter, cancel);
    }

    /// <summary>The new time of the save makes visitors read the room anew.</summary>
    private async Task SetupMyRoomInternalAsync(IReadOnlyList<RoomFurniturePlacementModel> placements, CancellationToken cancel)
    {
        _moved.Clear();
        _deleted.Clear();
        await CreateFurnitureObjectOverallAsync(placements, cancel);
        _anyFurnitureDirtyTime = NextTime();
        _lastSaveToServerTime = _anyFurnitureDirtyTime;
        UpdateSyncMovedRoomItems();
    }

    /// <summary>Asks again after each error that the user has seen, unless the server refuses.</summary>
    private async Task<RoomFurnitureInventory> ReadInventoryAsync(CancellationToken cancel) =>
        await NetworkUtil.RetryAsync(UpdateInventoryAsync, _errorHandler, cancel) is { Ok: true } read
            ? read.Result
            : throw new RoomLoadException("The inventory cannot be read.");

    private Task<APIResponse<RoomFurnitureInventory>> UpdateInventoryAsync(CancellationToken cancel) =>
        _configuration.Env == DeploymentTarget.Development && _preference.GetInt(PreferenceKey.DebugFurnitureInventory) is (1 or 2) and var level
            ? _masterService.GetCompleteInventoryForDebugAsync(ignoreExternalUse: level == 2, includeNoIcon: level == 2, cancel)
            : _masterService.GetMyInventoryAsync(cancel);

    private void ShowInventoryOf(RoomFurnitureInventory inventory)
    {
        _ui.SetupInventory(inventory, _masterService.Master!.CategoryList);
        _slotSelectView.SetSlotInfo(
            inventory.Rooms.Count,
            Math.Max(inventory.Rooms.ToList().FindIndex(room => room.RoomId == inventory.CurrentRoomId), 0),
            inventory.MaxRoomCount
        );
    }

    private void RegisterFurnitureToMovedList(RoomFurniture furniture)
    {
        foreach (var piece in furniture.PutOnFurnitureList.Prepend(furniture))
        {
            _moved.Remove(piece.InstanceId);
            _moved.Add(piece.InstanceId, RoomFurnitureShareData.Of(piece));
        }
        MarkAnyFurnitureDirty();
    }

    private void MarkAnyFurnitureDirty()
    {
        _anyFurnitureDirtyTime = NextTime();
        UpdateSyncMovedRoomItems();
    }

    /// <summary>Times name changes, so no two may be equal.</summary>
    private float NextTime() => Math.Max((float)App.Time.Real, MathF.BitIncrement(_anyFurnitureDirtyTime));

    private void UpdateSyncMovedRoomItems()
    {
        if (IsMyAvatarHost && !_isChangingRoom)
            _movedRoomItems.SetValue(_placed.CreateRoomItemShareEntity(_lastSaveToServerTime, _anyFurnitureDirtyTime, _moved.Values, _deleted));
    }

    /// <summary>Saves go one after the other, so that an older one never lands last. False when the server does not have the room.</summary>
    private Task<bool> SaveMyPlacementsToServerIfNeededAsync()
    {
        var saving = SaveAfterAsync(_roomService.Saving);
        _roomService.Saving = saving;
        return saving;
    }

    private async Task<bool> SaveAfterAsync(Task earlier)
    {
        await EndOf(earlier);
        while (IsAnyFurnitureDirty && !_isChangingRoom)
        {
            var covered = _anyFurnitureDirtyTime;
            // Not cancelled with the room: a user who leaves at once must not lose it.
            var response = await _repository.UpdateMyPlacementsAsync(
                _placed.CreateRoomFurnitureSaveEntity(),
                _liveService.MediaId.Value,
                CancellationToken.None
            );
            if (response.Ok)
            {
                CloseChangePeriod(covered);
                return true;
            }
            if (await _errorHandler.ThrowError(response.Error).WaitAsync(Lifetime) != ErrorHandleResult.CanRecover || response.Error.IsServerError)
                return false;
        }
        return !_isChangingRoom;
    }

    private static async Task EndOf(Task saving) =>
        await saving.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);

    /// <summary>What has changed during the save stays unsaved, and so the lists stay too.</summary>
    private void CloseChangePeriod(float covered)
    {
        _lastSaveToServerTime = covered;
        if (IsAnyFurnitureDirty || this == null)
            return;
        _moved.Clear();
        _deleted.Clear();
        _placed.ClearRemovedInstanceId();
        UpdateSyncMovedRoomItems();
    }

    private void SetupRoomSlots(CancellationToken cancel) =>
        Observable
            .Merge(
                _slotSelectView.OnCreateSlotRequested.Select(_ => new RoomChange(
                    true,
                    async () => await _repository.CreateRoomAsync(_liveService.IsOnAir ? _liveService.MediaId.Value : 0, cancel)
                )),
                _slotSelectView.OnDeleteSlotRequested.Select(_ => new RoomChange(
                    false,
                    () => _repository.DeleteRoomAsync(_masterService.MyInventory!.CurrentRoomId, cancel)
                )),
                _slotSelectView.OnChangeSlotRequested.Select(index => new RoomChange(
                    true,
                    () => _repository.SetCurrentRoomAsync(_masterService.MyInventory!.Rooms[index].RoomId, cancel)
                ))
            )
            .SubscribeAwait(async (change, _) => await ChangeRoomAsync(change, cancel), AwaitOperation.Drop)
            .RegisterTo(cancel);

    private async Task ChangeRoomAsync(RoomChange change, CancellationToken cancel)
    {
        if (
            !await _loadingCover.ShowWhileAsync(change.SavesFirst ? SaveMyPlacementsToServerIfNeededAsync() : _roomService.Saving)
            && change.SavesFirst
        )
            return;
        var before = _masterService.MyInventory!.CurrentRoomId;
        _isChangingRoom = true;
        try
        {
            var response = await _loadingCover.ShowWhileAsync(change.Call());
            await _errorHandler.ThrowError(response).WaitAsync(cancel);
            // A call whose answer was lost may have been carried out, so only the inventory tells which room is current.
            var inventory = await _loadingCover.ShowWhileAsync(ReadInventoryAsync(cancel));
            if (inventory.CurrentRoomId != before)
                await _loadingCover.ShowWhileAsync(RebuildAsync(inventory));
            _isChangingRoom = false;
            UpdateSyncMovedRoomItems();
        }
        catch (RoomLoadException)
        {
            _roomService.NotifyRoomFailed();
        }

        async Task<bool> RebuildAsync(RoomFurnitureInventory inventory)
        {
            await SetupMyRoomInternalAsync(inventory.PlacementList, cancel);
            return true;
        }
    }

    private sealed record RoomChange(bool SavesFirst, Func<Task<APIResponse>> Call);
}
