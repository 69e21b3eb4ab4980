namespace Tesmira.Worlds;

/// <summary>What the owner does with furniture: placing it from the inventory, moving it, and putting it away.</summary>
public sealed class RoomDecorator(
    RoomPlacedFurnitureEntity placed,
    RoomFurnisher furnisher,
    RoomChanges changes,
    RoomObjectHolder holder,
    RoomEffectController effects,
    RoomUIPresenter ui,
    RoomTriedOnSaveService triedOn,
    RoomTutorialPresenter tutorial,
    RoomService roomService,
    WorldSpawnManager spawnManager,
    WorldAvatarManager avatars,
    MultiGameSoundService sounds,
    EventLogger eventLogger
)
{
    /// <summary>Width and depth of where an avatar stands, with the floor before it: the camera looks along -Z, and a piece there would hide them.</summary>
    private static readonly Vector2 PlaceOfAvatar = new(0.75f, 2.25f);

    // The ids of furniture that was chosen in the inventory and is still loading. If its id is removed meanwhile, it is discarded.
    private readonly List<long> _loadingIds = [];

    public bool IsLoading => _loadingIds.Count > 0;

    /// <summary>Whether one more piece may be placed. Tells the user if the room is full.</summary>
    public bool HasSpaceFor(long furnitureId)
    {
        var count = placed.GetPlacedCountByFurnitureId(furnitureId) + _loadingIds.Count(id => id == furnitureId);
        if (count >= ui.GetPlacementLimit(furnitureId))
            return false;
        if (placed.RoomFurnitureCount + _loadingIds.Count < RoomSettings.MaxFurnitureCount)
            return true;
        ui.ShowFurnitureFullDialog();
        return false;
    }

    /// <summary>From the inventory, onto the surface that the camera shows. Returns the piece if it stands there now.</summary>
    /// <param name="drag">Leads to its place; null for the middle of the view.</param>
    public async Task<RoomFurniture?> PlaceAsync(long furnitureId, RoomCameraMode surface, RoomFurnitureDrag? drag, CancellationToken cancel)
    {
        // A slot holds one piece, so the newest choice counts, in whatever order they load.
        if (furnisher.GetSlotOf(furnitureId) is { } slot)
            _loadingIds.RemoveAll(other => furnisher.GetSlotOf(other) == slot);
        _loadingIds.Add(furnitureId);
        RoomFurnitureBase? loaded;
        bool isWanted;
        try
        {
            loaded = await furnisher.LoadAsync(furnitureId, cancel);
        }
        finally
        {
            isWanted = _loadingIds.Remove(furnitureId);
        }
        if (!isWanted)
        {
            if (loaded != null)
                loaded.Owner.Destroy();
            return null;
        }
        if (loaded == null)
        {
            ui.ShowNotice(Label.RoomFurnitureLoadingFailed);
            return null;
        }
        triedOn.UpdateSelectedRoomItemSetsIfNeed(furnitureId);
        if (loaded is RoomFurniture furniture)
            return Place(furniture, surface, drag, cancel) ? furniture : null;
        furnisher.FillSlot(loaded);
        changes.MarkDirty();
        return null;
    }

    /// <summary>Call it when the user has released a piece.</summary>
    public void FinishEdit(RoomFurniture furniture, bool stays, CancellationToken cancel)
    {
        if (stays)
            changes.Add(furniture);
        else
        {
            changes.Remove([furniture, .. furniture.PutOnFurnitureList]);
            sounds.PlayRoomSound(RoomSoundFileNames.FurnitureDelete, cancel);
            effects.PlayRemoveItemEffect(furniture.CurrentRoomItemPoint.Position);
        }
    }

    public async Task PutAwayAllAsync(CancellationToken cancel)
    {
        eventLogger.Log(EventLogs.RoomPutAwayAllButton);
        _loadingIds.Clear();
        changes.RemoveAll();
        sounds.PlayRoomSound(RoomSoundFileNames.FurnitureDelete, cancel);
        spawnManager.RequestInitialSpawn();
        await furnisher.FillSlotsAsync(RoomSettings.DefaultEnvironmentFurniture, cancel);
        changes.MarkDirty();
    }

    /// <summary>False when the surface is full.</summary>
    private bool Place(RoomFurniture furniture, RoomCameraMode surface, RoomFurnitureDrag? drag, CancellationToken cancel)
    {
        holder.AttachToSurface(furniture, surface);
        furniture.Place(furniture.Owner.Parent!.Position, RoomUtility.GetDefaultPlacePattern(surface), surface);
        furniture.MoveTo(GetAppearPosition(furniture, drag?.Ray ?? RayThroughMiddle()));
        if ((drag is null ? FindRoomyPosition(furniture) : FindPositionAtPointer(furniture)) is not { } position)
        {
            furniture.Owner.Destroy();
            ui.ShowFurnitureFullDialog();
            return false;
        }
        furniture.MoveTo(position);
        placed.AddRoomFurniture(furniture);
        // Moved again, because its random offset depends on the id that it has just got.
        furniture.MoveTo(furniture.CurrentRoomItemPoint.Position);
        sounds.PlayRoomSound(RoomSoundFileNames.FurnitureAppear, cancel);
        effects.PlayAppearEffect(furniture.Owner.Position, furniture.GetItemScale());
        furniture.Owner.LocalScale = new(0.2f);
        furniture.Owner.ScaleTo(new(1.2f), 0.25f).Delay(0.1f).Then(() => furniture.Owner.ScaleTo(Vector3.One, 0.15f));
        furnisher.Connect(furniture);
        furniture.SetMode(0, shouldNotifyToRemote: false);
        changes.Add(furniture);
        tutorial.ShowTutorialAsync(2, cancel).Forget();
        return true;
    }

    private Vector3? FindRoomyPosition(RoomFurniture furniture) =>
        RoomUtility.SearchEmptyPosition(
            furniture,
            placed,
            GetKeptFree(furniture),
            furniture.Surface == RoomCameraMode.Floor ? RoomSettings.GridSize : 0
        );

    /// <summary>The user has chosen this place, so the piece may stand close to others, or on one.</summary>
    private Vector3? FindPositionAtPointer(RoomFurniture furniture) =>
        placed.MoveTo(furniture, furniture.CurrentRoomItemPoint.GetPointAsVector2())
            ? furniture.CurrentRoomItemPoint.Position
            : RoomUtility.SearchEmptyPosition(furniture, placed);

    /// <summary>The room's middle isn't the window's while a panel stands beside it.</summary>
    private Ray RayThroughMiddle()
    {
        var camera = roomService.RoomCamera!;
        return camera.RayThrough((Vector2.One + camera.LensShift) / 2 * new Vector2(App.Screen.Width, App.Screen.Height));
    }

    /// <summary>The window, or where the owner stands, who would find themselves inside or behind the new piece.</summary>
    private (Vector3 Center, Vector2 Size)? GetKeptFree(RoomFurniture furniture)
    {
        if (furniture.Surface != RoomCameraMode.Floor)
            return holder.WindowOf(furniture.Surface);
        return furniture is not RoomFurnitureRug && avatars.FindMyAvatar() is { } mine
            ? (mine.Root.Position + Vector3.UnitZ * (PlaceOfAvatar.Y - PlaceOfAvatar.X) / 2, PlaceOfAvatar)
            : null;
    }

    /// <summary>On the grid, where the ray meets the piece's surface.</summary>
    private static Vector3 GetAppearPosition(RoomFurniture furniture, Ray ray)
    {
        var origin = furniture.CurrentRoomItemPoint.Position;
        var surface = furniture.Surface;
        var pattern = RoomUtility.GetPlaceLocationPatternByBuildMode(surface);
        var center = RoomUtility.Intersect(ray, origin, surface) ?? origin;
        var spot = Vector2.Round(RoomUtility.ConvertEffectivePosition(center, pattern) / RoomSettings.GridSize) * RoomSettings.GridSize;
        return RoomUtility.WithEffectivePosition(origin, RoomUtility.ClampTargetPosition(spot, surface, furniture.GetItemScale()), pattern);
    }
}
