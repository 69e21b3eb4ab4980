namespace Tesmira.Features;

/// <summary>A room as it is sent to the server.</summary>
/// <param name="RoomId">Empty for the current one.</param>
/// <param name="MediaId">The live that shows it; 0 for none.</param>
public sealed record RoomSave(string RoomId, IReadOnlyList<RoomFurniturePlacementModel> Placements, int MediaId);

/// <summary>
/// Saves the user's room on the server, which may take longer than the room is open. If another program of the same user has saved the room
/// meanwhile, the changes of both are joined.
/// </summary>
public sealed class RoomSaves
{
    /// <summary>How often a room is joined with that of another program before the user hears that it can't be saved.</summary>
    private const int MaxJoins = 3;

    private readonly RoomRepository _repository;
    private readonly RoomFurnitureMasterService _furniture;
    private readonly ErrorHandler _errorHandler;
    private readonly LatestStateSaver<RoomSave> _saves;
    private readonly Subject<RoomUpdate> _changedElsewhere = new();
    private readonly Subject<string> _deletedElsewhere = new();

    /// <summary>What was sent without a response. The server may have any of it.</summary>
    private readonly List<IReadOnlyList<RoomFurniturePlacementModel>> _unanswered = [];

    private (string RoomId, IReadOnlyList<RoomFurniturePlacementModel> Placements) _stored = ("", []);
    private RoomSave? _newest;
    private Task _running = Task.CompletedTask;

    public RoomSaves(RoomRepository repository, RoomFurnitureMasterService furniture, ErrorHandler errorHandler)
    {
        _repository = repository;
        _furniture = furniture;
        _errorHandler = errorHandler;
        _saves = new(SendAsync, errorHandler);
    }

    /// <summary>Emits what another program has saved in a room that this one is saving.</summary>
    public Observable<RoomUpdate> ChangedElsewhere => _changedElsewhere;

    /// <summary>Emits the id of a room that can't be saved because another program has deleted it.</summary>
    public Observable<string> DeletedElsewhere => _deletedElsewhere;

    /// <summary>Whether the server does not have the newest room yet.</summary>
    public bool IsPending => _saves.IsPending;

    /// <summary>Whether the last save was refused, or got no answer.</summary>
    public bool HasFailed => IsPending && _running.IsCompleted;

    /// <summary>The placements of a room that the server doesn't have yet; null if it has the newest ones.</summary>
    public IReadOnlyList<RoomFurniturePlacementModel>? FindUnsaved(string roomId) =>
        IsPending && _newest?.RoomId == roomId ? _newest.Placements : null;

    /// <summary>Call it with the room that is shown, as the server has it. Changes are saved on top of that.</summary>
    public void Begin(string roomId, IReadOnlyList<RoomFurniturePlacementModel> placements)
    {
        // What isn't saved yet was changed on top of an older state, which another program may have changed since.
        if (FindUnsaved(roomId) is null)
            _stored = (roomId, placements);
    }

    /// <summary>False when the server does not have the room.</summary>
    public Task<bool> SaveAsync(RoomSave room) => FollowAsync(room, _saves.SaveAsync(room));

    /// <summary>Saves a room that the user is still decorating. They don't hear of a failure until they want it saved.</summary>
    public Task<bool> SaveDraftAsync(RoomSave room) => FollowAsync(room, _saves.SaveSilentlyAsync(room));

    private async Task<bool> FollowAsync(RoomSave room, Task<APIResponse> saving)
    {
        _newest = room;
        _running = saving;
        return (await saving).Ok;
    }

    private async Task<APIResponse> SendAsync(RoomSave room, CancellationToken cancel)
    {
        for (var joins = 0; ; joins++)
        {
            _unanswered.Add(room.Placements);
            var basis = _stored.RoomId == room.RoomId ? _stored.Placements : null;
            var response = await _repository.UpdateMyPlacementsAsync(room, basis, cancel);
            if (response.Ok)
            {
                _unanswered.Clear();
                _stored = (room.RoomId, room.Placements);
                return response;
            }
            if (response.Error.Code == ServerErrorCode.RoomDeleted)
            {
                // There is nothing left to save.
                _errorHandler.ThrowError(response.Error with { ShowType = ShowType.Message });
                _deletedElsewhere.OnNext(room.RoomId);
                return APIResponse.Success;
            }
            if (response.Error.Code != ServerErrorCode.RoomOutdated || joins == MaxJoins)
                return response;
            // The other program may have placed furniture that the user has won since the room was opened here.
            var inventory = await _furniture.GetMyInventoryAsync(cancel);
            if (!inventory.Ok)
                return inventory;
            room = room with { Placements = Join(room, basis!, inventory.Result) };
        }
    }

    /// <summary>Continues from the room as the server has it now. Returns what to save there.</summary>
    private IReadOnlyList<RoomFurniturePlacementModel> Join(
        RoomSave room,
        IReadOnlyList<RoomFurniturePlacementModel> before,
        RoomFurnitureInventory inventory
    )
    {
        var latest = RoomFurniturePlacementModel.FromList(inventory.Rooms.FirstOrDefault(one => one.RoomId == room.RoomId)?.Placements);
        _stored = (room.RoomId, latest);
        // A save of this program has arrived, and only its response was lost.
        if (_unanswered.Exists(latest.SequenceEqual))
            return room.Placements;
        var update = new RoomUpdate(room.RoomId, before, latest, LimitOf);
        _changedElsewhere.OnNext(update);
        return update.ApplyTo(room.Placements);
    }

    private long LimitOf(long furnitureId) =>
        _furniture.MyInventory?.InventoryItemList.FirstOrDefault(item => item.FurnitureId == furnitureId)?.MaxPlaceableCount ?? 0;
}
