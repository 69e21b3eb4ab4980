using System.Net.WebSockets;
using System.Threading.Channels;

namespace Tesmira.LocalServers;

/// <summary>
/// A program's connection to the motion or the talk of a live. It is hung up when the live is over. What is sent before it opens waits,
/// so whoever is listed first misses nothing once the program thinks itself connected.
/// </summary>
/// <param name="context">Of the call that becomes the connection.</param>
/// <param name="sends">Whether frames are text.</param>
/// <param name="mostWaiting">Who reads so slowly that more frames wait loses the oldest.</param>
/// <param name="end">Of the live.</param>
internal sealed class LiveSocket(HttpContext context, WebSocketMessageType sends, int mostWaiting, CancellationToken end)
{
    private const int LargestFrame = 256 << 10;

    /// <summary>Tells the program not to connect again.</summary>
    private const WebSocketCloseStatus NoRoom = (WebSocketCloseStatus)4003;

    private readonly Channel<byte[]> _waiting = Channel.CreateBounded<byte[]>(
        new BoundedChannelOptions(mostWaiting) { FullMode = BoundedChannelFullMode.DropOldest }
    );

    /// <summary>Never waits.</summary>
    public void Send(byte[] frame) => _waiting.Writer.TryWrite(frame);

    /// <summary>Opens the connection; sends, and hands on what comes, until one side hangs up.</summary>
    public async Task ServeAsync(Action<byte[]> receive)
    {
        var cancel = context.RequestAborted;
        var socket = await context.WebSockets.AcceptWebSocketAsync();
        using var atEnd = end.Register(() => _waiting.Writer.TryComplete());
        try
        {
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
            await socket.SendAsync(frame, sends, endOfMessage: true, cancel);
        if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived)
            await socket.CloseOutputAsync(end.IsCancellationRequested ? NoRoom : WebSocketCloseStatus.NormalClosure, null, cancel);
    }

    private async Task ReceiveAsync(WebSocket socket, Action<byte[]> receive, CancellationToken cancel)
    {
        var buffer = new byte[LargestFrame];
        try
        {
            while (await ReadFrameAsync(socket, buffer, cancel) is { } length)
                receive(buffer[..length]);
        }
        finally
        {
            _waiting.Writer.TryComplete();
        }
    }

    /// <summary>The length of the next frame; null when the program hangs up, or sends a frame that is too large.</summary>
    private static async Task<int?> ReadFrameAsync(WebSocket socket, byte[] buffer, CancellationToken cancel)
    {
        var length = 0;
        while (length < buffer.Length)
        {
            var part = await socket.ReceiveAsync(buffer.AsMemory(length), cancel);
            length += part.Count;
            if (part.MessageType == WebSocketMessageType.Close)
                return null;
            if (part.EndOfMessage)
                return length;
        }
        return null;
    }
}
