/*
 * Answers the request for the list of broadcasts with an empty array, without looking anything up.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>Broadcasts. Nobody is on air yet.</summary>
internal static class LiveRoutes
{
    public static void Map(IEndpointRouteBuilder gateway) =>
        gateway.MapPost("v1/media/streamer/list_from_pumloid", () => Gateway.Answer(new JsonObject { ["medias"] = new JsonArray() }));
}
