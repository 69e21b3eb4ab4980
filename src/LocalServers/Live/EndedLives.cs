using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>Deletes the pictures that were only for a live's viewers, some time after it has ended: photos for its games, and its gifts' captions.</summary>
internal sealed class EndedLives(Database database, TimeProvider clock) : BackgroundService
{
    private static readonly TimeSpan Interval = TimeSpan.FromMinutes(10);

    protected override async Task ExecuteAsync(CancellationToken stoppingToken)
    {
        while (true)
        {
            await Task.Delay(Interval, clock, stoppingToken);
            try
            {
                DeletePictures();
            }
            catch (SqliteException error)
            {
                Console.WriteLine($"The pictures of ended lives stay for now: {error.Message}");
            }
        }
    }

    /// <summary>Both begin with the live's id, behind which a cast to a number stops.</summary>
    private void DeletePictures() =>
        database.Write(connection =>
        {
            const string Ended = "IN (SELECT id FROM lives WHERE close_time < ?1)";
            var now = clock.GetUtcNow().ToUnixTimeMilliseconds();
            connection.Execute($"DELETE FROM captions WHERE CAST(prefix AS INTEGER) {Ended}", now);
            connection.Execute(
                $"DELETE FROM uploads WHERE path GLOB ?2 || '*' AND CAST(substr(path, length(?2) + 1) AS INTEGER) {Ended}",
                now,
                GamePhotoRoutes.Folder
            );
        });
}
