/*
 * Asks the database for a copy after each five-minute wait, and once more at shutdown when the
 * loop has been told to stop.
 */
using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>Keeps a copy of the database: every few minutes, and when the servers end.</summary>
internal sealed class DatabaseCopies(Database database, TimeProvider clock) : BackgroundService
{
    private static readonly TimeSpan Interval = TimeSpan.FromMinutes(5);

    public override async Task StopAsync(CancellationToken cancellationToken)
    {
        // Cancels the loop's wait and lets it finish first, so that the two don't copy at once.
        await base.StopAsync(cancellationToken);
        Keep();
    }

    protected override async Task ExecuteAsync(CancellationToken stoppingToken)
    {
        while (true)
        {
            await Task.Delay(Interval, clock, stoppingToken);
            Keep();
        }
    }

    /// <summary>
    /// Catches these failures so that the loop goes on and tries again after the next wait.
    /// </summary>
    private void Keep()
    {
        try
        {
            database.KeepCopy();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or SqliteException)
        {
            Console.WriteLine($"The last copy of the database stays: {error.Message}");
        }
    }
}
