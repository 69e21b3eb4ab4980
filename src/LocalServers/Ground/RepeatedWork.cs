using Microsoft.Data.Sqlite;

namespace Tesmira.LocalServers;

/// <summary>Background work at an interval. Errors are caught, since an uncaught one would stop all servers; the work runs again next time.</summary>
internal abstract class RepeatedWork(TimeSpan interval, TimeProvider clock) : BackgroundService
{
    protected TimeProvider Clock => clock;

    protected abstract void Work();

    protected sealed override async Task ExecuteAsync(CancellationToken stoppingToken)
    {
        while (true)
        {
            await Task.Delay(interval, clock, stoppingToken);
            TryWork();
        }
    }

    protected void TryWork()
    {
        try
        {
            Work();
        }
        catch (Exception error) when (error is RefusedException or SqliteException or IOException or UnauthorizedAccessException)
        {
            // Usually a full disk.
            Console.WriteLine($"{GetType().Name} waits for the next time: {error.Message}");
        }
        catch (Exception error)
        {
            SocketServer.Report(error);
        }
    }
}
