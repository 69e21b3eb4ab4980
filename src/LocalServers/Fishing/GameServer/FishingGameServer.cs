using System.Net;
using System.Net.Sockets;

namespace Tesmira.LocalServers;

/// <summary>The TCP server that all fishing matches are played on. It opens its port when the first match asks for it.</summary>
internal sealed class FishingGameServer(MatchRooms rooms, Matchmaker matchmaker, Maintenances maintenances) : BackgroundService
{
    private static readonly TimeSpan TickTime = TimeSpan.FromMilliseconds(100);
    private readonly TaskCompletionSource _needed = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly Lock _lock = new();
    private readonly TcpListener _listener = new(IPAddress.Loopback, 0);

    public IPEndPoint Allocate()
    {
        lock (_lock)
        {
            _listener.Start();
            _needed.TrySetResult();
            return (IPEndPoint)_listener.LocalEndpoint;
        }
    }

    public override void Dispose()
    {
        base.Dispose();
        _listener.Dispose();
    }

    protected override async Task ExecuteAsync(CancellationToken stoppingToken)
    {
        await _needed.Task.WaitAsync(stoppingToken);
        await Task.WhenAll(AcceptAsync(stoppingToken), TickAsync(stoppingToken));
    }

    private async Task AcceptAsync(CancellationToken stopping)
    {
        while (true)
        {
            try
            {
                var socket = await _listener.AcceptSocketAsync(stopping);
                _ = Task.Run(() => new PlayerConnection(socket, rooms, matchmaker, maintenances).ServeAsync(stopping), CancellationToken.None);
            }
            catch (SocketException)
            {
                // A caller hung up at once, or the system is out of sockets for now.
                await Task.Delay(TickTime, stopping);
            }
        }
    }

    private async Task TickAsync(CancellationToken stopping)
    {
        using var timer = new PeriodicTimer(TickTime);
        while (await timer.WaitForNextTickAsync(stopping))
            rooms.Tick(FishingError.Report);
    }
}
