/*
 * Gives callers one way to read a ranking page by page, whichever service holds it. One adapter
 * asks the fishing server and converts its rows to the common entity; the other sets up a
 * repository for a game and period in its constructor and then passes the calls on.
 */
namespace Tesmira.Fishing;

/// <summary>Where a ranking's rows come from.</summary>
public interface IRankingAdapter
{
    Task<VodoRankingEntity?> GetSelfData(CancellationToken cancel);

    /// <summary>The rows by position, counted from 1; start and end are inclusive.</summary>
    Task<Dictionary<int, VodoRankingEntity>> GetRankingList(int start, int end, CancellationToken cancel);
}

/// <summary>A ranking of the fishing server.</summary>
public sealed class GameRankingAdapter(VodoAPIAdapter apiAdapter, string rankingType) : IRankingAdapter
{
    public async Task<VodoRankingEntity?> GetSelfData(CancellationToken cancel) =>
        ConvertToVodoRankingEntity(await apiAdapter.GetSelfRankingData(rankingType, cancel));

    public async Task<Dictionary<int, VodoRankingEntity>> GetRankingList(int start, int end, CancellationToken cancel)
    {
        // A reply without a list is an error, while an empty list gives an empty dictionary, which
        // callers can take as the end.
        var rows =
            (await apiAdapter.GetRankingList(rankingType, start, end, cancel)).RankingList
            ?? throw new InvalidDataException("The reply has no ranking.");
        // Keys are positions, not the Rank field: with start 31, the third row has index 2 and
        // gets key 33.
        return rows.Index().ToDictionary(row => start + row.Index, static row => ConvertToVodoRankingEntity(row.Item));
    }

    private static VodoRankingEntity ConvertToVodoRankingEntity(Ranking row) =>
        new()
        {
            NickName = row.Nickname,
            IconUrl = row.IconUrl,
            Rank = row.Rank,
            Score = row.Score,
        };
}

/// <summary>The app's leaderboard of a game.</summary>
public sealed class PlatformRankingAdapter : IRankingAdapter
{
    private readonly VodoRankingRepository _repository;

    public PlatformRankingAdapter(VodoRankingRepository repository, int gameId, int periodId)
    {
        // Drops rows cached for an earlier game or period. Both ids live in the repository, so use
        // it for one adapter at a time.
        repository.ClearCache();
        _repository = repository;
        repository.GameId = gameId;
        repository.PeriodId = periodId;
    }

    /// <summary>
    /// Cancelling ends the wait, not the repository's own request.
    /// </summary>
    public Task<VodoRankingEntity?> GetSelfData(CancellationToken cancel) => _repository.GetSelfData().WaitAsync(cancel);

    public Task<Dictionary<int, VodoRankingEntity>> GetRankingList(int start, int end, CancellationToken cancel) =>
        _repository.GetRankingData(start, end).WaitAsync(cancel);
}
