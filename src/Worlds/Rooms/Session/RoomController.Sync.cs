/*
 * Carries room changes between devices through synchronized values. The owner publishes one entity
 * with all changes since the last save, stamped with the time of that save (SharedTime) and of the
 * latest change (DirtyTime). A visitor's loop compares both with the entity it applied last: a new
 * SharedTime makes it read the whole room from the server, a new DirtyTime only makes it apply the
 * changes. Touches travel the other way, and the owner turns them into ordinary changes.
 * CreateSynchronizedValues must run before anything else here.
 */
namespace Tesmira.Worlds;

// Keeping the devices in step: the owner's tells, all others follow, and visitors ask the owner when they use a piece.
public sealed partial class RoomController
{
    private SynchronizedValue<int> _buildIndex = null!;
    private SynchronizedValue<bool> _isRoomMode = null!;
    private SynchronizedValue<int> _putAwayAll = null!;
    private SynchronizedValue<RoomFurnitureShareEntity?> _movedRoomItems = null!;
    private SynchronizedValue<TouchedFurniture> _touchedFurniture = null!;
    /// <summary>
    /// Null until the first pass has ended, which makes that pass read the whole room.
    /// </summary>
    private RoomFurnitureShareEntity? _lastAppliedShareEntity;
    /// <summary>
    /// Also tells that the following loop has been started; it is not started again while this is
    /// set.
    /// </summary>
    private CancellationTokenSource? _catchingUp;
    private int _touchCount;

    /// <summary>
    /// Read afresh at each use, so it can differ before and after an await. Null until the owner
    /// has published something.
    /// </summary>
    private RoomFurnitureShareEntity? OwnersChanges => _movedRoomItems.GetReactivePropertyOfHost().CurrentValue;

    /// <summary>Showrooms and profiles are read once; nobody changes them.</summary>
    private bool FollowsOwner => !IsMyAvatarHost && !IsProfile && !_roomService.IsShowroomMode;

    private void CreateSynchronizedValues()
    {
        // May be called again: the first field stands for all, so the values and the camera
        // connection are made once.
        if (_buildIndex is not null)
            return;
        _buildIndex = new("buildIndex", isRemained: true);
        _isRoomMode = new("roomMode", isRemained: true, defaultValue: true);
        _putAwayAll = new("putAwayAll");
        _movedRoomItems = new("moved_room_item", isRemained: true);
        _touchedFurniture = new("touched_furniture");
        _cameras.Connect();
    }

    private void SetupSynchronizedValue(CancellationToken cancel)
    {
        // The owner's own camera follows this value as well, so it is subscribed before the roles
        // part.
        _buildIndex.GetReactivePropertyOfHost().Subscribe(index => ChangeBuildModeCameraByIndex((RoomCameraMode)index)).RegisterTo(cancel);
        if (!IsMyAvatarHost)
        {
            // The value says room mode, the method wants build mode, hence the negation.
            _isRoomMode.GetReactivePropertyOfHost().Subscribe(isRoomMode => ChangeBuildMode(!isRoomMode)).RegisterTo(cancel);
            return;
        }
        // The value present at subscription is not a request, so it is skipped. After it, only a
        // different number counts: 3, 3, 4 puts everything away once.
        _putAwayAll.GetReactivePropertyOfHost().DistinctUntilChanged().Skip(1).Subscribe(_ => PutAwayAllFurnitureAsync().Forget()).RegisterTo(cancel);
        // Touches count only from members of the match.
        _touchedFurniture
            .OnAnyReactivePropertyChanged()
            .Where(touch => _matchManager.Match.TryGetMemberByPumloId(touch.PumloId, out _))
            .Subscribe(touch => SetGimmickFurnitureModeByTouchedFurniture(touch.Value))
            .RegisterTo(cancel);
    }

    private void SetGimmickFurnitureModeByTouchedFurniture(TouchedFurniture touched)
    {
        // The piece may have been put away while the touch was on its way, and the mode comes from
        // another device, so both are checked.
        if (_placed.GetRoomFurniture(touched.InstanceId) is not { } furniture || !furniture.HasMode(touched.Mode))
            return;
        furniture.SetMode(touched.Mode, shouldNotifyToRemote: false);
        // This is what brings the new mode to all visitors, and into the next save.
        RegisterFurnitureToMovedList(furniture);
    }

    private async Task SetupOthersRoomAsync(CancellationToken cancel)
    {
        if (!FollowsOwner)
        {
            // Showroom placements come first and need no request. If the read fails the list is
            // empty, and the room is furnished with the defaults alone.
            var placements =
                _roomService.ShowroomPlacements?.Placements ?? await GetRoomFurniturePlacementsAsync(ProfileAvatarTargetPumloId, cancel) ?? [];
            await CreateFurnitureObjectOverallAsync(placements, cancel);
            await ApplyInitialParameterAsync(_roomService.ShowroomPlacements?.InitialParameter, cancel);
            await ShowRoomAsync(cancel);
            return;
        }
        // The loop has its own token, so cancelling this call ends only the wait below. A later
        // call joins the running loop and returns as soon as the room is ready.
        if (_catchingUp is null)
            FollowOwnerAsync(CancellationTokenSourceHelper.Recreate(ref _catchingUp)).Forget();
        await _roomService.IsRoomInitialized.FirstAsync(static isReady => isReady, cancel);
    }

    /// <summary>Brings the room to the owner's latest word, again and again. What arrives meanwhile waits: a piece that changes every second must not keep a large room from ever loading.</summary>
    private async Task FollowOwnerAsync(CancellationToken cancel)
    {
        Func<bool> hasNews = () => OwnersChanges is { } latest && latest.DirtyTime != _lastAppliedShareEntity?.DirtyTime;
        // A save changes SharedTime but not DirtyTime. Say 5 and 12 were applied and the save
        // makes them 12 and 12: the visitor already has that state, so the entity is only swapped.
        // The next change, 12 and 15, then matches in SharedTime and needs no full read.
        _movedRoomItems
            .GetReactivePropertyOfHost()
            .WhereNotNull()
            .Where(entity => entity.DirtyTime == _lastAppliedShareEntity?.DirtyTime)
            .Subscribe(entity => _lastAppliedShareEntity = entity)
            .RegisterTo(cancel);
        while (true)
        {
            await App.Frame.Until(hasNews, cancel);
            // Held for the whole pass, so that what is applied and what is noted as applied agree.
            var entity = OwnersChanges!;
            if (entity.SharedTime != _lastAppliedShareEntity?.SharedTime)
                await SetupFurnitureOverallAsync(cancel);
            await UpdateFurnitureIfNeededAsync(entity, cancel);
            // If the owner saved during the pass, the newer entity with the same DirtyTime is
            // noted. If there was another change, the old one is noted, and hasNews holds at once
            // for the next pass.
            _lastAppliedShareEntity = OwnersChanges?.DirtyTime == entity.DirtyTime ? OwnersChanges : entity;
            await ShowRoomAsync(cancel);
        }
    }

    private async Task SetupFurnitureOverallAsync(CancellationToken cancel)
    {
        List<RoomFurniturePlacementModel>? placements;
        // Only null, an error, is asked again; an empty list is a valid room. The owner is looked
        // up at each try.
        while ((placements = await GetRoomFurniturePlacementsAsync(_matchManager.Match.Owner!.PumloId, cancel)) is null)
            await App.Frame.Delay(1, cancel);
        await CreateFurnitureObjectOverallAsync(placements, cancel);
    }

    /// <summary>Null after an error, which the user has seen.</summary>
    private async Task<List<RoomFurniturePlacementModel>?> GetRoomFurniturePlacementsAsync(string pumloId, CancellationToken cancel)
    {
        var response = await _repository.GetRoomFurniturePlacementsAsync(pumloId, cancel);
        await _errorHandler.ThrowError(response).WaitAsync(cancel);
        return response.Result;
    }

    private async Task UpdateFurnitureIfNeededAsync(RoomFurnitureShareEntity entity, CancellationToken cancel)
    {
        // The list holds all deletions since the last save, so ids removed in an earlier pass come
        // again. They are no longer found and drop out, without a second sound or effect.
        var gone = (entity.DeletedInstanceIds ?? []).Select(_placed.GetRoomFurniture).OfType<RoomFurniture>().ToList();
        if (gone.Count > 0)
        {
            // Played before the removal, while the piece still has its position, and once for the
            // whole batch.
            _effects.PlayRemoveItemEffect(gone[0].Owner.Position);
            _sounds.PlayRoomSound(RoomSoundFileNames.FurnitureDelete, cancel);
            gone.ForEach(_placed.RemoveRoomFurniture);
        }
        var pieces = (entity.RoomItemsShareData ?? []).OfType<RoomFurnitureShareData>().Take(RoomSettings.MaxFurnitureCount).ToList();
        // Each comes with its own place, so none may be carried along by another.
        pieces.ForEach(piece => SetFurnitureParent(piece with { ParentInstanceId = 0 }));
        // Zip pairs by position, so this order must be that of DefaultEnvironmentFurniture. A null
        // entry leaves its slot as it is.
        RoomEnvironmentSaveData?[] slots = [entity.Wall, entity.Carpet, entity.Environment, entity.Window, entity.Garden];
        await Task.WhenAll([
            .. RoomSettings.DefaultEnvironmentFurniture.Zip(
                slots,
                (slot, held) => held is null ? Task.CompletedTask : FillSlotAsync(slot.Slot, held.FurnitureId, cancel)
            ),
            .. pieces.Select(piece => UpdateFurnitureAsync(piece, cancel)),
        ]);
        // Only now are new pieces loaded and all at their places, so the parents can be found.
        pieces.ForEach(SetFurnitureParent);
    }

    private async Task UpdateFurnitureAsync(RoomFurnitureShareData shareData, CancellationToken cancel)
    {
        // A standing piece is updated in place. It is skipped only if the last applied entity held
        // exactly the same data and belongs to the same save; otherwise the owner's data is set
        // again.
        if (_placed.GetRoomFurniture(shareData.InstanceId) is { } known)
        {
            // What the owner has not changed is left alone: the user's own touch may still be on its way there.
            if (
                _lastAppliedShareEntity?.RoomItemsShareData?.Contains(shareData) != true
                || _lastAppliedShareEntity.SharedTime != OwnersChanges?.SharedTime
            )
                SetFurnitureData(known, shareData);
        }
        else if (await LoadAndSetupFurnitureObjectByShareDataAsync(shareData, cancel) is RoomFurniture made)
            _effects.PlayAppearEffect(made.Owner.Position, made.GetItemScale());
    }

    /// <summary>
    /// Looks at the owner's latest word and not at the entity being applied, so a deletion that
    /// arrives during a load counts too. False for the owner and in rooms that are read once.
    /// </summary>
    private bool IsDeletedFurnitureData(RoomFurnitureShareData shareData) =>
        FollowsOwner && OwnersChanges?.DeletedInstanceIds?.Contains(shareData.InstanceId) == true;
}
