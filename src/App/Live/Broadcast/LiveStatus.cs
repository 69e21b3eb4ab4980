namespace Tesmira.Features;

/// <summary>What the server, or the host in its place, says of a live at one moment.</summary>
public sealed record LiveStatus(Media Media)
{
    /// <summary>Throws when a part is missing without which no live can be shown.</summary>
    public static LiveStatus ToLiveStatus(Api.LiveStatusGetResponse status) => new(Media.ToMedia(status.Media));
}
