namespace Tesmira.LocalServers;

/// <summary>Streams a live's video to its viewers' players. These send no session, so each viewer's address holds a key of its own.</summary>
internal sealed class VideoRoutes(Lives lives, VideoServer videos) : IFeature
{
    private static readonly TimeSpan PollInterval = TimeSpan.FromMilliseconds(200);

    /// <summary>A player that reads nothing for this long counts as gone. Until then, up to a minute of video is kept for it.</summary>
    private static readonly TimeSpan WriteTimeout = TimeSpan.FromSeconds(20);

    public void Map(Routes routes) => routes.Open.MapGet("video/{mediaId:int}", WatchAsync);

    /// <summary>Begins as soon as there is a video, and ends with it.</summary>
    private async Task WatchAsync(int mediaId, string viewer, string key, HttpContext context)
    {
        if (lives.Find(mediaId) is not { IsOnAir: true } live || key != live.VideoKeyOf(viewer))
        {
            context.Response.StatusCode = StatusCodes.Status403Forbidden;
            return;
        }
        lives.AddViewer(mediaId, viewer);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(context.RequestAborted, lives.EndOf(mediaId));
        try
        {
            var video = videos.Of(mediaId);
            while (video is not { HasBegun: true })
            {
                await Task.Delay(PollInterval, end.Token);
                video = videos.Of(mediaId);
            }
            context.Response.ContentType = "video/x-flv";
            await foreach (var tag in video.WatchAsync(end.Token))
                await context.Response.Body.WriteAsync(tag, end.Token).AsTask().WaitAsync(WriteTimeout);
        }
        catch (TimeoutException)
        {
            context.Abort();
        }
        catch (OperationCanceledException)
        {
            // The viewer has gone, or the live is over.
        }
    }
}
