using System.Collections.Concurrent;
using System.Net.WebSockets;

namespace Tesmira.LocalServers;

/// <summary>Passes on the motion of those who are on air, frame by frame, to all who watch.</summary>
internal sealed class StreamRoutes(Lives lives) : IFeature
{
    /// <summary>Frames of motion.</summary>
    private const int TwoSeconds = 20;

    /// <summary>Everybody who watches, with the live.</summary>
    private readonly ConcurrentDictionary<LiveSocket, int> _watchers = [];

    public void Map(Routes routes)
    {
        routes.SignedIn.MapGet("stream/{mediaId:int}/publish", PublishAsync);
        routes.SignedIn.MapGet("stream/{mediaId:int}/view", ViewAsync);
    }

    private async Task PublishAsync(int mediaId, HttpContext context)
    {
        if (lives.Find(mediaId)?.Owner != Gateway.Asker(context).Id)
            throw new RefusedException(ErrorCode.NoLive, "Only who gives the live can do this.");
        await MakeSocket(mediaId, context).ServeAsync(PassOn);

        void PassOn(byte[] frame)
        {
            foreach (var (watcher, watched) in _watchers)
                if (watched == mediaId)
                    watcher.Send(frame);
        }
    }

    private async Task ViewAsync(int mediaId, HttpContext context)
    {
        var viewer = Gateway.Asker(context);
        if (lives.Find(mediaId) is { IsOnAir: true } live && live.Owner != viewer.Id)
            lives.Watch(mediaId, viewer.Id);
        var watcher = MakeSocket(mediaId, context);
        _watchers[watcher] = mediaId;
        try
        {
            await watcher.ServeAsync(static _ => { });
        }
        finally
        {
            _watchers.TryRemove(watcher, out _);
        }
    }

    private LiveSocket MakeSocket(int mediaId, HttpContext context) => new(context, WebSocketMessageType.Binary, TwoSeconds, lives.EndOf(mediaId));
}
