/*
 * Reads rankings from the fishing_scores table. Both queries append their own condition to one
 * shared statement, and the ids in the rows are then turned into users. The table of scores says
 * how each ranking's number is taken from an angler's season.
 */
namespace Tesmira.LocalServers;

/// <summary>A row of a ranking. Equal scores share a rank; a user without a score has rank 0.</summary>
internal sealed record RankedUser(int Rank, long Score, User User);

/// <summary>The three rankings of each season.</summary>
internal sealed class FishingRankings(Database database, Users users)
{
    public const string Medals = "FISH_MEDAL";
    public const string Collabs = "COLLAB_POINT";
    /// <summary>
    /// Counts the higher scores in the whole ranking, so an appended condition doesn't change a
    /// rank: 50, 40, 40, 30 get 1, 2, 2, 4. Conditions continue from ?3.
    /// </summary>
    private const string Ranked =
        "SELECT (SELECT COUNT(*) + 1 FROM fishing_scores WHERE ranking = ?1 AND season = ?2 AND score > own.score), score, user FROM fishing_scores AS own WHERE ranking = ?1 AND season = ?2";

    public static IReadOnlyDictionary<string, Func<AnglerSeason, long>> Scores { get; } =
        new Dictionary<string, Func<AnglerSeason, long>>
        {
            [Medals] = season => season.MedalsWon,
            [Collabs] = season => season.CollabPoints,
            ["BATTLE_WIN"] = season => season.BattleWins,
        };

    public RankedUser Of(User user, string ranking, int season) =>
        Select(" AND user = ?3", ranking, season, user.Id).FirstOrDefault() ?? new RankedUser(0, 0, user);

    /// <summary>
    /// The user id orders equal scores, so that pages neither repeat nor skip a row.
    /// </summary>
    public List<RankedUser> Range(string ranking, int season, long offset, int count) =>
        Select(" ORDER BY score DESC, user LIMIT ?3 OFFSET ?4", ranking, season, count, offset);

    private List<RankedUser> Select(string condition, params object[] values) =>
        database
            .Read(connection =>
                connection.Select(Ranked + condition, row => (Rank: row.GetInt32(0), Score: row.GetInt64(1), User: row.GetString(2)), values)
            )
            .ConvertAll(row => new RankedUser(row.Rank, row.Score, users.Find(row.User)!));
}
