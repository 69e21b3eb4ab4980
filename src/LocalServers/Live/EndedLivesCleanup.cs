namespace Tesmira.LocalServers;

/// <summary>Deletes the images that were only for a live's viewers, after it has ended: photos for its games, and its gifts' captions.</summary>
internal sealed class EndedLivesCleanup(Database database, TimeProvider clock) : RepeatedWork(TimeSpan.FromMinutes(10), clock)
{
    /// <summary>The prefix, and the path below its folder, begin with the live's id. SQLite's cast to a number ignores what follows.</summary>
    protected override void Work() =>
        database.Write(connection =>
        {
            const string Ended = "IN (SELECT id FROM lives WHERE close_time < ?1)";
            var now = Clock.GetUtcNow().ToUnixTimeMilliseconds();
            connection.Execute($"DELETE FROM captions WHERE CAST(prefix AS INTEGER) {Ended}", now);
            connection.Execute(
                $"DELETE FROM uploads WHERE path GLOB ?2 || '*' AND CAST(substr(path, length(?2) + 1) AS INTEGER) {Ended}",
                now,
                GamePhotoRoutes.Folder
            );
        });
}
