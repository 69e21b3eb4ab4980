using System.Globalization;
using Message = Tesmira.Tesmira.Api.LiveStatusGetResponse.Types.Media;

namespace Tesmira.Features;

/// <summary>One live: what it is called, whose it is, how many watch, and where its servers are.</summary>
public sealed record Media
{
    /// <summary>Viewers get a video.</summary>
    public const int BroadcastingMethodRtmp = 0;

    /// <summary>Viewers get the motion and draw the avatar themselves.</summary>
    public const int BroadcastingMethodCr = 1;

    /// <summary>The owner answers each request to join.</summary>
    public const int CollabAcceptanceTypeDefault = 1;

    /// <summary>The server brings guests in without asking.</summary>
    public const int CollabAcceptanceTypeRandom = 2;

    /// <summary>The owner's program has gone. The live goes on for some minutes, in which they can come back.</summary>
    public const int StateOwnerAway = 1;

    /// <summary>The video comes from other software, which sends none now.</summary>
    public const int StateWithoutVideo = 2;

    public int MediaId { get; init; }
    public string Title { get; init; } = "";
    public string Thumbnail { get; init; } = "";
    public string OwnerPumloId { get; init; } = "";
    public MediaStreamer OwnerStreamer { get; init; } = new();

    /// <summary>The owner comes first.</summary>
    public IReadOnlyList<MediaStreamer> MediaStreamers { get; init; } = [];
    public int WatchCount { get; init; }
    public int Likes { get; init; }

    /// <summary>The video comes from other software, on a computer.</summary>
    public bool IsCustomRtmp { get; init; }
    public int BroadcastingMethod { get; init; }
    public int PlayingGameId { get; init; }
    public int State { get; init; }
    public int LiveTopicId { get; init; }
    public Collab Collab { get; init; } = new();
    public int CollabAcceptanceType { get; init; }
    public StreamingServer StreamingServer { get; init; } = new();
    public ChatServer ChatServer { get; init; } = new();
    public CommentServer CommentServer { get; init; } = new();
    public SarnetServer SarnetServer { get; init; } = new();

    /// <summary>In ISO 8601.</summary>
    public string CloseTime { get; init; } = "";
    public bool IsBroadcastingMethodCr => BroadcastingMethod == BroadcastingMethodCr;

    /// <summary>Throws when a part is missing without which no live can be shown.</summary>
    public static Media ToMedia(Message media)
    {
        ArgumentNullException.ThrowIfNull(media);
        ArgumentNullException.ThrowIfNull(media.CommentServer);
        ArgumentNullException.ThrowIfNull(media.SarnetServer);
        ArgumentNullException.ThrowIfNull(media.StreamingServer);
        ArgumentNullException.ThrowIfNull(media.CloseTime);
        var ingest = media.StreamingServer;
        return new Media
        {
            MediaId = (int)media.MediaId,
            Title = media.Title,
            Thumbnail = media.Thumbnail,
            OwnerPumloId = media.OwnerPumloId,
            OwnerStreamer = MediaStreamer.ToMediaStreamer(media.OwnerStreamer),
            MediaStreamers = [.. media.MediaStreamers.Select(MediaStreamer.ToMediaStreamer)],
            WatchCount = (int)media.WatchCount,
            Likes = (int)media.Likes,
            IsCustomRtmp = media.IsCustomRtmp,
            BroadcastingMethod = (int)media.BroadcastingMethod,
            PlayingGameId = (int)media.PlayingGameId,
            State = (int)media.State,
            Collab = Collab.ToCollab(media.Collab),
            CollabAcceptanceType = (int)media.CollabAcceptanceType,
            StreamingServer = new StreamingServer((int)ingest.MediaId, ingest.PublishEndpoint, ingest.StreamingKey, ingest.KeyFrameRate),
            CommentServer = new CommentServer(media.CommentServer.EndpointUrl),
            SarnetServer = new SarnetServer(media.SarnetServer.PublishEndpoint, media.SarnetServer.ViewEndpoint),
            CloseTime = media.CloseTime.ToDateTime().ToString("O"),
        };
    }

    public string GetCommentServerEndPointUrl() => CommentServer.EndpointUrl != "" ? CommentServer.EndpointUrl : ChatServer.EndpointIpaddr;

    /// <summary>Once this has passed, the live is over. A live without one is over too.</summary>
    public DateTimeOffset GetCloseTime() =>
        DateTimeOffset.TryParse(CloseTime, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal, out var time) ? time : default;
}

/// <summary>Where the video of a live is sent.</summary>
public sealed record StreamingServer(int MediaId = 0, string PublishEndpoint = "", string StreamingKey = "", float KeyFrameRate = 0)
{
    public const float DefaultKeyFrameRate = 2;
}

public sealed record ChatServer(int MediaId = 0, string EndpointIpaddr = "", int EndpointPort = 0);

public sealed record CommentServer(string EndpointUrl = "");

/// <param name="PublishEndpoint">Where the owner's motion goes.</param>
/// <param name="ViewEndpoint">Where viewers get it.</param>
public sealed record SarnetServer(string PublishEndpoint = "", string ViewEndpoint = "");

public sealed record MediaStreamer(string PumloId = "", string Nickname = "", string IconUrl = "", string Description = "")
{
    public static MediaStreamer ToMediaStreamer(Message.Types.MediaStreamer streamer)
    {
        ArgumentNullException.ThrowIfNull(streamer);
        return new MediaStreamer(streamer.PumloId, streamer.Username, streamer.IconUrl, streamer.Description);
    }
}

/// <summary>What a live is about.</summary>
public sealed record LiveTopic(int Id, string Name)
{
    public const int EmptyLiveTopicId = 0;

    public bool IsEmpty => Id == EmptyLiveTopicId;

    public static LiveTopic CreateEmpty() => new(EmptyLiveTopicId, "");
}
