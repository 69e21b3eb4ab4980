/*
 * Serves the season's rankings, the caller's own standing and their partners as REST calls, and
 * the medal ranking as a leaderboard through the gateway. RankingOf and SeasonOf turn a request
 * into a ranking and a season, FishingRankings supplies the ranked users, and Row or Entry shapes
 * them for the REST or gateway reply. REST calls take the season from the caller's angler, while
 * gateway calls take the given period or the season at the server's time. Two image routes
 * redirect to the same path without its size.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>The season's rankings, and each user's fishing partners. The gateway's leaderboard is the ranking by medals.</summary>
internal sealed class FishingRankingRoutes(FishingCalls calls, StoredAnglers anglers, FishingRankings rankings, Users users, TimeProvider clock)
    : IFeature
{
    private const int LeaderboardPageSize = 50;

    public void Map(Routes routes)
    {
        var api = calls.On(routes);
        api.Get("ranking/get", call => Row(rankings.Of(call.User, RankingOf(call), SeasonOf(call))));
        // Offset and count must be numbers from 0, or the call is refused. PageSize also cuts
        // count down to its maximum, so a caller may get fewer rows than asked for.
        api.Get(
            "ranking/list",
            call => new { ranking_list = rankings.Range(RankingOf(call), SeasonOf(call), call.Number("offset"), call.PageSize("count")).Select(Row) }
        );
        api.Get("ranking/info/list", call => Periods(RankingOf(call), anglers.Read(call.User.Id)));
        api.Get("collab_bonus/get", call => OwnCollabs(rankings.Of(call.User, FishingRankings.Collabs, SeasonOf(call))));
        api.Get("collab_bonus/list", Partners);
        routes.Gateway.MapCall<Board>(
            "v1/game/leaderboard/entry/get",
            (user, board) => Gateway.Answer(new JsonObject { ["entry"] = Entry(rankings.Of(user, FishingRankings.Medals, SeasonOf(board))) })
        );
        routes.Gateway.MapCall<Board>("v1/game/leaderboard/entry/list", (_, board) => Page(board));
        // The program's leaderboard requests each image in this size.
        routes.Open.MapGet("images/faces/{file}/64", (HttpContext context) => RedirectWithoutSize(context)).AllowAnonymous();
        routes.Open.MapGet("images/people/{user}/{file}/64", (HttpContext context) => RedirectWithoutSize(context)).AllowAnonymous();
    }

    private int SeasonOf(FishingCall call) => anglers.Read(call.User.Id).Season.Id;

    /// <summary>A period is a season; 0 is the current one.</summary>
    private int SeasonOf(Board board) => board.PeriodId > 0 ? board.PeriodId : FishingCalendar.SeasonOf(clock.GetUtcNow());

    /// <summary>
    /// The keys of Scores are the valid types. Because an unknown one is refused here, Periods can
    /// look its ranking up without a check.
    /// </summary>
    private static string RankingOf(FishingCall call) =>
        FishingRankings.Scores.ContainsKey(call.Text("type"))
            ? call.Text("type")
            : throw new RefusedException(ErrorCode.NotFound, "There is no such ranking.");

    private static object Row(RankedUser row) =>
        new
        {
            rank = row.Rank,
            user_id = row.User.Id,
            score = row.Score,
            nickname = row.User.Name,
            icon_url = row.User.IconUrl,
        };

    /// <summary>
    /// Lists a single period, the angler's season, with the same times for display and for running.
    /// is_regist turns true once the angler's score in this ranking is above 0.
    /// </summary>
    private static object Periods(string ranking, Angler angler)
    {
        var start = angler.SeasonStart.ToUnixTimeSeconds();
        var end = angler.SeasonEnd.ToUnixTimeSeconds();
        var period = new
        {
            ranking_type = ranking,
            disp_start_time = start,
            disp_end_time = end,
            start_time = start,
            end_time = end,
            is_disp = true,
            is_regist = FishingRankings.Scores[ranking](angler.Season) > 0,
        };
        return new { ranking_list = new[] { period } };
    }

    private static object OwnCollabs(RankedUser user) =>
        new
        {
            total_collab_point = user.Score,
            ranking = user.Rank,
            icon_url = user.User.IconUrl,
        };

    private object Partners(FishingCall call)
    {
        // Sorting comes before paging, so that offset 0 starts at the partner with the most
        // points. Offset and count are read at once, but the rows are only produced while the
        // reply is serialized.
        var closest = anglers
            .Read(call.User.Id)
            .Partners.OrderByDescending(partner => partner.Value.Points)
            .Skip(call.Number("offset"))
            .Take(call.PageSize("count"));
        return new
        {
            collab_bonus_list = from partner in closest
            let user = users.Find(partner.Key)!
            select new
            {
                // The row is built from the user found by the partner's key, so that user must
                // still exist.
                user_id = user.Id,
                nickname = user.Name,
                icon_url = user.IconUrl,
                collab_point = partner.Value.Points,
                last_collab_time = partner.Value.LastTime.ToUnixTimeSeconds(),
            },
        };
    }

    private IResult Page(Board board)
    {
        // Pages count from 1, and a page of 0 or below is served as the first.
        var page = Math.Max(1, board.Page);
        // Asks for one row more than a page holds, to learn whether another page follows. Page 3
        // starts at offset 100 and asks for 51. The 1L makes the product a long, so a very high
        // page number does not overflow.
        var rows = rankings.Range(FishingRankings.Medals, SeasonOf(board), (page - 1L) * LeaderboardPageSize, LeaderboardPageSize + 1);
        // The extra row is left out of the entries and serves only the comparison for next. With
        // 51 rows next is page + 1, and with 50 or fewer it is 0, which means no further page.
        JsonArray entries = [.. rows.Take(LeaderboardPageSize).Select(Entry)];
        var pagination = new JsonObject
        {
            ["current"] = page,
            ["next"] = rows.Count > entries.Count ? page + 1 : 0,
            ["currentItems"] = entries.Count,
        };
        return Gateway.Answer(new JsonObject { ["pagination"] = pagination, ["entries"] = entries });
    }

    private static JsonObject Entry(RankedUser row) =>
        new()
        {
            ["pumloId"] = row.User.Id,
            ["rank"] = row.Rank,
            ["score"] = row.Score,
            ["streamerUser"] = new JsonObject
            {
                ["pumloId"] = row.User.Id,
                ["nickname"] = row.User.Name,
                ["iconUrl"] = row.User.IconUrl,
            },
        };

    /// <summary>
    /// Cuts the three characters of "/64" off the end, so "/images/faces/a.png/64" leads to
    /// "/images/faces/a.png". ToUriComponent keeps the path escaped, as a redirect target has to
    /// be.
    /// </summary>
    private static IResult RedirectWithoutSize(HttpContext context) => Results.LocalRedirect(context.Request.Path.ToUriComponent()[..^"/64".Length]);

    [CamelCase]
    private sealed record Board(int PeriodId, int Page);
}
