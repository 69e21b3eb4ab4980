namespace Tesmira.Features;

/// <summary>A room as it is sent to the server.</summary>
/// <param name="RoomId">Empty for the current one.</param>
/// <param name="MediaId">The live that shows it; 0 for none.</param>
public sealed record RoomSave(string RoomId, IReadOnlyList<RoomFurniturePlacementModel> Placements, int MediaId);

/// <summary>Saves the user's room on the server, which may take longer than the room is open.</summary>
public sealed class RoomSaves(RoomRepository repository, ErrorHandler errorHandler)
{
    private readonly LatestStateSaver<RoomSave> _saves = new(repository.UpdateMyPlacementsAsync, errorHandler);
    private RoomSave? _newest;

    /// <summary>Completes when the server has the room, or refuses it.</summary>
    public Task Running { get; private set; } = Task.CompletedTask;

    /// <summary>Whether the server does not have the newest room yet.</summary>
    public bool IsPending => _saves.IsPending;

    /// <summary>The placements of a room that the server doesn't have yet; null if it has the newest ones.</summary>
    public IReadOnlyList<RoomFurniturePlacementModel>? FindUnsaved(string roomId) =>
        IsPending && _newest?.RoomId == roomId ? _newest.Placements : null;

    /// <summary>False when the server does not have the room.</summary>
    public async Task<bool> SaveAsync(RoomSave room)
    {
        _newest = room;
        var saving = _saves.SaveAsync(room);
        Running = saving;
        return (await saving).Ok;
    }
}
