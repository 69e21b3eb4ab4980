/*
 * Serves the signed-in user's score of the day, missions and weekly ranking, the score of a single
 * live, and the claiming of mission rewards, all worked out by Standings.
 */
using System.Text.Json;

namespace Tesmira.LocalServers;

/// <summary>What the host's pages on rank, event and missions show.</summary>
internal sealed class StandingRoutes(Standings standings, Lives lives, Users users) : IFeature
{
    private const int RankingLength = 5;

    public void Map(Routes routes)
    {
        routes.Gateway.MapPost("v1/live/standing", (HttpContext context) => Of(Gateway.CurrentUser(context)));
        routes.Host.MapGet(
            "lives/{id:int}/score",
            (int id) => lives.Find(id) is { } live ? Results.Json(standings.Of(live).Score) : Results.NotFound()
        );
        routes.Gateway.MapCall<MissionRequest>("v1/mission/claim", Claim);
    }

    /// <summary>
    /// Claiming again on the same day also ends in Done, without a second payment, while an unknown
    /// or unreached mission throws in Standings.
    /// </summary>
    private IResult Claim(User currentUser, MissionRequest mission)
    {
        standings.Claim(currentUser.Id, mission.MissionId);
        return Gateway.Done();
    }

    private IResult Of(User currentUser)
    {
        // Week is sorted best first, so Take keeps the top five, or fewer if fewer owners had
        // lives, and only those users are looked up.
        var ranking = standings.Week().Take(RankingLength).Select(standing => (User: users.Get(standing.User), standing.Score));
        var response = new
        {
            Today = standings.Today(currentUser.Id),
            Missions = standings.MissionsOf(currentUser.Id),
            Ranking = ranking.Select(entry => new
            {
                entry.User.Name,
                entry.User.IconUrl,
                entry.Score,
            }),
        };
        return Gateway.Answer(JsonSerializer.SerializeToNode(response, JsonSerializerOptions.Web)!.AsObject());
    }

    [CamelCase]
    private sealed record MissionRequest(int MissionId);
}
