namespace Tesmira.Features;

/// <summary>Looks games and worlds up by the names under which they are published.</summary>
public sealed class GameRepository(AppGatewayServer server)
{
    /// <summary>The result is null when no game has the name.</summary>
    public async Task<APIResponse<LiveGameForPrepare?>> GetGameInfoAsync(string serviceName, CancellationToken cancellationToken)
    {
        var response = await server.RequestProtobufAsync<Api.GameGetFromServiceNameRequest, Api.GameGetFromServiceNameResponse>(
            new() { ServiceName = serviceName },
            server.MakeAppGatewayRequestUri("/api/v2/game/get_from_service_name"),
            null,
            cancellationToken
        );
        return response.Select(static reply =>
            reply.Game is not { } game
                ? null
                : new LiveGameForPrepare
                {
                    GameId = (int)game.GameId,
                    Name = game.Name,
                    Type = (LiveGameType)game.Type,
                    MinMember = (int)game.MinMember,
                    MinVersion = game.MinVersion,
                    IconUrl = game.IconUrl,
                }
        );
    }
}
