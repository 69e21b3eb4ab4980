using System.Net;
using System.Net.Sockets;

namespace Tesmira.LocalServers;

/// <summary>A server with a protocol of its own beside HTTP. It opens its port when somebody first needs it.</summary>
internal abstract class SocketServer : BackgroundService
{
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(100);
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

    /// <summary>Writes a fault into the log, like that of a request.</summary>
    public static void Report(Exception error) => Console.WriteLine($"{DateTime.Now:HH:mm:ss} -        TCP  500 {error}");

    public override void Dispose()
    {
        base.Dispose();
        _listener.Dispose();
    }

    /// <summary>Owns the socket. A fault ends this connection only.</summary>
    protected abstract Task ServeAsync(Socket socket, CancellationToken stopping);

    /// <summary>Runs beside the connections, once there can be any.</summary>
    protected virtual Task WorkAsync(CancellationToken stopping) => Task.CompletedTask;

    protected sealed override async Task ExecuteAsync(CancellationToken stoppingToken)
    {
        await _needed.Task.WaitAsync(stoppingToken);
        await Task.WhenAll(AcceptAsync(stoppingToken), WorkAsync(stoppingToken));
    }

    private async Task AcceptAsync(CancellationToken stopping)
    {
        while (true)
        {
            try
            {
                var socket = await _listener.AcceptSocketAsync(stopping);
                _ = Task.Run(() => GuardAsync(socket, stopping), CancellationToken.None);
            }
            catch (SocketException)
            {
                // A caller hung up at once, or the system is out of sockets for now.
                await Task.Delay(Pause, stopping);
            }
        }
    }

    private async Task GuardAsync(Socket socket, CancellationToken stopping)
    {
        try
        {
            await ServeAsync(socket, stopping);
        }
        catch (Exception error) when (!stopping.IsCancellationRequested)
        {
            Report(error);
        }
    }
}
