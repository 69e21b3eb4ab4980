namespace Tesmira.Worlds;

/// <summary>A room that is not decorated on this device: that of a profile or a showroom stays as it is, that of a live follows its owner.</summary>
public sealed class RoomVisit(
    WorldMatchManager matchManager,
    RoomRepository repository,
    ErrorHandler errorHandler,
    RoomService roomService,
    RoomPlacedFurnitureEntity placed,
    RoomChanges changes,
    RoomFurnisher furnisher,
    FirstRoom firstRoom,
    RoomMainPlayer mainPlayer,
    RoomProfile profile,
    RoomCameraMover cameraMover,
    RoomEffectController effects,
    MultiGameSoundService sounds
) : IDisposable
{
    private const float FurnitureTimeoutSeconds = 8;

    /// <summary>The furniture stands, or has taken too long.</summary>
    private readonly TaskCompletionSource _isFurnished = new();
    private CancellationTokenSource? _following;
    private RoomFurnitureShareEntity? _applied;

    private RoomFurnitureShareEntity? OwnersChanges => changes.OwnerState.CurrentValue;

    public void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _following);

    /// <param name="profileId">The user whose room a profile shows; empty elsewhere.</param>
    public async Task SetupAsync(string profileId, CancellationToken cancel)
    {
        if (profileId != "")
        {
            await furnisher.FurnishAsync(await ReadProfileRoomAsync(profileId, cancel), cancel);
            await mainPlayer.WaitForAvatarAsync(cancel);
            await mainPlayer.StandInMiddleAsync(cancel);
            await profile.SetCameraAsync(cancel);
            await furnisher.ShowRoomAsync(cancel);
            return;
        }
        if (roomService.IsShowroomMode)
        {
            var showroom = roomService.ShowroomPlacements;
            await furnisher.FurnishAsync(showroom?.Placements ?? [], cancel);
            await mainPlayer.ApplyAsync(showroom?.InitialParameter, cancel);
            await furnisher.ShowRoomAsync(cancel);
            return;
        }
        if (_following is null)
            FollowOwnerAsync(CancellationTokenSourceHelper.Recreate(ref _following)).Forget();
        await _isFurnished.Task.WaitAsync(cancel);
        await mainPlayer.TakePlaceAsync(cancel);
        await mainPlayer.StandOnFloorAsync(cancel);
        mainPlayer.ShowToOthers();
        await cameraMover.ShowFacesAsync(cancel);
        await furnisher.ShowRoomAsync(cancel);
    }

    /// <summary>Applies the owner's latest state, again and again. New states wait: frequent ones must not keep a room from loading.</summary>
    private async Task FollowOwnerAsync(CancellationToken cancel)
    {
        Func<bool> hasNews = () => OwnersChanges is { } latest && latest.DirtyTime != _applied?.DirtyTime;
        changes
            .OwnerState.WhereNotNull()
            .Where(entity => entity.DirtyTime == _applied?.DirtyTime)
            .Subscribe(entity => _applied = entity)
            .RegisterTo(cancel);
        while (true)
        {
            await App.Frame.Until(hasNews, cancel);
            var entity = OwnersChanges!;
            try
            {
                if (entity.SharedTime != _applied?.SharedTime)
                    await FurnishAsync(ReadOwnersRoomAsync(cancel), cancel);
                await ApplyAsync(entity, cancel);
            }
            catch (Exception error) when (error is not OperationCanceledException)
            {
                // A broken state is skipped; the next one may be valid.
                App.Log.Error(error);
            }
            await mainPlayer.StandClearAsync(cancel);
            _applied = OwnersChanges?.DirtyTime == entity.DirtyTime ? OwnersChanges : entity;
            _isFurnished.TrySetResult();
        }
    }

    /// <summary>Shows an empty room if the furniture takes too long, so that viewers can at least see the owner.</summary>
    private async Task FurnishAsync(Task<List<RoomFurniturePlacementModel>> reading, CancellationToken cancel)
    {
        if (!_isFurnished.Task.IsCompleted && !await reading.Within(FurnitureTimeoutSeconds, cancel))
        {
            await furnisher.FurnishAsync([], cancel);
            _isFurnished.TrySetResult();
        }
        await furnisher.FurnishAsync(await reading, cancel);
    }

    /// <summary>The saved room with the owner's later changes, and with what the server doesn't know: which member holds which piece.</summary>
    private async Task<List<RoomFurniturePlacementModel>> ReadOwnersRoomAsync(CancellationToken cancel)
    {
        var room = await ReadRoomAsync(matchManager.Match.Owner!.PumloId, cancel);
        var latest = OwnersChanges;
        return
        [
            .. from placement in room
            where latest?.DeletedInstanceIds?.Contains((int)placement.InstanceId) != true
            select latest?.RoomItemsShareData?.FirstOrDefault(piece => piece?.InstanceId == placement.InstanceId)?.ToPlacement() ?? placement,
        ];
    }

    /// <summary>Even an empty room is saved with its wallpaper, so one without anything has never been opened.</summary>
    private async Task<IReadOnlyList<RoomFurniturePlacementModel>> ReadProfileRoomAsync(string pumloId, CancellationToken cancel) =>
        await ReadRoomAsync(pumloId, cancel) is { Count: > 0 } saved ? saved : (await firstRoom.LoadAsync(cancel)).Placements;

    /// <summary>Retries without error dialogs: the user hasn't asked for this, and in a profile the host's sheet would cover them.</summary>
    private async Task<List<RoomFurniturePlacementModel>> ReadRoomAsync(string pumloId, CancellationToken cancel)
    {
        var response = await NetworkUtil.SilentRetryAsync(end => repository.GetRoomFurniturePlacementsAsync(pumloId, end), errorHandler, cancel);
        return response.Result ?? [];
    }

    private async Task ApplyAsync(RoomFurnitureShareEntity entity, CancellationToken cancel)
    {
        var gone = (entity.DeletedInstanceIds ?? []).Select(placed.GetRoomFurniture).OfType<RoomFurniture>().ToList();
        Array.ForEach(entity.DeletedInstanceIds ?? [], id => placed.TakeMissing(id));
        if (gone.Count > 0)
        {
            effects.PlayRemoveItemEffect(gone[0].Owner.Position);
            sounds.PlayRoomSound(RoomSoundFileNames.FurnitureDelete, cancel);
            gone.ForEach(placed.RemoveRoomFurniture);
        }
        var pieces = (entity.RoomItemsShareData ?? []).OfType<RoomFurnitureShareData>().Take(RoomSettings.MaxFurnitureCount).ToList();
        // Each piece has its own position, so none may be moved along with another.
        pieces.ForEach(piece => furnisher.SetParent(piece with { ParentInstanceId = 0 }));
        RoomEnvironmentSaveData?[] held = [entity.Wall, entity.Carpet, entity.Environment, entity.Window, entity.Garden];
        var slots = RoomSettings.DefaultEnvironmentFurniture.Zip(held, static (slot, held) => (slot.Slot, held?.FurnitureId ?? 0));
        await RoomFurnisher.WaitForMostAsync(
            [furnisher.FillSlotsAsync(slots.Where(static slot => slot.Item2 != 0), cancel), .. pieces.Select(piece => ApplyAsync(piece, cancel))],
            cancel
        );
        pieces.ForEach(furnisher.SetParent);
    }

    private async Task ApplyAsync(RoomFurnitureShareData piece, CancellationToken cancel)
    {
        if (placed.GetRoomFurniture(piece.InstanceId) is { } known)
        {
            // Pieces that the owner hasn't changed are left alone: this user's touch may still be on its way to the owner.
            if (_applied?.RoomItemsShareData?.Contains(piece) != true || _applied.SharedTime != OwnersChanges?.SharedTime)
                RoomFurnisher.SetData(known, piece);
        }
        else if (await furnisher.ShowAsync(piece, cancel) is { } made)
            effects.PlayAppearEffect(made.Owner.Position, made.GetItemScale());
    }
}
