using System.Collections.Concurrent;
using System.Net.Sockets;

namespace Tesmira.LocalServers;

/// <summary>Receives the video of lives from other streaming software, which speaks RTMP and knows the live's key.</summary>
internal sealed class VideoServer(Lives lives, ServerOptions options) : SocketServer
{
    private const int MaxFrameBytes = 4 << 20;

    /// <summary>Software that sends nothing for this long is disconnected.</summary>
    private static readonly TimeSpan ReceiveTimeout = TimeSpan.FromSeconds(20);

    /// <summary>The videos that are being received, by the id of their live.</summary>
    private readonly ConcurrentDictionary<int, LiveVideo> _videos = [];

    /// <summary>Always the same for a data folder, so that software finds it after a restart. Systems assign higher ports themselves.</summary>
    protected override int PreferredPort =>
        (int)(20_000 + options.DataFolder.Aggregate(0u, static (sum, character) => 31 * sum + character) % 10_000);

    /// <summary>The live's video; null while none is being received.</summary>
    public LiveVideo? Of(int mediaId) => _videos.GetValueOrDefault(mediaId);

    protected override async Task ServeAsync(Socket socket, CancellationToken stopping)
    {
        using var stream = new NetworkStream(socket, ownsSocket: true);
        using var idleTimeout = CancellationTokenSource.CreateLinkedTokenSource(stopping);
        try
        {
            idleTimeout.CancelAfter(ReceiveTimeout);
            var connection = new RtmpConnection(stream);
            await connection.HandshakeAsync(idleTimeout.Token);
            if (await AuthenticateAsync(connection, idleTimeout.Token) is { } live)
            {
                connection.MaxMessageBytes = MaxFrameBytes;
                await ReceiveAsync(connection, live.Id, idleTimeout);
            }
        }
        catch (Exception error) when (error is OperationCanceledException or IOException)
        {
            // The software has disconnected, which is how a stream usually ends.
        }
        catch (InvalidDataException error)
        {
            Console.WriteLine($"A video was not taken: {error.Message}");
        }
    }

    private static Dictionary<string, string> Status(string level, string code) =>
        new()
        {
            ["level"] = level,
            ["code"] = code,
            ["description"] = code,
        };

    /// <summary>Responds to commands until the software sends a stream key. Null when the key is wrong.</summary>
    private async Task<Live?> AuthenticateAsync(RtmpConnection connection, CancellationToken cancel)
    {
        while (true)
        {
            var message = await connection.ReadAsync(cancel);
            if (message.Kind != RtmpKind.Command)
                continue;
            var command = RtmpCommand.Read(message.Body);
            switch (command.Name)
            {
                case "connect":
                    var success = Status("status", "NetConnection.Connect.Success");
                    await AnswerAsync("_result", command.Number, new Dictionary<string, string> { ["fmsVer"] = "FMS/3,0" }, success);
                    break;
                case "createStream":
                    // The id of the new stream. A connection carries only one.
                    await AnswerAsync("_result", command.Number, null, 1d);
                    break;
                case "publish":
                    var live = lives.FindByStreamKey(command.Text);
                    var status = live is null ? Status("error", "NetStream.Publish.BadName") : Status("status", "NetStream.Publish.Start");
                    await AnswerAsync("onStatus", 0d, null, status);
                    return live;
            }
        }

        Task AnswerAsync(params object?[] values) => connection.SendAsync(RtmpKind.Command, RtmpCommand.Write(values), cancel, streamId: 0);
    }

    /// <summary>Receives the video until the software stops or the live is over. A later connection with the same key replaces this one.</summary>
    private async Task ReceiveAsync(RtmpConnection connection, int mediaId, CancellationTokenSource idleTimeout)
    {
        // At once, whatever it is sending: connections that were replaced must not add up.
        var video = new LiveVideo(disconnect: idleTimeout.Cancel);
        _videos.AddOrUpdate(
            mediaId,
            video,
            (_, previous) =>
            {
                previous.End();
                return video;
            }
        );
        try
        {
            while (true)
            {
                idleTimeout.CancelAfter(ReceiveTimeout);
                var message = await connection.ReadAsync(idleTimeout.Token);
                if (message.IsOtherVideo)
                    throw new InvalidDataException("It must be H.264, which every player knows.");
                if (message.IsKeyFrame && lives.Find(mediaId)!.IsOver)
                    return;
                if (message.Kind is RtmpKind.Audio or RtmpKind.Video && !video.TryAdd(message))
                    return;
            }
        }
        finally
        {
            video.End();
            _videos.TryRemove(new(mediaId, video));
        }
    }
}
