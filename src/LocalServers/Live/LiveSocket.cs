using System.Net.WebSockets;
using System.Threading.Channels;

namespace Tesmira.LocalServers;

/// <summary>
/// A program's connection to the motion or the chat of a live. It is hung up when the live is over. What is sent before it opens waits,
/// so whoever is listed first misses nothing once the program thinks itself connected.
/// </summary>
/// <param name="context">Of the call that becomes the connection.</param>
/// <param name="sends">Whether frames are text.</param>
/// <param name="mostWaiting">Who reads so slowly that more frames wait, or <see cref="MostWaitingBytes"/>, loses the oldest.</param>
/// <param name="end">Of the live.</param>
internal sealed class LiveSocket(HttpContext context, WebSocketMessageType sends, int mostWaiting, CancellationToken end)
{
    /// <summary>Room for a presentation image as text, beside everything else.</summary>
    private const int LargestFrame = 1 << 20;

    private const int MostWaitingBytes = 4 * LargestFrame;

    /// <summary>What is being sent is copied on its way, so of a large frame only a part goes at a time to who does not read.</summary>
    private const int LargestPart = 32 << 10;

    /// <summary>Tells the program not to connect again.</summary>
    private const WebSocketCloseStatus NoRoom = (WebSocketCloseStatus)4003;

    /// <summary>A program that answers no ping for so long is gone.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    private readonly Channel<byte[]> _waiting = Channel.CreateUnbounded<byte[]>();
    private int _waitingBytes;
    private volatile bool _isHungUp;
    private WebSocketCloseStatus _reason = WebSocketCloseStatus.NormalClosure;

    public User User { get; } =
        context.WebSockets.IsWebSocketRequest ? Gateway.Asker(context) : throw new RefusedException(ErrorCode.NotUnderstood, "This is a websocket.");

    /// <summary>Never waits.</summary>
    public void Send(byte[] frame)
    {
        Interlocked.Add(ref _waitingBytes, frame.Length);
        if (!_waiting.Writer.TryWrite(frame))
            return;
        while (
            (_waiting.Reader.Count > mostWaiting || Volatile.Read(ref _waitingBytes) > MostWaitingBytes) && _waiting.Reader.TryRead(out var oldest)
        )
            Interlocked.Add(ref _waitingBytes, -oldest.Length);
    }

    /// <summary>What waits is still sent; what comes from now on is dropped.</summary>
    public void HangUp()
    {
        _isHungUp = true;
        _waiting.Writer.TryComplete();
    }

    /// <summary>Opens the connection; sends, and hands on what comes, until one side hangs up.</summary>
    public async Task ServeAsync(Action<byte[]>? receive = null)
    {
        if (!context.WebSockets.IsWebSocketRequest)
            throw new RefusedException(ErrorCode.NotUnderstood, "This is a websocket.");
        var cancel = context.RequestAborted;
        using var atEnd = end.Register(HangUp);
        try
        {
            using var socket = await context.WebSockets.AcceptWebSocketAsync(
                new WebSocketAcceptContext { KeepAliveInterval = Patience / 3, KeepAliveTimeout = Patience }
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
        await foreach (var frame in _waiting.Reader.ReadAllAsync(cancel))
        {
            Interlocked.Add(ref _waitingBytes, -frame.Length);
            for (var sent = 0; sent == 0 || sent < frame.Length; sent += LargestPart)
            {
                var part = frame.AsMemory(sent, Math.Min(LargestPart, frame.Length - sent));
                await socket.SendAsync(part, sends, endOfMessage: sent + part.Length == frame.Length, cancel);
            }
        }
        if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived)
            await socket.CloseOutputAsync(end.IsCancellationRequested ? NoRoom : _reason, null, cancel);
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
                else if (length == LargestFrame)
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
