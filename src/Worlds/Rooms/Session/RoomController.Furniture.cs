/*
 * Turns placement data into standing pieces, adds single pieces from the inventory, and puts
 * pieces away. Every load ends in one of two ways: a free-standing piece goes into _placed and
 * under _objectHolder, while a wall, floor or other shell piece fills its slot. Parents are set
 * only after all loads of a batch have ended. What the owner changes here must then pass through
 * RegisterFurnitureToMovedList or MarkAnyFurnitureDirty, because saving and the visitors' updates
 * both start from there.
 */
namespace Tesmira.Worlds;

// The life of the pieces: loading, placing, putting away.
public sealed partial class RoomController
{
    /// <summary>For developers: the room as it stands, to be used as a showroom.</summary>
    public RoomShowroomPlacements DebugCreateShowroomPlacements() =>
        new(
            _placed.CreateRoomFurnitureSaveEntity(),
            new(
                _cameras.CreateCameraSaveParameter(),
                new(_mainPlayer!.Owner.LocalPosition, _mainPlayer.Owner.LocalRotation),
                _mainPlayer.RidableItem != null ? _mainPlayer.RidableItem.SyncHint : ""
            )
        );

    public async Task DebugLoadShowroomPlacementsAsync(RoomShowroomPlacements showroom)
    {
        // Marked dirty only once the pieces stand, since marking also publishes what _placed holds
        // at that moment.
        await CreateFurnitureObjectOverallAsync(showroom.Placements, Lifetime);
        MarkAnyFurnitureDirty();
        await ApplyInitialParameterAsync(showroom.InitialParameter, Lifetime);
    }

    /// <summary>Replaces all that stands in the room. A slot that the list leaves empty gets its default.</summary>
    private async Task CreateFurnitureObjectOverallAsync(IReadOnlyList<RoomFurniturePlacementModel> placements, CancellationToken cancel)
    {
        _placed.ResetAllFurniture();
        // A visitor's list can be older than the owner's latest deletions, so pieces deleted since
        // are dropped before they are loaded.
        var pieces = placements.Select(RoomFurnitureShareData.Of).Where(piece => !IsDeletedFurnitureData(piece)).ToList();
        var loaded = 0;
        var filled = new HashSet<PlacementType>();
        // Keyed by slot, so if two pieces of one slot fail to load, the one that finishes last is
        // remembered.
        var missing = new Dictionary<PlacementType, long>();
        _roomService.NotifyRoomInitializeProgress(0);
        // The loads end in any order, and a child may be ready before the piece it stands on.
        // Parents are therefore looked up only when all are in.
        await Task.WhenAll(pieces.Select(LoadAsync));
        pieces.ForEach(SetFurnitureParent);
        await Task.WhenAll(
            RoomSettings
                .DefaultEnvironmentFurniture.Where(slot => !filled.Contains(slot.Slot))
                .Select(slot => FillSlotAsync(slot.Slot, slot.FurnitureId, cancel))
        );
        // Comes after the defaults: the default is what stands in the slot, but the id from the
        // list is still handed to _placed as missing.
        foreach (var (slot, furnitureId) in missing)
            _placed.KeepMissingInSlot(slot, furnitureId);

        async Task LoadAsync(RoomFurnitureShareData piece)
        {
            // A piece that can't be loaded is remembered, not dropped. With an instance id it is
            // kept as a whole placement; with id 0 it can only belong to a slot, which is found
            // through its category.
            if (await LoadAndSetupFurnitureObjectByShareDataAsync(piece, cancel) is { } furniture)
                filled.Add(furniture.PlacementType);
            else if (piece.InstanceId != 0)
                _placed.KeepMissing(piece.ToPlacement());
            else if (GetSlotOf(piece.FurnitureId) is { } slot)
                missing[slot] = piece.FurnitureId;
            // With four pieces the steps are 0.25, 0.5, 0.75 and 1. An empty list never gets here,
            // so nothing is divided by zero.
            _roomService.NotifyRoomInitializeProgress(++loaded / (float)pieces.Count);
        }
    }

    private async Task<RoomFurnitureBase?> LoadAndSetupFurnitureObjectByShareDataAsync(RoomFurnitureShareData shareData, CancellationToken cancel)
    {
        // The range is checked before the load, because BuildMode is cast to RoomCameraMode
        // further down. Null means that nothing was made, and the caller decides whether to
        // remember the piece.
        if (
            shareData.BuildMode is < 0 or > (long)RoomCameraMode.Ceiling
            || await _loader.LoadRoomFurnitureAsync(shareData.FurnitureId, _objectHolder.ShellParent, cancel) is not { } loaded
        )
            return null;
        // The deletion is checked again because the owner may have removed the piece while it was
        // loading. A piece that _placed does not accept is destroyed, so no object stands in the
        // room without being listed.
        if (loaded is not RoomFurniture furniture)
            ChangeEnvironmentRelatedFurniture(loaded);
        else if (IsDeletedFurnitureData(shareData) || !_placed.AddRoomFurniture(furniture, shareData.InstanceId))
            loaded.Owner.Destroy();
        else
        {
            _objectHolder.Adopt(furniture, (RoomCameraMode)shareData.BuildMode);
            InitializeGimmickFurniture(furniture);
            SetFurnitureData(furniture, shareData);
        }
        return loaded;
    }

    private static void SetFurnitureData(RoomFurniture furniture, RoomFurnitureShareData shareData)
    {
        // The mask keeps the lowest three bits: 9 becomes 1, and -1 becomes 7.
        furniture.Place(
            RoomUtility.ConvertLongToVector3(shareData.X, shareData.Y, shareData.Z),
            // One of the eight directions, whatever the data says.
            (PlacementDirection)(shareData.PlacePattern & 7),
            (RoomCameraMode)shareData.BuildMode
        );
        // A mode that this piece does not have leaves it in its present one.
        furniture.SetMode(furniture.HasMode(shareData.Mode) ? (int)shareData.Mode : furniture.Mode, shouldNotifyToRemote: false);
    }

    /// <summary>Stacks are one level deep, whatever the data says.</summary>
    private void SetFurnitureParent(RoomFurnitureShareData shareData)
    {
        if (_placed.GetRoomFurniture(shareData.InstanceId) is not { } child)
            return;
        var parent = _placed.GetRoomFurniture((int)shareData.ParentInstanceId);
        // The parent must exist, be another piece and stand on nothing itself, and the child must
        // carry nothing. If B stands on A and C names B, C gets no parent. Null also detaches a
        // child from an earlier parent.
        child.SetParentFurniture(
            parent != null && parent != child && parent.ParentFurniture == null && child.PutOnFurnitureList.Count == 0 ? parent : null
        );
    }

    /// <summary>The slot of what cannot be loaded, and so cannot tell: that of the default in the same category.</summary>
    private PlacementType? GetSlotOf(long furnitureId) =>
        _masterService.GetFurnitureById(furnitureId) is { Category: { } category }
            ? RoomSettings
                .DefaultEnvironmentFurniture.Where(slot => _masterService.GetFurnitureById(slot.FurnitureId)?.Category == category)
                .Select(static slot => (PlacementType?)slot.Slot)
                .FirstOrDefault()
            : null;

    private async Task FillSlotAsync(PlacementType slot, long furnitureId, CancellationToken cancel)
    {
        // Lets callers ask for a slot without checking first: a slot that already holds this piece
        // is not loaded again.
        if (_placed.GetSlotFurnitureId(slot) == furnitureId)
            return;
        // A piece that turns out to belong to another slot is destroyed, so it can't replace what
        // stands there. One that can't be loaded is only noted as missing.
        var loaded = await _loader.LoadRoomFurnitureAsync(furnitureId, _objectHolder.ShellParent, cancel);
        if (loaded != null && loaded.PlacementType == slot)
            ChangeEnvironmentRelatedFurniture(loaded);
        else if (loaded != null)
            loaded.Owner.Destroy();
        else
            _placed.KeepMissingInSlot(slot, furnitureId);
    }

    private void ChangeEnvironmentRelatedFurniture(RoomFurnitureBase furniture)
    {
        // The list and the visible shell change together. Nothing is marked dirty here, since
        // visitors come this way too; the owner's callers do that themselves.
        _placed.FillSlot(furniture);
        _objectHolder.SetShell(furniture);
    }

    /// <summary>From the owner's inventory.</summary>
    private async Task LoadAndSetupFurnitureObjectAsync(long furnitureId, CancellationToken cancel)
    {
        // Read before the wait, so the piece goes to the surface that was on show when it was
        // chosen, even if the camera turns meanwhile.
        var surface = CurrentRoomCameraMode;
        if (await _loader.LoadRoomFurnitureAsync(furnitureId, _objectHolder.ShellParent, cancel) is not { } loaded)
        {
            _ui.ShowNotice(Label.RoomFurnitureLoadingFailed);
            return;
        }
        _triedOn.UpdateSelectedRoomItemSetsIfNeed(furnitureId);
        if (loaded is RoomFurniture furniture)
            InitializeFurnitureObject(furniture, surface);
        else
        {
            // A shell piece has no entry in the moved list. Visitors get the slots as separate
            // fields of the shared entity, so marking is enough.
            ChangeEnvironmentRelatedFurniture(loaded);
            MarkAnyFurnitureDirty();
        }
    }

    private void InitializeFurnitureObject(RoomFurniture furniture, RoomCameraMode surface)
    {
        _objectHolder.Adopt(furniture, surface);
        furniture.Place(furniture.Owner.Parent!.Position, RoomUtility.GetDefaultPlacePattern(surface), surface);
        // Needs the surface and point that Place has just set.
        furniture.MoveTo(GetItemAppearPosition(furniture));
        // Without room the piece is destroyed before it is listed, so there is nothing to undo in
        // _placed or in the moved list.
        if (!_moveController.SearchAndSetEmptyPosition(furniture))
        {
            furniture.Owner.Destroy();
            _ui.ShowFurnitureFullDialog();
            return;
        }
        _placed.AddRoomFurniture(furniture);
        // Its random offset comes from the id that it has just got.
        furniture.MoveTo(furniture.CurrentRoomItemPoint.Position);
        _sounds.PlayRoomSound(RoomSoundFileNames.FurnitureAppear, Lifetime);
        _effects.PlayAppearEffect(furniture.Owner.Position, furniture.GetItemScale());
        // Waits 0.1 s at a fifth of its size, overshoots to 1.2 in 0.25 s and settles at 1 in 0.15
        // s: half a second in all.
        furniture.Owner.LocalScale = new(0.2f);
        furniture.Owner.ScaleTo(new(1.2f), 0.25f).Delay(0.1f).Then(() => furniture.Owner.ScaleTo(Vector3.One, 0.15f));
        InitializeGimmickFurniture(furniture);
        // Set before registering, because the moved list stores a copy of the piece's data, mode
        // included.
        furniture.SetMode(0, shouldNotifyToRemote: false);
        RegisterFurnitureToMovedList(furniture);
        _tutorial.ShowTutorialAsync(2, Lifetime).Forget();
    }

    /// <summary>On the grid, in the middle of what the camera shows of the piece's surface.</summary>
    private Vector3 GetItemAppearPosition(RoomFurniture furniture)
    {
        var origin = furniture.CurrentRoomItemPoint.Position;
        var surface = furniture.Surface;
        var pattern = RoomUtility.GetPlaceLocationPatternByBuildMode(surface);
        // If the view ray does not meet the surface, the piece's own point is used.
        var seen = RoomUtility.Intersect(_worldCamera.RayThrough(new Vector2(App.Screen.Width, App.Screen.Height) / 2), origin, surface) ?? origin;
        // Rounds to the nearest grid step: with a step of 0.5, 1.3 becomes 2.6, then 3, then 1.5.
        // Clamping comes afterwards, as rounding can carry the spot past a limit.
        var spot = Vector2.Round(RoomUtility.ConvertEffectivePosition(seen, pattern) / RoomSettings.GridSize) * RoomSettings.GridSize;
        return RoomUtility.WithEffectivePosition(origin, RoomUtility.ClampTargetPosition(spot, surface, furniture.GetItemScale()), pattern);
    }

    private void InitializeGimmickFurniture(RoomFurniture furniture)
    {
        (furniture as IHostGimmickFurniture)?.Initialize(IsMyAvatarHost);
        // The owner records the change, which publishes it; a visitor only reports the touch. The
        // rising count keeps two touches with the same piece and mode from being equal values. The
        // subscription ends with the piece.
        furniture
            .OnModeChanged.Where(static began => began)
            .Subscribe(_ =>
            {
                if (IsMyAvatarHost)
                    RegisterFurnitureToMovedList(furniture);
                else
                    _touchedFurniture.SetValue(new(furniture.InstanceId, furniture.Mode, _touchCount++));
            })
            .AddTo(furniture);
    }

    private void FinishEdit(RoomFurniture furniture, bool stays)
    {
        if (stays)
            RegisterFurnitureToMovedList(furniture);
        else
        {
            // What stands on the piece goes with it. The list is built anew, so removing pieces
            // can't disturb the loop.
            PutAway([furniture, .. furniture.PutOnFurnitureList]);
            _effects.PlayRemoveItemEffect(furniture.CurrentRoomItemPoint.Position);
        }
    }

    private void PutAway(IReadOnlyList<RoomFurniture> pieces)
    {
        foreach (var piece in pieces)
        {
            // An id moves from one list to the other, so visitors are not told to place a piece
            // that they must also remove.
            _moved.Remove(piece.InstanceId);
            _deleted.Add(piece.InstanceId);
            _placed.RemoveRoomFurniture(piece);
        }
        _sounds.PlayRoomSound(RoomSoundFileNames.FurnitureDelete, Lifetime);
        MarkAnyFurnitureDirty();
    }

    private async Task PutAwayAllFurnitureAsync()
    {
        _eventLogger.Log(EventLogs.RoomPutAwayAllButton);
        // Pieces that could not be loaded are not among _placed.Furniture, so they are dropped
        // separately.
        _placed.ForgetMissing();
        PutAway([.. _placed.Furniture]);
        _spawnManager.RequestInitialSpawn();
        await Task.WhenAll(RoomSettings.DefaultEnvironmentFurniture.Select(slot => FillSlotAsync(slot.Slot, slot.FurnitureId, Lifetime)));
        // PutAway has already marked the room, but before the default shell was loaded; this
        // second mark publishes the slots too.
        MarkAnyFurnitureDirty();
        // In build mode the save comes when that mode ends. Outside it no such moment follows, so
        // the room is saved at once.
        if (!IsEnableBuild)
            await SaveMyPlacementsToServerIfNeededAsync();
    }
}
