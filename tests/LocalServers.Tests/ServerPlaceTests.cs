/*
 * Checks which port ServerPlace offers to newly started servers: the one in the address file left
 * in the data folder, but zero while no file exists, another listener holds the port or the
 * address can't be parsed.
 */
using System.Net;
using System.Net.Sockets;

namespace Tesmira.LocalServers;

public sealed class ServerPlaceTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-place").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Servers_come_back_where_killed_ones_were_unless_somebody_else_is_there()
    {
        // Port 0 lets the system pick a free port, which this listener then occupies until it is
        // stopped below.
        using var other = new TcpListener(IPAddress.Loopback, 0);
        other.Start();
        var port = ((IPEndPoint)other.LocalEndpoint).Port;
        using var place = ServerPlace.Take(_folder)!;
        Assert.Equal(0, place.FormerPort());

        var left = Path.Combine(_folder, "servers", "address");
        File.WriteAllText(left, $"http://127.0.0.1:{port}/\nkey\n");
        Assert.Equal(0, place.FormerPort());
        other.Stop();
        Assert.Equal(port, place.FormerPort());
        File.WriteAllText(left, "http:");
        Assert.Equal(0, place.FormerPort());
    }
}
