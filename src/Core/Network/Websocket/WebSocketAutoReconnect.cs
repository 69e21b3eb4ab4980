using System.Net.WebSockets;

namespace Tesmira.Core;

/// <summary>Keeps one websocket open from Start to Stop: whenever it breaks, a new one is opened. Lives on the main thread.</summary>
internal sealed class WebSocketAutoReconnect(HostCertificateCheck certificateCheck)
{
    private const float ReconnectSeconds = 1;
    private const int InitialBufferSize = 4 << 10;
    private const int MaxMessageBytes = 16 << 20;

    /// <summary>How long the other side may take to open the connection or to show that it is still there.</summary>
    private static readonly TimeSpan ResponseTimeout = TimeSpan.FromSeconds(10);

    private readonly Subject<Unit> _onOpen = new();
    private readonly Subject<ReadOnlyMemory<byte>> _onMessage = new();
    private readonly Subject<(int Code, string Reason)> _onClose = new();
    private readonly Subject<Exception> _onError = new();
    private readonly Subject<string> _onLog = new();
    private CancellationTokenSource? _running;

    /// <summary>The open socket; null while there is none.</summary>
    public ClientWebSocket? WebSocket { get; private set; }
    public Observable<Unit> OnOpen => _onOpen;

    /// <summary>The bytes are valid only during the call.</summary>
    public Observable<ReadOnlyMemory<byte>> OnMessage => _onMessage;

    /// <summary>The close code of a socket that has ended. Not emitted after <see cref="Stop"/>.</summary>
    public Observable<(int Code, string Reason)> OnClose => _onClose;
    public Observable<Exception> OnError => _onError;
    public Observable<string> OnLog => _onLog;

    /// <summary>Empty while stopped.</summary>
    public string Url { get; private set; } = "";

    /// <param name="target">Asked before every attempt.</param>
    public void Start(Func<(Uri Address, Dictionary<string, string> Headers)> target)
    {
        Stop();
        _running = new CancellationTokenSource();
        StayConnectedAsync(target, _running.Token).Forget();
    }

    public void Stop()
    {
        WebSocket = null;
        Url = "";
        var running = _running;
        _running = null;
        running?.Cancel();
    }

    private async Task StayConnectedAsync(Func<(Uri Address, Dictionary<string, string> Headers)> target, CancellationToken stopped)
    {
        _onLog.OnNext("StartConnectThread");
        using var atStop = stopped.Register(() => _onLog.OnNext("Finish"));
        var failures = 0;
        while (true)
        {
            var (address, headers) = target();
            Url = address.AbsoluteUri;
            using var socket = new ClientWebSocket();
            socket.Options.RemoteCertificateValidationCallback = certificateCheck.For(address.IdnHost, stopped);
            foreach (var (name, value) in headers)
                socket.Options.SetRequestHeader(name, value);
            // A ping after half of the timeout, and the other half for its reply.
            socket.Options.KeepAliveInterval = ResponseTimeout / 2;
            socket.Options.KeepAliveTimeout = ResponseTimeout / 2;
            _onLog.OnNext("Connect...");
            var failure = await ConnectAsync(socket, address, stopped);
            stopped.ThrowIfCancellationRequested();
            failures = failure is null ? 0 : failures + 1;
            _onLog.OnNext(failure is null ? "Connected!" : $"Connection failed. count:{failures}, exception:{failure}");
            var code = failure is null ? await ReceiveUntilClosedAsync(socket, stopped) : WebSocketService.FailedToHandshake;
            stopped.ThrowIfCancellationRequested();
            WebSocket = null;
            _onClose.OnNext((code, socket.CloseStatusDescription ?? ""));
            await App.Frame.Delay(ReconnectSeconds, stopped, Clock.Unscaled);
        }
    }

    /// <summary>Null when the socket is open, else why it is not.</summary>
    private static async Task<Exception?> ConnectAsync(ClientWebSocket socket, Uri address, CancellationToken stopped)
    {
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(stopped);
        timeout.CancelAfter(ResponseTimeout);
        try
        {
            // Never on the main thread: the check of a certificate waits for it.
            await Task.Run(() => socket.ConnectAsync(address, timeout.Token));
            return null;
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            return error;
        }
    }

    /// <summary>Publishes every message, and returns the socket's close code.</summary>
    private async Task<int> ReceiveUntilClosedAsync(ClientWebSocket socket, CancellationToken stopped)
    {
        var closing = Task.CompletedTask;
        using var atStop = stopped.Register(() => closing = CloseAsync(socket, WebSocketCloseStatus.NormalClosure));
        try
        {
            WebSocket = socket;
            _onOpen.OnNext(Unit.Default);
            return await ReceiveAsync(socket, stopped);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            stopped.ThrowIfCancellationRequested();
            _onError.OnNext(error);
            return WebSocketService.AbnormalSocketClose;
        }
        finally
        {
            await closing;
        }
    }

    private async Task<int> ReceiveAsync(ClientWebSocket socket, CancellationToken stopped)
    {
        var buffer = new byte[InitialBufferSize];
        var filled = 0;
        while (true)
        {
            stopped.ThrowIfCancellationRequested();
            // Without the token: cancelling a read would abort the connection before the close frame is sent.
            var part = await socket.ReceiveAsync(buffer.AsMemory(filled), CancellationToken.None);
            stopped.ThrowIfCancellationRequested();
            filled += part.Count;
            if (part.MessageType == WebSocketMessageType.Close)
            {
                await CloseAsync(socket, WebSocketCloseStatus.NormalClosure);
                return (int?)socket.CloseStatus ?? (int)WebSocketCloseStatus.Empty;
            }
            if (part.EndOfMessage)
            {
                _onMessage.OnNext(buffer.AsMemory(0, filled));
                filled = 0;
            }
            else if (filled == MaxMessageBytes)
            {
                await CloseAsync(socket, WebSocketCloseStatus.MessageTooBig);
                return (int)WebSocketCloseStatus.MessageTooBig;
            }
            else if (filled == buffer.Length)
            {
                Array.Resize(ref buffer, buffer.Length * 2);
            }
        }
    }

    /// <summary>Sends a close frame and waits a moment for the reply, so that the other side doesn't take it for a failure.</summary>
    private static async Task CloseAsync(ClientWebSocket socket, WebSocketCloseStatus status)
    {
        using var timeout = new CancellationTokenSource(TimeSpan.FromSeconds(2));
        try
        {
            await socket.CloseAsync(status, null, timeout.Token);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            socket.Abort();
        }
    }
}
