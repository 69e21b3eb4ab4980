using System.Net;
using System.Net.Sockets;

namespace Tesmira.LocalServers;

/// <summary>A server with a protocol of its own beside HTTP. It opens its port when somebody first needs it.</summary>
internal abstract class SocketServer : BackgroundService
{
    private static readonly TimeSpan RetryDelay = TimeSpan.FromMilliseconds(100);
    private readonly TaskCompletionSource _needed = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly Lock _lock = new();
    private readonly List<Task> _connections = [];
    private TcpListener? _listener;

    /// <summary>The preferred port, if nobody else uses it; 0 for any port.</summary>
    protected virtual int PreferredPort => 0;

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

    /// <summary>Serves one connection, and disposes of its socket. An exception ends this connection only.</summary>
    protected abstract Task ServeAsync(Socket socket, CancellationToken stopping);

    /// <summary>Runs in the background, from the moment the port is open.</summary>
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
            // Waits for connections that have just closed, whose users may still be leaving a match.
            await Task.WhenAll(_connections).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        }
    }

    private TcpListener Open()
    {
        try
        {
            return Listen(PreferredPort);
        }
        catch (SocketException) when (PreferredPort != 0)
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
                _connections.Add(Task.Run(() => ServeAndReportAsync(socket, stopping), CancellationToken.None));
            }
            catch (SocketException)
            {
                // A caller hung up at once, or the system is out of sockets for now.
                await Task.Delay(RetryDelay, stopping);
            }
        }
    }

    /// <summary>Restarts the background work after an exception, since all connections depend on it.</summary>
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
                await Task.Delay(RetryDelay, stopping);
            }
        }
    }

    private async Task ServeAndReportAsync(Socket socket, CancellationToken stopping)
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
