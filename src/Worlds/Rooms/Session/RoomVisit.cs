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
    RoomMainPlayer mainPlayer,
    RoomEffectController effects,
    MultiGameSoundService sounds
) : IDisposable
{
    private const float SecondsBeforeEmptyRoom = 8;

    private CancellationTokenSource? _following;
    private RoomFurnitureShareEntity? _applied;

    private RoomFurnitureShareEntity? OwnersChanges => changes.OfOwner.CurrentValue;

    public void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _following);

    /// <param name="profileId">Whose room a profile shows; empty elsewhere.</param>
    public async Task SetupAsync(string profileId, CancellationToken cancel)
    {
        if (profileId != "" || roomService.IsShowroomMode)
        {
            var showroom = roomService.ShowroomPlacements;
            await furnisher.FurnishAsync(showroom?.Placements ?? await ReadRoomAsync(profileId, cancel), cancel);
            await mainPlayer.ApplyAsync(showroom?.InitialParameter, cancel);
            await furnisher.ShowRoomAsync(cancel);
            return;
        }
        if (_following is null)
            FollowOwnerAsync(CancellationTokenSourceHelper.Recreate(ref _following)).Forget();
        await roomService.IsRoomInitialized.FirstAsync(static isReady => isReady, cancel);
    }

    /// <summary>Brings the room to the owner's latest word, again and again. What arrives meanwhile waits: a piece that changes every second must not keep a large room from ever loading.</summary>
    private async Task FollowOwnerAsync(CancellationToken cancel)
    {
        Func<bool> hasNews = () => OwnersChanges is { } latest && latest.DirtyTime != _applied?.DirtyTime;
        changes
            .OfOwner.WhereNotNull()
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
                // A broken state is skipped; the next one may be sound.
                App.Log.Error(error);
            }
            _applied = OwnersChanges?.DirtyTime == entity.DirtyTime ? OwnersChanges : entity;
            await furnisher.ShowRoomAsync(cancel);
        }
    }

    /// <summary>Viewers have come to see the owner, who stands in an empty room while its furniture cannot be had.</summary>
    private async Task FurnishAsync(Task<List<RoomFurniturePlacementModel>> reading, CancellationToken cancel)
    {
        if (!roomService.IsRoomInitialized.Value && await Task.WhenAny(reading, App.Frame.Delay(SecondsBeforeEmptyRoom, cancel)) != reading)
        {
            await furnisher.FurnishAsync([], cancel);
            await furnisher.ShowRoomAsync(cancel);
        }
        await furnisher.FurnishAsync(await reading, cancel);
    }

    /// <summary>As it is now: the server does not know what the owner has changed since, nor who holds what.</summary>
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

    /// <summary>Quietly until it succeeds: a visitor has not asked for this call, and over a profile's notice lies the host's sheet.</summary>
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
        // Each comes with its own place, so none may be carried along by another.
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
            // What the owner has not changed is left alone: the user's own touch may still be on its way there.
            if (_applied?.RoomItemsShareData?.Contains(piece) != true || _applied.SharedTime != OwnersChanges?.SharedTime)
                RoomFurnisher.SetData(known, piece);
        }
        else if (await furnisher.ShowAsync(piece, cancel) is { } made)
            effects.PlayAppearEffect(made.Owner.Position, made.GetItemScale());
    }
}
