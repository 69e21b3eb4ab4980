/*
 * Keeps a WebSocket connection going, sending queued packets over it and handing each complete
 * received message to the player. The constructor starts RunAsync, which calls ConnectOnceAsync
 * repeatedly with a pause in between. Each connection runs a sending and a receiving loop side by
 * side, and when either stops, both do. The queue outlives the connections.
 */
using System.Net.WebSockets;
using System.Threading.Channels;

namespace Tesmira.Desktop;

/// <summary>The WebSocket for the voices of one live or talk. Runs on background threads, and reconnects until it is disposed.</summary>
internal sealed class VoiceLink : IDisposable
{
    private const int MaxQueued = 5;
    private static readonly TimeSpan RetryDelay = TimeSpan.FromSeconds(1);
    private readonly CancellationTokenSource _end = new();
    /// <summary>
    /// When five packets wait, a sixth pushes out the first, so a slow connection loses old sound
    /// instead of delaying new sound.
    /// </summary>
    private readonly Channel<byte[]> _queue = Channel.CreateBounded<byte[]>(
        new BoundedChannelOptions(MaxQueued) { FullMode = BoundedChannelFullMode.DropOldest }
    );

    public VoiceLink(Func<CancellationToken, Task<WebSocket>> connect, VoicePlayer player) => Task.Run(() => RunAsync(connect, player)).Forget();

    /// <summary>Never waits, and may be called from any thread.</summary>
    public void Send(byte[] packet) => _queue.Writer.TryWrite(packet);

    /// <summary>Discards the packets that haven't been sent yet.</summary>
    public void ClearQueue()
    {
        while (_queue.Reader.TryRead(out _)) { }
    }

    /// <summary>
    /// Only signals the end; the loops may still run briefly after this returns.
    /// </summary>
    public void Dispose() => _end.Cancel();

    private static async Task ReceiveAsync(WebSocket socket, VoicePlayer player, CancellationToken cancel)
    {
        var buffer = new byte[2 << 10];
        var length = 0;
        // A message may come in several parts, gathered until EndOfMessage. One that fills all
        // 2048 bytes without ending stops the loop, and so the connection.
        while (
            length < buffer.Length
            && await socket.ReceiveAsync(buffer.AsMemory(length), cancel) is { MessageType: not WebSocketMessageType.Close } part
        )
        {
            length += part.Count;
            if (!part.EndOfMessage)
                continue;
            player.Receive(buffer.AsSpan(0, length));
            length = 0;
        }
    }

    private async Task RunAsync(Func<CancellationToken, Task<WebSocket>> connect, VoicePlayer player)
    {
        while (true)
        {
            await ConnectOnceAsync(connect, player);
            // Disposal leaves the endless loop here: ConnectOnceAsync swallows the cancellation,
            // but this delay throws it.
            await Task.Delay(RetryDelay, _end.Token);
        }
    }

    /// <summary>Completes when the connection breaks. There is a gap in the sound until the next one.</summary>
    private async Task ConnectOnceAsync(Func<CancellationToken, Task<WebSocket>> connect, VoicePlayer player)
    {
        using var broken = CancellationTokenSource.CreateLinkedTokenSource(_end.Token);
        try
        {
            using var socket = await connect(broken.Token);
            // Packets queued while disconnected would be heard late.
            ClearQueue();
            Task[] loops = [SendAsync(socket, broken.Token), ReceiveAsync(socket, player, broken.Token)];
            await Task.WhenAny(loops);
            // Stops the other loop, which must finish before the socket is disposed and a new
            // connection reads the same queue.
            await broken.CancelAsync();
            await Task.WhenAll(loops);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException or ObjectDisposedException) { }
    }

    private async Task SendAsync(WebSocket socket, CancellationToken cancel)
    {
        await foreach (var packet in _queue.Reader.ReadAllAsync(cancel))
            await socket.SendAsync(packet, WebSocketMessageType.Binary, endOfMessage: true, cancel);
    }
}
