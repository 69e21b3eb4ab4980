using System.Text.Json.Nodes;
using Google.Protobuf.WellKnownTypes;
using MediaMessage = Tesmira.Tesmira.Api.LiveStatusGetResponse.Types.Media;

namespace Tesmira.LocalServers;

/// <summary>A broadcast. It is on air from <paramref name="BeginTime"/> until <paramref name="CloseTime"/>; both are null before.</summary>
public sealed record Live(
    int Id,
    string Owner,
    string OwnerName,
    string Title,
    DateTimeOffset? BeginTime,
    DateTimeOffset? CloseTime,
    int WatchCount,
    int Likes,
    bool IsOnAir
)
{
    /// <summary>Viewers draw the avatar themselves.</summary>
    private const int ClientRendering = 1;

    /// <param name="servers">Begins with ws:// and ends with a slash.</param>
    /// <param name="ownerIcon">The address of the owner's picture.</param>
    public JsonObject ToJson(string servers, string ownerIcon) =>
        new()
        {
            ["mediaId"] = Id,
            ["title"] = Title,
            ["ownerPumloId"] = Owner,
            ["ownerStreamer"] = Streamer(ownerIcon),
            ["mediaStreamers"] = new JsonArray(Streamer(ownerIcon)),
            ["watchCount"] = WatchCount,
            ["likes"] = Likes,
            ["broadcastingMethod"] = ClientRendering,
            ["commentServer"] = new JsonObject { ["endpointUrl"] = Comments(servers) },
            ["sarnetServer"] = new JsonObject { ["publishEndpoint"] = Stream(servers, "publish"), ["viewEndpoint"] = Stream(servers, "view") },
            ["closeTime"] = CloseTime ?? DateTimeOffset.UnixEpoch,
        };

    /// <inheritdoc cref="ToJson"/>
    public MediaMessage ToMessage(string servers, string ownerIcon)
    {
        var owner = new MediaMessage.Types.MediaStreamer
        {
            PumloId = Owner,
            Username = OwnerName,
            IconUrl = ownerIcon,
        };
        return new MediaMessage
        {
            MediaId = Id,
            Title = Title,
            OwnerPumloId = Owner,
            OwnerStreamer = owner,
            MediaStreamers = { owner },
            WatchCount = WatchCount,
            Likes = Likes,
            BroadcastingMethod = ClientRendering,
            CommentServer = new MediaMessage.Types.CommentServer { EndpointUrl = Comments(servers) },
            SarnetServer = new MediaMessage.Types.SarnetServer
            {
                PublishEndpoint = Stream(servers, "publish"),
                ViewEndpoint = Stream(servers, "view"),
            },
            CloseTime = Timestamp.FromDateTimeOffset(CloseTime ?? DateTimeOffset.UnixEpoch),
        };
    }

    private JsonObject Streamer(string icon) =>
        new()
        {
            ["pumloId"] = Owner,
            ["nickname"] = OwnerName,
            ["iconUrl"] = icon,
        };

    private string Comments(string servers) => $"{servers}comments/{Id}";

    private string Stream(string servers, string direction) => $"{servers}stream/{Id}/{direction}";
}
