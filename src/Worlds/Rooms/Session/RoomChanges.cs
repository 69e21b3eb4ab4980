namespace Tesmira.Worlds;

/// <summary>What the owner has changed since the last save. Everybody in the room is told at once, the server when the room is saved.</summary>
public sealed class RoomChanges(
    RoomPlacedFurnitureEntity placed,
    RoomFurnisher furnisher,
    RoomService roomService,
    RoomRepository repository,
    LiveService liveService,
    ErrorHandler errorHandler
) : IDisposable
{
    private readonly CancellationTokenSource _closed = new();

    // What differs from the last save, by instance id.
    private readonly OrderedDictionary<int, RoomFurnitureShareData> _moved = [];
    private readonly List<int> _deleted = [];
    private SynchronizedValue<RoomFurnitureShareEntity?>? _movedRoomItems;
    private float _dirtyTime;
    private float _savedTime;

    /// <summary>The room on show may not be the server's current one: nobody is told, and nothing is saved.</summary>
    public bool IsPaused { get; set; }

    /// <summary>What the owner's device has told last.</summary>
    public ReadOnlyReactiveProperty<RoomFurnitureShareEntity?> OfOwner => _movedRoomItems!.GetReactivePropertyOfHost();

    private bool IsDirty => _dirtyTime != _savedTime;

    public void Connect() => _movedRoomItems ??= new("moved_room_item", isRemained: true);

    public void Dispose() => _closed.Cancel();

    /// <summary>Shows what the server has. The new time of the save makes visitors read the room anew.</summary>
    public async Task BeginAsync(IReadOnlyList<RoomFurniturePlacementModel> placements, CancellationToken cancel)
    {
        _moved.Clear();
        _deleted.Clear();
        await furnisher.FurnishAsync(placements, cancel);
        _dirtyTime = NextTime();
        _savedTime = _dirtyTime;
        Tell();
    }

    /// <summary>The piece, and what stands on it, has moved or changed its mode.</summary>
    public void Add(RoomFurniture furniture)
    {
        foreach (var piece in furniture.PutOnFurnitureList.Prepend(furniture))
        {
            _moved.Remove(piece.InstanceId);
            _moved.Add(piece.InstanceId, RoomFurnitureShareData.Of(piece));
        }
        MarkDirty();
    }

    public void Remove(IReadOnlyList<RoomFurniture> pieces)
    {
        foreach (var piece in pieces)
        {
            _moved.Remove(piece.InstanceId);
            _deleted.Add(piece.InstanceId);
            placed.RemoveRoomFurniture(piece);
        }
        MarkDirty();
    }

    /// <summary>Everything in the room is new to the server. Until it is saved, visitors find it only here.</summary>
    public void AddAll()
    {
        foreach (var piece in placed.Furniture)
            _moved[piece.InstanceId] = RoomFurnitureShareData.Of(piece);
        MarkDirty();
    }

    public void MarkDirty()
    {
        _dirtyTime = NextTime();
        Tell();
    }

    public void Tell()
    {
        if (!IsPaused)
            _movedRoomItems!.SetValue(placed.CreateRoomItemShareEntity(_savedTime, _dirtyTime, _moved.Values, _deleted));
    }

    /// <summary>Saves go one after the other, so that an older one never lands last. False when the server does not have the room.</summary>
    public Task<bool> SaveAsync()
    {
        var saving = SaveAfterAsync(roomService.Saving);
        roomService.Saving = saving;
        return saving;
    }

    /// <summary>Whoever opens their room again at once finds it as they left it.</summary>
    public async Task WaitForEarlierAsync(CancellationToken cancel)
    {
        await EndOf(roomService.Saving).WaitAsync(cancel);
        roomService.Saving = Task.FromResult(true);
    }

    private static async Task EndOf(Task saving) =>
        await saving.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);

    private async Task<bool> SaveAfterAsync(Task earlier)
    {
        await EndOf(earlier);
        while (IsDirty && !IsPaused)
        {
            var covered = _dirtyTime;
            // Not cancelled with the room: a user who leaves at once must not lose it.
            var response = await repository.UpdateMyPlacementsAsync(
                placed.CreateRoomFurnitureSaveEntity(),
                liveService.MediaId.Value,
                CancellationToken.None
            );
            if (response.Ok)
            {
                EndPeriod(covered);
                return true;
            }
            if (
                await errorHandler.ThrowError(response.Error).WaitAsync(_closed.Token) != ErrorHandleResult.CanRecover
                || response.Error.IsServerError
            )
                return false;
        }
        return !IsPaused;
    }

    /// <summary>What has changed during the save stays unsaved, and so the lists stay too.</summary>
    private void EndPeriod(float covered)
    {
        _savedTime = covered;
        if (IsDirty || _closed.IsCancellationRequested)
            return;
        _moved.Clear();
        _deleted.Clear();
        placed.ClearRemovedInstanceId();
        Tell();
    }

    /// <summary>Times name changes, so no two may be equal.</summary>
    private float NextTime() => Math.Max((float)App.Time.Real, MathF.BitIncrement(_dirtyTime));
}
