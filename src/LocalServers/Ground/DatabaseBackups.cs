namespace Tesmira.LocalServers;

/// <summary>Keeps a copy of the database: every few minutes, and when the servers stop.</summary>
internal sealed class DatabaseBackups(Database database, TimeProvider clock) : RepeatedWork(TimeSpan.FromMinutes(5), clock)
{
    public override async Task StopAsync(CancellationToken cancellationToken)
    {
        await base.StopAsync(cancellationToken);
        TryWork();
    }

    protected override void Work() => database.BackUp();
}
