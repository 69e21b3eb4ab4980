using System.Net.WebSockets;
using System.Threading.Channels;

namespace Tesmira.LocalServers;

/// <summary>
/// A program's WebSocket for one part of a live or a talk, such as its motion or its chat. It closes when the live or talk is over. Frames that are
/// sent before it opens are queued, so a program that is registered first misses nothing once it is connected.
/// </summary>
/// <param name="context">The context of the request that becomes the connection.</param>
/// <param name="sends">Whether frames are sent as text or as binary data.</param>
/// <param name="maxQueued">The maximum number of frames in the queue. Beyond that, or <see cref="MaxQueuedBytes"/>, the oldest are dropped.</param>
/// <param name="end">Cancelled when the live is over, or the user has left the talk.</param>
internal sealed class LiveSocket(HttpContext context, WebSocketMessageType sends, int maxQueued, CancellationToken end)
{
    /// <summary>Room for a presentation image as text, beside everything else.</summary>
    private const int MaxFrameBytes = 1 << 20;

    private const int MaxQueuedBytes = 4 * MaxFrameBytes;

    /// <summary>Large frames are sent in parts, since sending copies the data: a program that doesn't read costs one part's memory.</summary>
    private const int MaxPartBytes = 32 << 10;

    /// <summary>Tells the program not to connect again.</summary>
    private const WebSocketCloseStatus DoNotReconnect = (WebSocketCloseStatus)4003;

    /// <summary>A program that answers no ping for this long is gone.</summary>
    private static readonly TimeSpan PingTimeout = TimeSpan.FromSeconds(30);

    private readonly FaultInjection _faults = context.RequestServices.GetRequiredService<FaultInjection>();
    private readonly Channel<byte[]> _queue = Channel.CreateUnbounded<byte[]>();
    private int _queuedBytes;
    private volatile bool _isHungUp;
    private WebSocketCloseStatus _reason = WebSocketCloseStatus.NormalClosure;

    public User User { get; } =
        context.WebSockets.IsWebSocketRequest
            ? Gateway.CurrentUser(context)
            : throw new RefusedException(ErrorCode.NotUnderstood, "This address takes only websockets.");

    /// <summary>Queues the frame and returns at once.</summary>
    public void Send(byte[] frame)
    {
        Interlocked.Add(ref _queuedBytes, frame.Length);
        if (!_queue.Writer.TryWrite(frame))
            return;
        while ((_queue.Reader.Count > maxQueued || Volatile.Read(ref _queuedBytes) > MaxQueuedBytes) && _queue.Reader.TryRead(out var oldest))
            Interlocked.Add(ref _queuedBytes, -oldest.Length);
    }

    /// <summary>Closes the socket once the queue has been sent. Later frames are dropped.</summary>
    public void HangUp()
    {
        _isHungUp = true;
        _queue.Writer.TryComplete();
    }

    /// <summary>Opens the socket, sends the queue and passes on what is received, until one side closes it.</summary>
    public async Task ServeAsync(Action<byte[]>? receive = null)
    {
        var cancel = context.RequestAborted;
        using var atEnd = end.Register(HangUp);
        try
        {
            using var socket = await context.WebSockets.AcceptWebSocketAsync(
                new WebSocketAcceptContext { KeepAliveInterval = PingTimeout / 3, KeepAliveTimeout = PingTimeout }
            );
            await Task.WhenAll(SendAsync(socket, cancel), ReceiveAsync(socket, receive, cancel));
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException)
        {
            // The connection is lost, which ends it as well.
        }
    }

    private async Task SendAsync(WebSocket socket, CancellationToken cancel)
    {
        await foreach (var frame in _queue.Reader.ReadAllAsync(cancel))
        {
            Interlocked.Add(ref _queuedBytes, -frame.Length);
            await _faults.WaitToSendAsync(context.Request.Path.Value!).WaitAsync(cancel);
            for (var sent = 0; sent == 0 || sent < frame.Length; sent += MaxPartBytes)
            {
                var part = frame.AsMemory(sent, Math.Min(MaxPartBytes, frame.Length - sent));
                await socket.SendAsync(part, sends, endOfMessage: sent + part.Length == frame.Length, cancel);
            }
        }
        if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived)
            await socket.CloseOutputAsync(end.IsCancellationRequested ? DoNotReconnect : _reason, null, cancel);
    }

    private async Task ReceiveAsync(WebSocket socket, Action<byte[]>? receive, CancellationToken cancel)
    {
        var buffer = new byte[4 << 10];
        var length = 0;
        try
        {
            while (await socket.ReceiveAsync(buffer.AsMemory(length), cancel) is { MessageType: not WebSocketMessageType.Close } part)
            {
                length += part.Count;
                if (part.EndOfMessage && !_isHungUp)
                    receive?.Invoke(buffer[..length]);
                if (part.EndOfMessage || _isHungUp)
                    length = 0;
                else if (length == MaxFrameBytes)
                {
                    _reason = WebSocketCloseStatus.MessageTooBig;
                    length = 0;
                    HangUp();
                }
                else if (length == buffer.Length)
                    Array.Resize(ref buffer, length * 2);
            }
        }
        finally
        {
            HangUp();
        }
    }
}
