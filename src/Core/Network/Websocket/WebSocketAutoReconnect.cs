using System.Net.WebSockets;

namespace Tesmira.Core;

/// <summary>Keeps one websocket open from Start to Stop: whenever it breaks, a new one is opened. Lives on the main thread.</summary>
internal sealed class WebSocketAutoReconnect
{
    private const float SecondsBetweenAttempts = 1;
    private const int FirstBufferSize = 4 << 10;
    private const int LargestMessage = 16 << 20;

    /// <summary>How long the other side may take to open the connection or to show that it is still there.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(10);

    private readonly Subject<Unit> _onOpen = new();
    private readonly Subject<ReadOnlyMemory<byte>> _onMessage = new();
    private readonly Subject<int> _onClose = new();
    private CancellationTokenSource? _running;

    /// <summary>The open socket; null while there is none.</summary>
    public ClientWebSocket? WebSocket { get; private set; }
    public Observable<Unit> OnOpen => _onOpen;

    /// <summary>The bytes are valid only during the call.</summary>
    public Observable<ReadOnlyMemory<byte>> OnMessage => _onMessage;

    /// <summary>The code with which a socket ended. <see cref="Stop"/> is not told.</summary>
    public Observable<int> OnClose => _onClose;

    public void Start(Uri address, IReadOnlyDictionary<string, string> headers)
    {
        Stop();
        _running = new CancellationTokenSource();
        StayConnectedAsync(address, headers, _running.Token).Forget();
    }

    public void Stop()
    {
        WebSocket = null;
        var running = _running;
        _running = null;
        running?.Cancel();
    }

    private async Task StayConnectedAsync(Uri address, IReadOnlyDictionary<string, string> headers, CancellationToken stopped)
    {
        while (true)
        {
            using var socket = new ClientWebSocket();
            foreach (var (name, value) in headers)
                socket.Options.SetRequestHeader(name, value);
            (socket.Options.KeepAliveInterval, socket.Options.KeepAliveTimeout) = (Patience / 2, Patience / 2);
            var code = await ConnectAsync(socket, address, stopped) ?? await UseAsync(socket, stopped);
            stopped.ThrowIfCancellationRequested();
            WebSocket = null;
            _onClose.OnNext(code);
            await App.Frame.Delay(SecondsBetweenAttempts, stopped, Clock.Unscaled);
        }
    }

    /// <summary>Null when the socket is open, else the code of the failure.</summary>
    private static async Task<int?> ConnectAsync(ClientWebSocket socket, Uri address, CancellationToken stopped)
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(stopped);
        limit.CancelAfter(Patience);
        try
        {
            await socket.ConnectAsync(address, limit.Token);
            return null;
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            return WebSocketService.FailedToHandshake;
        }
    }

    /// <summary>Hands on every message; gives the code with which the socket ended.</summary>
    private async Task<int> UseAsync(ClientWebSocket socket, CancellationToken stopped)
    {
        var leaving = Task.CompletedTask;
        using var atStop = stopped.Register(() => leaving = LeaveAsync(socket, WebSocketCloseStatus.NormalClosure));
        try
        {
            WebSocket = socket;
            _onOpen.OnNext(Unit.Default);
            return await ReceiveAsync(socket, stopped);
        }
        catch (WebSocketException)
        {
            return WebSocketService.AbnormalSocketClose;
        }
        finally
        {
            await leaving;
        }
    }

    private async Task<int> ReceiveAsync(ClientWebSocket socket, CancellationToken stopped)
    {
        var buffer = new byte[FirstBufferSize];
        var filled = 0;
        while (true)
        {
            stopped.ThrowIfCancellationRequested();
            // Without the token: cancelling a read would tear the connection before the goodbye is out.
            var part = await socket.ReceiveAsync(buffer.AsMemory(filled), CancellationToken.None);
            stopped.ThrowIfCancellationRequested();
            filled += part.Count;
            if (part.MessageType == WebSocketMessageType.Close)
            {
                await LeaveAsync(socket, WebSocketCloseStatus.NormalClosure);
                return (int?)socket.CloseStatus ?? (int)WebSocketCloseStatus.Empty;
            }
            if (part.EndOfMessage)
            {
                _onMessage.OnNext(buffer.AsMemory(0, filled));
                filled = 0;
            }
            else if (filled == LargestMessage)
            {
                await LeaveAsync(socket, WebSocketCloseStatus.MessageTooBig);
                return (int)WebSocketCloseStatus.MessageTooBig;
            }
            else if (filled == buffer.Length)
            {
                Array.Resize(ref buffer, buffer.Length * 2);
            }
        }
    }

    /// <summary>Says goodbye and waits a moment for the answer, so that the other side does not take it for a failure.</summary>
    private static async Task LeaveAsync(ClientWebSocket socket, WebSocketCloseStatus status)
    {
        using var limit = new CancellationTokenSource(TimeSpan.FromSeconds(2));
        try
        {
            await socket.CloseAsync(status, null, limit.Token);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            socket.Abort();
        }
    }
}
