/*
 * Reads and updates the rankings of a game through FendleServer. Each public method hands a verb
 * and a request body to CallAsync, which adds the game and media headers, posts the request and
 * unwraps the payload; the method then picks the field that belongs to its verb. The methods come
 * in two families, with scores as int or as string, and the entry type that separates them also
 * decides whether a failed call is repeated.
 */
using System.Globalization;
using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>
/// The defaults stand in for fields that a reply leaves out.
/// </summary>
public sealed record LeaderboardEntryPlayer(string Nickname = "", string IconUrl = "", string AvatarUrl = "");

/// <param name="Rank">0 for a user without an entry.</param>
public sealed record LeaderboardEntry(
    [property: JsonNumberHandling(JsonNumberHandling.AllowReadingFromString)] int Score,
    int Rank,
    LeaderboardEntryPlayer Player
);

/// <param name="Score">A decimal integer of any length.</param>
public sealed record LeaderboardEntryString(string Score, int Rank, LeaderboardEntryPlayer Player);

/// <summary>
/// A game's leaderboards. A failed call returns null or -1 and is only logged, since a message would cover the next game.
/// Calls with numeric scores are made once a game, so they are retried for a while.
/// </summary>
public sealed class MultiGameLeaderboardService(FendleServer server, ErrorHandler errorHandler)
{
    /// <summary>For totals that continue in the next game, which may only read them when the last game has stored them.</summary>
    public AsyncLock Totals { get; } = new();

    /// <summary>
    /// Null can also mean that the call succeeded but its reply held no entry.
    /// </summary>
    public async Task<LeaderboardEntry?> GetRankingInfo(int gameId, int mediaId, string rankingKey, CancellationToken cancel) =>
        (await CallAsync<LeaderboardEntry>("get", gameId, mediaId, new { name = rankingKey }, cancel))?.LeaderboardEntry;

    public async Task<LeaderboardEntry?> UpdateScore(int gameId, int mediaId, string rankingKey, int score, CancellationToken cancel) =>
        (await CallAsync<LeaderboardEntry>("update", gameId, mediaId, new { name = rankingKey, score }, cancel))?.LeaderboardEntry;

    /// <summary>
    /// A failed call must stay distinct from an empty leaderboard, so it gives -1 and not 0.
    /// </summary>
    public async Task<int> GetLeaderboardCount(int gameId, int mediaId, string rankingKey, CancellationToken cancel) =>
        (await CallAsync<LeaderboardEntry>("count", gameId, mediaId, new { name = rankingKey }, cancel))?.LeaderboardCount ?? -1;

    public async Task<LeaderboardEntry[]?> GetLeaderboardEntries(
        int gameId,
        int mediaId,
        string rankingKey,
        int count,
        int offset,
        CancellationToken cancel
    ) => (await CallAsync<LeaderboardEntry>("list", gameId, mediaId, new Page(rankingKey, count, offset), cancel))?.LeaderboardEntries;

    public async Task<LeaderboardEntryString?> GetRankingInfoStringAsync(int gameId, int mediaId, string rankingKey, CancellationToken cancel) =>
        (await CallAsync<LeaderboardEntryString>("get", gameId, mediaId, new { name = rankingKey }, cancel))?.LeaderboardEntry;

    /// <summary>
    /// The score travels as a JSON string, so a total such as 3000000000, which is too large for an
    /// int, arrives intact.
    /// </summary>
    public async Task<LeaderboardEntryString?> UpdateScoreStringAsync(
        int gameId,
        int mediaId,
        string rankingKey,
        string score,
        CancellationToken cancel
    ) => (await CallAsync<LeaderboardEntryString>("update", gameId, mediaId, new { name = rankingKey, score }, cancel))?.LeaderboardEntry;

    /// <summary>
    /// Sends the same request as GetLeaderboardCount, but the entry type makes CallAsync try it
    /// just once.
    /// </summary>
    public async Task<int> GetLeaderboardCountAsync(int gameId, int mediaId, string rankingKey, CancellationToken cancel) =>
        (await CallAsync<LeaderboardEntryString>("count", gameId, mediaId, new { name = rankingKey }, cancel))?.LeaderboardCount ?? -1;

    public async Task<LeaderboardEntryString[]?> GetLeaderboardEntriesStringAsync(
        int gameId,
        int mediaId,
        string rankingKey,
        int count,
        int offset,
        CancellationToken cancel
    ) => (await CallAsync<LeaderboardEntryString>("list", gameId, mediaId, new Page(rankingKey, count, offset), cancel))?.LeaderboardEntries;

    /// <summary>
    /// The verb is the last part of the path: "get" leads to api/v1/leaderboard/entry/get. TEntry
    /// must match the form of the score that the caller expects, and it selects the retries as
    /// well.
    /// </summary>
    private async Task<Payload<TEntry>?> CallAsync<TEntry>(string verb, int gameId, int mediaId, object request, CancellationToken cancel)
    {
        var headers = new Dictionary<string, string>
        {
            ["X-PUMLO-MEDIA-ID"] = mediaId.ToString(CultureInfo.InvariantCulture),
            ["X-PUMLO-GAME-ID"] = gameId.ToString(CultureInfo.InvariantCulture),
        };
        var uri = server.MakeRequestUri("api/v1/leaderboard/entry/" + verb);
        // A new entry type would fall into the branch without retries.
        var reply =
            typeof(TEntry) == typeof(LeaderboardEntry)
                ? await NetworkUtil.RetryAFewTimesAsync(RequestAsync, errorHandler, cancel)
                : await RequestAsync(cancel);
        // Null after a failure as well as for a reply without a payload; the callers turn both
        // into null or -1.
        return reply.Ok ? reply.Result.Payload : null;

        // Repeated attempts share the address, body and extra headers, while FendleServer asks for
        // the user's headers again at each one.
        Task<APIResponse<Reply<TEntry>>> RequestAsync(CancellationToken cancel) => server.RequestAsync<Reply<TEntry>>(request, uri, headers, cancel);
    }

    /// <summary>
    /// The attributes fix the lower-case names, to match the anonymous request objects of the other
    /// verbs.
    /// </summary>
    private sealed record Page(
        [property: JsonPropertyName("name")] string Name,
        [property: JsonPropertyName("count")] int Count,
        [property: JsonPropertyName("offset")] int Offset
    );

    private sealed record Reply<TEntry>(Payload<TEntry>? Payload);

    /// <summary>
    /// One shape serves all four verbs, and each caller reads only the field for its own.
    /// </summary>
    private sealed record Payload<TEntry>(TEntry? LeaderboardEntry, int LeaderboardCount, TEntry[]? LeaderboardEntries);
}
