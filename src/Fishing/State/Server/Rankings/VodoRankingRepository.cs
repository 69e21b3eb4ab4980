/*
 * Keeps a growing list of leaderboard entries in a Cache object and serves ranges of rows from it.
 * GetRankingData loads pages in order through RequestNext until the range is covered, the server
 * has no more pages, a request fails or the cache is replaced. RequestAsync sends the calls for
 * both the list and the user's own row. Set GameId and PeriodId before the first read, and call
 * ClearCache after changing them. Dispose cancels requests still in flight.
 */
namespace Tesmira.Fishing;

/// <summary>Reads the gateway's leaderboard page by page, and returns ranges of what it has read.</summary>
public sealed class VodoRankingRepository(AppGatewayServer appGatewayServer) : IDisposable
{
    private const int FixedRankingType = 2;
    private const int FixedTargetType = 1;
    private const string ImageSuffix = "/64";

    /// <summary>
    /// Its token goes into each request, so one Cancel in Dispose stops them together.
    /// </summary>
    private readonly CancellationTokenSource _lifetime = new();
    /// <summary>
    /// Replaced as a whole, not emptied, so that a load already running can tell by reference that
    /// its cache is out of date.
    /// </summary>
    private Cache _cache = new();

    /// <summary>
    /// Read when a request is sent. Setting either id leaves the cached rows in place, so rows of
    /// the previous leaderboard are returned until ClearCache runs.
    /// </summary>
    public int GameId { get; set; }
    public int PeriodId { get; set; }

    public void ClearCache() => _cache = new();

    /// <summary>The user's own row; null when the server does not return it.</summary>
    public async Task<VodoRankingEntity?> GetSelfData() => (await RequestAsync("get", _cache.NextPage))?.Entry?.ToRow();

    /// <summary>The rows at these positions, counted from 1, as far as they exist and the server returns them.</summary>
    public async Task<Dictionary<int, VodoRankingEntity>> GetRankingData(int startRankIndex, int endRankIndex)
    {
        // The reference is held across the awaits below. If ClearCache runs meanwhile, loading
        // stops and the rows come from this older cache, never from a mixture of two.
        var cache = _cache;
        // Pages load one after another because each reply names the next. With 20 entries a page
        // and endRankIndex 25, an empty cache needs two requests.
        while (cache == _cache && cache.Entries.Count < endRankIndex && !cache.IsLoadEnd)
        {
            // A failed request ends the loading but not the call: rows read so far are still
            // returned. NextPage has not moved, so a later call asks for the same page again.
            if (!await RequestNext(cache))
                break;
        }
        var rows = new Dictionary<int, VodoRankingEntity>();
        // Positions start at 1 and list indexes at 0. With 5 entries, a range of 3 to 10 yields
        // positions 3, 4 and 5. A start below 1 yields an empty dictionary. The key is the place
        // in the list, which need not equal the row's Rank.
        for (var position = startRankIndex; position >= 1 && position <= Math.Min(endRankIndex, cache.Entries.Count); position++)
            rows[position] = cache.Entries[position - 1].ToRow();
        return rows;
    }

    public void Dispose() => _lifetime.Cancel();

    /// <summary>
    /// False means that no payload came. True means that the cache has moved on, whether through
    /// this call or another one, so the caller can check its condition again.
    /// </summary>
    private async Task<bool> RequestNext(Cache cache)
    {
        // Remembered before the await, to be compared with NextPage once the reply is in.
        var page = cache.NextPage;
        if (await RequestAsync("list", page) is not { } payload)
            return false;
        // Two ranges may have requested the same page; it is added only once.
        if (cache.NextPage != page || cache.IsLoadEnd)
            return true;
        // A missing entry list counts as an empty page, and the pagination below still decides
        // whether to go on.
        cache.Entries.AddRange(payload.Entries ?? []);
        // Next = 3 makes page 3 the next request; 0, or no pagination at all, marks the end and
        // stops further loading.
        if (payload.Pagination is { Next: not 0 and var next })
            cache.NextPage = next;
        else
            cache.IsLoadEnd = true;
        return true;
    }

    private async Task<Payload?> RequestAsync(string path, int page)
    {
        var reply = await appGatewayServer.RequestServerWithTypeAsync<VodoLeaderBoardEntryRequest, Reply?>(
            new(GameId, PeriodId, FixedRankingType, FixedTargetType, Previous: false, "score", page),
            appGatewayServer.MakeAppGatewayRequestUri("api/v1/game/leaderboard/entry/" + path),
            _lifetime.Token
        );
        // A missing body and one whose Ok is false both become null, so callers have one failure
        // case to handle.
        return reply.Result is { Ok: true } body ? body.Payload : null;
    }

    private sealed class Cache
    {
        public List<VodoLeaderboardEntry> Entries { get; } = [];
        public int NextPage { get; set; } = 1;
        public bool IsLoadEnd { get; set; }
    }

    private sealed record VodoLeaderBoardEntryRequest(
        int GameId,
        int PeriodId,
        int RankingType,
        int TargetType,
        bool Previous,
        string Name,
        int Page
    );

    private sealed record Reply(bool Ok, Payload? Payload);

    private sealed record Payload(VodoLeaderboardEntry? Entry, List<VodoLeaderboardEntry>? Entries, VodoLeaderBoardPagination? Pagination);

    /// <param name="Next">0 after the last page.</param>
    private sealed record VodoLeaderBoardPagination(int Next);

    /// <summary>
    /// The server's shape of an entry, kept private; ToRow converts it to the public row. An entry
    /// without a StreamerUser still gives a row, with a null NickName.
    /// </summary>
    private sealed record VodoLeaderboardEntry(string? PumloId, int Rank, long Score, StreamerUser? StreamerUser)
    {
        public VodoRankingEntity ToRow() =>
            new()
            {
                PumloId = PumloId,
                Rank = Rank,
                Score = Score,
                NickName = StreamerUser?.Nickname,
                IconUrl = StreamerUser?.IconUrl + ImageSuffix,
            };
    }
}
