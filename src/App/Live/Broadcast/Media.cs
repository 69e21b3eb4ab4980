namespace Tesmira.Features;

/// <summary>One live: what it is called, whose it is, how many watch, and where its servers are.</summary>
public sealed record Media
{
    /// <summary>Viewers get the motion and draw the avatar themselves.</summary>
    public const int BroadcastingMethodCr = 1;

    public int MediaId { get; init; }
    public string Title { get; init; } = "";
    public string OwnerPumloId { get; init; } = "";
    public MediaStreamer OwnerStreamer { get; init; } = new();

    /// <summary>Everybody on stage, the owner first.</summary>
    public IReadOnlyList<MediaStreamer> MediaStreamers { get; init; } = [];
    public int WatchCount { get; init; }
    public int Likes { get; init; }
    public int BroadcastingMethod { get; init; }
    public CommentServer CommentServer { get; init; } = new();
    public SarnetServer SarnetServer { get; init; } = new();

    /// <summary>Once this has passed, the live is over.</summary>
    public DateTimeOffset CloseTime { get; init; }

    public bool IsBroadcastingMethodCr => BroadcastingMethod == BroadcastingMethodCr;

    /// <summary>Throws when a part is missing without which no live can be shown.</summary>
    public static Media ToMedia(Api.LiveStatusGetResponse.Types.Media media)
    {
        ArgumentNullException.ThrowIfNull(media);
        ArgumentNullException.ThrowIfNull(media.CommentServer);
        ArgumentNullException.ThrowIfNull(media.SarnetServer);
        ArgumentNullException.ThrowIfNull(media.CloseTime);
        return new Media
        {
            MediaId = (int)media.MediaId,
            Title = media.Title,
            OwnerPumloId = media.OwnerPumloId,
            OwnerStreamer = MediaStreamer.ToMediaStreamer(media.OwnerStreamer),
            MediaStreamers = [.. media.MediaStreamers.Select(MediaStreamer.ToMediaStreamer)],
            WatchCount = (int)media.WatchCount,
            Likes = (int)media.Likes,
            BroadcastingMethod = (int)media.BroadcastingMethod,
            CommentServer = new CommentServer(media.CommentServer.EndpointUrl),
            SarnetServer = new SarnetServer(media.SarnetServer.PublishEndpoint, media.SarnetServer.ViewEndpoint),
            CloseTime = media.CloseTime.ToDateTimeOffset(),
        };
    }
}

public sealed record CommentServer(string EndpointUrl = "");

/// <param name="PublishEndpoint">Where the owner's motion goes.</param>
/// <param name="ViewEndpoint">Where viewers get it.</param>
public sealed record SarnetServer(string PublishEndpoint = "", string ViewEndpoint = "");

public sealed record MediaStreamer(string PumloId = "", string IconUrl = "")
{
    public static MediaStreamer ToMediaStreamer(Api.LiveStatusGetResponse.Types.Media.Types.MediaStreamer streamer)
    {
        ArgumentNullException.ThrowIfNull(streamer);
        return new MediaStreamer(streamer.PumloId, streamer.IconUrl);
    }
}
