using Tesmira.LocalServers;

namespace Tesmira.Workshop;

/// <summary>The local servers inside this process, so that a change to them shows at once too. The program finds them as it finds any others.</summary>
internal sealed class InProcessServers : IAsyncDisposable
{
    private readonly string _dataFolder;
    private readonly DataFolderLock _folderLock;
    private readonly DamagedFiles _damaged = new();
    private Servers _servers = null!;
    private CancellationTokenSource _end = null!;
    private Task _announcing = null!;

    private InProcessServers(string dataFolder)
    {
        _dataFolder = dataFolder;
        _folderLock =
            DataFolderLock.TryAcquire(dataFolder) ?? throw new IOException($"Another program uses {dataFolder}. --data names another folder.");
    }

    /// <summary>Makes the servers fail or respond slowly.</summary>
    public FaultInjection Faults => Get<FaultInjection>();

    public T Get<T>()
        where T : notnull => _servers.Get<T>();

    public static async Task<InProcessServers> StartAsync(string dataFolder)
    {
        var servers = new InProcessServers(dataFolder);
        await servers.StartAsync();
        return servers;
    }

    /// <summary>Needed after a change to the servers' tables, which they read when they start. Programs sign in again by themselves.</summary>
    public async Task RestartAsync()
    {
        await StopAsync();
        await StartAsync();
    }

    public async ValueTask DisposeAsync()
    {
        await StopAsync();
        _folderLock.Dispose();
    }

    private async Task StartAsync()
    {
        var options = new ServerOptions
        {
            DataFolder = _dataFolder,
            ContentFolder = AppSetup.ContentFolder,
            LogFile = ServerLink.LogOf(_dataFolder),
            Alone = true,
        };
        _servers = Servers.Build(options, _damaged);
        await _servers.StartAsync();
        _end = new CancellationTokenSource();
        _announcing = _folderLock.AnnounceAsync(_servers.Address, _servers.Key, _damaged, _end.Token);
    }

    private async Task StopAsync()
    {
        await _end.CancelAsync();
        await _announcing;
        _end.Dispose();
        await _servers.DisposeAsync();
    }
}
