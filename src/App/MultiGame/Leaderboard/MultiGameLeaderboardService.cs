/*
 * Asks the server about a game's leaderboards and records scores there. Each public method picks a
 * verb and a request body, and AskAsync sends them with the media and game ids as headers. The
 * answers share one payload shape, from which each method takes the field that belongs to its
 * verb. No state is kept between calls.
 */
using System.Globalization;

namespace Tesmira.Features;

public sealed record LeaderboardEntryPlayer(string Nickname = "", string IconUrl = "", string AvatarUrl = "");

/// <param name="Score">A decimal integer of any length.</param>
/// <param name="Rank">0 for a user without an entry.</param>
/// <param name="Player">Whose entry it is.</param>
public sealed record LeaderboardEntryString(string Score, int Rank, LeaderboardEntryPlayer Player);

/// <summary>A game's leaderboards. A failed call gives null or -1, and shows no error.</summary>
public sealed class MultiGameLeaderboardService(FendleServer server)
{
    public async Task<LeaderboardEntryString?> GetRankingInfoStringAsync(int gameId, int mediaId, string rankingKey, CancellationToken cancel) =>
        (await AskAsync("get", gameId, mediaId, new { name = rankingKey }, cancel))?.LeaderboardEntry;

    /// <summary>
    /// The score travels as text, so a number too long for an integer type keeps all its digits.
    /// </summary>
    public async Task<LeaderboardEntryString?> UpdateScoreStringAsync(
        int gameId,
        int mediaId,
        string rankingKey,
        string score,
        CancellationToken cancel
    ) => (await AskAsync("update", gameId, mediaId, new { name = rankingKey, score }, cancel))?.LeaderboardEntry;

    /// <summary>
    /// A missing payload turns the count into null and then -1, so an empty leaderboard, 0, stays
    /// distinct from a failed call.
    /// </summary>
    public async Task<int> GetLeaderboardCountAsync(int gameId, int mediaId, string rankingKey, CancellationToken cancel) =>
        (await AskAsync("count", gameId, mediaId, new { name = rankingKey }, cancel))?.LeaderboardCount ?? -1;

    /// <summary>
    /// Count and offset go out as given, without a range check here. Null means that no list came;
    /// an empty array is an answer.
    /// </summary>
    public async Task<LeaderboardEntryString[]?> GetLeaderboardEntriesStringAsync(
        int gameId,
        int mediaId,
        string rankingKey,
        int count,
        int offset,
        CancellationToken cancel
    ) =>
        (
            await AskAsync(
                "list",
                gameId,
                mediaId,
                new
                {
                    name = rankingKey,
                    count,
                    offset,
                },
                cancel
            )
        )?.LeaderboardEntries;

    /// <summary>
    /// The verb ends the path: "list" asks api/v1/leaderboard/entry/list.
    /// </summary>
    private async Task<Payload?> AskAsync(string verb, int gameId, int mediaId, object request, CancellationToken cancel)
    {
        var headers = new Dictionary<string, string>
        {
            ["X-PUMLO-MEDIA-ID"] = mediaId.ToString(CultureInfo.InvariantCulture),
            ["X-PUMLO-GAME-ID"] = gameId.ToString(CultureInfo.InvariantCulture),
        };
        var reply = await server.RequestAsync<Reply>(request, server.MakeRequestUri("api/v1/leaderboard/entry/" + verb), headers, cancel);
        // A reply that is Ok but carries no payload also ends as null, so callers cannot tell it
        // from a failure.
        return reply.Ok ? reply.Result.Payload : null;
    }

    private sealed record Reply(Payload? Payload);

    private sealed record Payload(LeaderboardEntryString? LeaderboardEntry, int LeaderboardCount, LeaderboardEntryString[]? LeaderboardEntries);
}
