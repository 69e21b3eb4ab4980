/*
 * Runs the local servers on a data folder that it holds from start to disposal, and announces
 * their address and key. StartAsync takes the folder, builds and starts the servers, and then
 * calls the constructor, which begins the announcing. DisposeAsync goes the other way and releases
 * the folder after the servers are gone.
 */
using Tesmira.LocalServers;

namespace Tesmira.Workshop;

/// <summary>The local servers inside this process, so that a change to them shows at once too. The program finds them as it finds any others.</summary>
internal sealed class OwnServers : IAsyncDisposable
{
    private readonly ServerPlace _place;
    private readonly Servers _servers;
    private readonly CancellationTokenSource _end = new();
    private readonly Task _announcing;

    private OwnServers(ServerPlace place, Servers servers, DamagedFiles damaged)
    {
        _place = place;
        _servers = servers;
        _announcing = place.AnnounceAsync(servers.Address, servers.Key, damaged, _end.Token);
    }

    /// <summary>Makes them fail.</summary>
    public Behaviour Behaviour => _servers.Get<Behaviour>();

    public static async Task<OwnServers> StartAsync(string dataFolder)
    {
        // Taken before anything is built, so a null here ends the start with no servers to clean
        // up.
        var place = ServerPlace.Take(dataFolder) ?? throw new IOException($"Another program uses {dataFolder}. --data names another folder.");
        var damaged = new DamagedFiles();
        var servers = Servers.Build(
            new ServerOptions
            {
                DataFolder = dataFolder,
                ContentFolder = AppSetup.ContentFolder,
                LogFile = ServerLink.LogOf(dataFolder),
                Alone = true,
            },
            damaged
        );
        await servers.StartAsync();
        return new OwnServers(place, servers, damaged);
    }

    public async ValueTask DisposeAsync()
    {
        await _end.CancelAsync();
        // The announcing works with the place and the token, so it has to end before either is
        // disposed.
        await _announcing;
        await _servers.DisposeAsync();
        _place.Dispose();
        _end.Dispose();
    }
}
