using System.Net;
using System.Net.Sockets;

namespace Tesmira.LocalServers;

/// <summary>A server with a protocol of its own beside HTTP. It opens its port when somebody first needs it.</summary>
internal abstract class SocketServer : BackgroundService
{
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(100);
    private readonly TaskCompletionSource _needed = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly Lock _lock = new();
    private readonly List<Task> _connections = [];
    private TcpListener? _listener;

    /// <summary>Where it listens unless somebody else does; 0 for any port.</summary>
    protected virtual int UsualPort => 0;

    public IPEndPoint Allocate()
    {
        lock (_lock)
        {
            _listener ??= Open();
            _needed.TrySetResult();
            return (IPEndPoint)_listener.LocalEndpoint;
        }
    }

    /// <summary>Writes a fault into the log, like that of a request.</summary>
    public static void Report(Exception error) => Console.WriteLine($"{DateTime.Now:HH:mm:ss} -        TCP  500 {error}");

    public override void Dispose()
    {
        base.Dispose();
        _listener?.Dispose();
    }

    /// <summary>Owns the socket. A fault ends this connection only.</summary>
    protected abstract Task ServeAsync(Socket socket, CancellationToken stopping);

    /// <summary>Runs beside the connections, once there can be any.</summary>
    protected virtual Task WorkAsync(CancellationToken stopping) => Task.CompletedTask;

    protected sealed override async Task ExecuteAsync(CancellationToken stoppingToken)
    {
        await _needed.Task.WaitAsync(stoppingToken);
        try
        {
            await Task.WhenAll(AcceptAsync(stoppingToken), KeepWorkingAsync(stoppingToken));
        }
        finally
        {
            // Who hung up just before is still leaving their match.
            await Task.WhenAll(_connections).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        }
    }

    private TcpListener Open()
    {
        try
        {
            return Listen(UsualPort);
        }
        catch (SocketException) when (UsualPort != 0)
        {
            return Listen(0);
        }

        static TcpListener Listen(int port)
        {
            var listener = new TcpListener(IPAddress.Loopback, port);
            listener.Start();
            return listener;
        }
    }

    private async Task AcceptAsync(CancellationToken stopping)
    {
        while (true)
        {
            try
            {
                var socket = await _listener!.AcceptSocketAsync(stopping);
                _connections.RemoveAll(static connection => connection.IsCompleted);
                _connections.Add(Task.Run(() => GuardAsync(socket, stopping), CancellationToken.None));
            }
            catch (SocketException)
            {
                // A caller hung up at once, or the system is out of sockets for now.
                await Task.Delay(Pause, stopping);
            }
        }
    }

    /// <summary>Everybody depends on the work, so a fault that it lets through must not end it.</summary>
    private async Task KeepWorkingAsync(CancellationToken stopping)
    {
        while (true)
        {
            try
            {
                await WorkAsync(stopping);
                return;
            }
            catch (Exception error) when (!stopping.IsCancellationRequested)
            {
                Report(error);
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
