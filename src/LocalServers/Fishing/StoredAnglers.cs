/*
 * Stores each angler as one JSON document and copies the scores out of it into a table that can be
 * sorted by ranking and season. Load reads the document alone; Save writes the document and its
 * scores in one write, so that the two agree.
 */
using System.Text.Json;

namespace Tesmira.LocalServers;

/// <summary>The anglers in the database, each one document, and their scores beside them for the rankings.</summary>
[Schema(
    "fishing-1",
    """
        CREATE TABLE anglers (user TEXT PRIMARY KEY REFERENCES users (id), angler TEXT NOT NULL) STRICT;
        CREATE TABLE fishing_scores (
            ranking TEXT NOT NULL, season INTEGER NOT NULL, user TEXT NOT NULL REFERENCES users (id), score INTEGER NOT NULL,
            PRIMARY KEY (ranking, season, user)) STRICT;
        CREATE INDEX fishing_scores_by_score ON fishing_scores (ranking, season, score DESC, user);
        """
)]
internal sealed class StoredAnglers(Database database, FishingTables tables, TimeProvider clock) : Anglers(tables, clock)
{
    protected override Angler? Load(string user) =>
        database
            .Read(connection =>
                connection.Select("SELECT angler FROM anglers WHERE user = ?1", row => JsonSerializer.Deserialize<Angler>(row.GetString(0)), user)
            )
            .FirstOrDefault();

    protected override void Save(Angler angler) =>
        database.Write(connection =>
        {
            connection.Execute(
                // Anglers that were only read are saved too, but cause no write.
                "INSERT INTO anglers VALUES (?1, ?2) ON CONFLICT DO UPDATE SET angler = ?2 WHERE angler <> ?2",
                angler.Id,
                JsonSerializer.Serialize(angler)
            );
            // A score above zero is inserted or updated, and any other removes the row, so a
            // ranking holds only positive scores. Both statements receive the same four arguments:
            // with a stored 7 and a new 0, the DELETE finds 7 <> 0 and drops the row. Rows of
            // other seasons stay untouched.
            foreach (var (ranking, score) in FishingRankings.Scores)
                connection.Execute(
                    score(angler.Season) > 0
                        ? "INSERT INTO fishing_scores VALUES (?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET score = ?4 WHERE score <> ?4"
                        : "DELETE FROM fishing_scores WHERE ranking = ?1 AND season = ?2 AND user = ?3 AND score <> ?4",
                    ranking,
                    angler.Season.Id,
                    angler.Id,
                    score(angler.Season)
                );
        });

    /// <summary>
    /// The connection goes unused because the work takes none; what matters is that the work runs
    /// from start to end inside one write.
    /// </summary>
    protected override T Atomically<T>(Func<T> work) => database.Write(_ => work());
}
