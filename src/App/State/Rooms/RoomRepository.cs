using System.Security.Cryptography;
using Google.Protobuf;

namespace Tesmira.Features;

/// <summary>The gateway's calls about rooms and furniture. It never retries them.</summary>
public sealed class RoomRepository(AppGatewayServer server)
{
    private readonly StaleReadGuard _changes = new();

    public async Task<APIResponse<RoomFurnitureMaster>> GetRoomFurnitureMasterAsync(CancellationToken token) =>
        (await server.RequestGetProtobufAsync<Api.RoomFurnitureMasterListResponse>(UriOf("/api/v2/room/furniture/master/list"), token)).Select(
            static reply => new RoomFurnitureMaster(reply.Categories, reply.Items)
        );

    public async Task<APIResponse<RoomFurnitureInventory>> GetRoomFurnitureInventoryListAsync(CancellationToken token)
    {
        var address = UriOf("/api/v2/room/furniture/inventory/list");
        var response = await _changes.ReadAsync(
            cancel => server.RequestGetProtobufAsync<Api.RoomFurnitureInventoryListResponse>(address, cancel),
            token
        );
        return response.Select(static reply => new RoomFurnitureInventory(reply));
    }

    public async Task<APIResponse<List<RoomFurniturePlacementModel>>> GetRoomFurniturePlacementsAsync(string? pumloId, CancellationToken token)
    {
        if (string.IsNullOrEmpty(pumloId))
            throw new ArgumentException("pumloId is null or empty");
        var address = UriOf("/api/v2/room/furniture/placements/" + Uri.EscapeDataString(pumloId));
        return (await server.RequestGetProtobufAsync<Api.RoomFurniturePlacementsGetResponse>(address, token)).Select(static reply =>
            RoomFurniturePlacementModel.FromList(reply.Placements)
        );
    }

    /// <summary>Sends the room's id: another program of the same user may have switched to another room, whose furniture must stay.</summary>
    /// <param name="basis">The room as it was read before these changes. If the server has another, it refuses them. Null replaces any.</param>
    public async Task<APIResponse> UpdateMyPlacementsAsync(RoomSave room, IReadOnlyList<RoomFurniturePlacementModel>? basis, CancellationToken token)
    {
        var headers = new Dictionary<string, string> { ["x-pumlo-room-id"] = room.RoomId };
        if (basis is not null)
            headers["x-pumlo-room-basis"] = Convert.ToHexString(SHA256.HashData(RoomFurniturePlacementModel.ToUpdateRequest(basis, 0).ToByteArray()));
        var response = await server.RequestProtobufAsync<Api.RoomFurniturePlacementsUpdateRequest, Api.RoomFurniturePlacementsUpdateResponse>(
            RoomFurniturePlacementModel.ToUpdateRequest(room.Placements, room.MediaId),
            UriOf("/api/v2/room/furniture/placements/update"),
            headers,
            token
        );
        // Not ChangeAsync, or opening the room would wait for a slow save. What isn't saved yet is known from RoomSaves.
        _changes.MarkChanged();
        return response;
    }

    public Task<APIResponse> CreateRoomAsync(int mediaId, CancellationToken token) =>
        ChangeAsync(new Api.RoomCreateRequest { MediaId = mediaId }, "/api/v2/room/create", token);

    public Task<APIResponse> SetCurrentRoomAsync(string roomId, CancellationToken token) =>
        ChangeAsync(new Api.RoomSetCurrentRequest { RoomId = roomId }, "/api/v2/room/set_current", token);

    public Task<APIResponse> DeleteRoomAsync(string roomId, CancellationToken token) =>
        ChangeAsync(new Api.RoomDeleteRequest { RoomId = roomId }, "/api/v2/room/delete", token);

    private Task<APIResponse> ChangeAsync<T>(T request, string path, CancellationToken token) =>
        _changes.ChangeAsync(cancel => server.RequestProtobufAsync(request, UriOf(path), cancel), token);

    private Uri UriOf(string path) => server.MakeAppGatewayRequestUri(path);
}
