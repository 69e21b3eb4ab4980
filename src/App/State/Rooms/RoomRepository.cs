namespace Tesmira.Features;

/// <summary>The gateway's calls about rooms and furniture. It never tries again.</summary>
public sealed class RoomRepository(AppGatewayServer server)
{
    public async Task<APIResponse<RoomFurnitureMaster>> GetRoomFurnitureMasterAsync(CancellationToken token) =>
        (await server.RequestGetProtobufAsync<Api.RoomFurnitureMasterListResponse>(At("/api/v2/room/furniture/master/list"), token)).Select(
            static reply => new RoomFurnitureMaster(reply.Categories, reply.Items)
        );

    public async Task<APIResponse<RoomFurnitureInventory>> GetRoomFurnitureInventoryListAsync(CancellationToken token) =>
        (await server.RequestGetProtobufAsync<Api.RoomFurnitureInventoryListResponse>(At("/api/v2/room/furniture/inventory/list"), token)).Select(
            static reply => new RoomFurnitureInventory(reply)
        );

    public async Task<APIResponse<List<RoomFurniturePlacementModel>>> GetRoomFurniturePlacementsAsync(string? pumloId, CancellationToken token)
    {
        if (string.IsNullOrEmpty(pumloId))
            throw new ArgumentException("pumloId is null or empty");
        var address = At("/api/v2/room/furniture/placements/" + Uri.EscapeDataString(pumloId));
        return (await server.RequestGetProtobufAsync<Api.RoomFurniturePlacementsGetResponse>(address, token)).Select(static reply =>
            RoomFurniturePlacementModel.FromList(reply.Placements)
        );
    }

    /// <summary>Tells which room it is: a second program of the user may have gone to another one, whose furniture must stay.</summary>
    public async Task<APIResponse> UpdateMyPlacementsAsync(RoomSave room, CancellationToken token) =>
        await server.RequestProtobufAsync<Api.RoomFurniturePlacementsUpdateRequest, Api.RoomFurniturePlacementsUpdateResponse>(
            RoomFurniturePlacementModel.ToUpdateRequest(room.Placements, room.MediaId),
            At("/api/v2/room/furniture/placements/update"),
            new Dictionary<string, string> { ["x-pumlo-room-id"] = room.RoomId },
            token
        );

    public Task<APIResponse<Api.RoomCreateResponse>> CreateRoomAsync(int mediaId, CancellationToken token) =>
        server.RequestProtobufAsync<Api.RoomCreateRequest, Api.RoomCreateResponse>(new() { MediaId = mediaId }, At("/api/v2/room/create"), token);

    public Task<APIResponse> SetCurrentRoomAsync(string roomId, CancellationToken token) =>
        server.RequestProtobufAsync(new Api.RoomSetCurrentRequest { RoomId = roomId }, At("/api/v2/room/set_current"), token);

    public Task<APIResponse> DeleteRoomAsync(string roomId, CancellationToken token) =>
        server.RequestProtobufAsync(new Api.RoomDeleteRequest { RoomId = roomId }, At("/api/v2/room/delete"), token);

    private Uri At(string path) => server.MakeAppGatewayRequestUri(path);
}
