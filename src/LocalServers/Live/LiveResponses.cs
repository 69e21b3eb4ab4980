/*
 * Turns a Live into what a program reads, as a protobuf status or as JSON. Both Status and ToJson
 * start from ToMessage, which collects the owner's profile, follower counts, addresses, guests and
 * state, so the two forms agree. The result depends on the user who asks, and must not be reused
 * for another. Apart from the April switch nothing is kept here: each call works from the Live it
 * is given and asks the other services anew.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using Google.Protobuf.WellKnownTypes;
using Media = Tesmira.Tesmira.Api.LiveStatusGetResponse.Types.Media;

namespace Tesmira.LocalServers;

/// <summary>Describes lives in the form that programs expect. Only the owner gets the requests to join and the stream key.</summary>
internal sealed class LiveResponses(
    Users users,
    Profiles profiles,
    Follows follows,
    Guests guests,
    Presence presence,
    Moderation moderation,
    GameCatalogue games,
    Standings standings,
    VideoServer videos,
    TimeProvider clock,
    ServerAddress address
)
{
    /// <summary>The state of a live whose owner's program has gone. LiveStatusGet.proto lists the states, and programs know them from there.</summary>
    private const int OwnerAway = 1;

    /// <summary>The state of a PC live while the owner's software sends no video.</summary>
    private const int WithoutVideo = 2;

    /// <summary>On the first of April, or once this has been set, a live may have 99 guests.</summary>
    public bool IsAprilFool
    {
        // The date is taken in UTC. Setting this to false doesn't turn it off on the day itself,
        // and a value that was set lasts only as long as this object.
        get => field || clock.GetUtcNow() is { Month: 4, Day: 1 };
        set;
    }

    /// <summary>
    /// LiveGame stays null when the live's GameId matches no game in the catalogue.
    /// </summary>
    public Api.LiveStatusGetResponse Status(Live live, User currentUser)
    {
        var page = $"{address.Http}viewer/{live.Id}";
        var status = new Api.LiveStatusGetResponse
        {
            Media = ToMessage(live, currentUser),
            LiveGame = games.Find(live.GameId) is { } game ? games.ToMessage(game, live, currentUser) : null,
            Share = new()
            {
                BroadcasterShareURL = page,
                ViewerShareURL = page,
                ScreenshotBroadcasterShareURL = page,
                ScreenshotViewerShareURL = page,
            },
            IsAvailableLiveGame = games.All.Count > 0,
            IsAvailableAprilFool = IsAprilFool,
            IsModerator = moderation.IsModerator(live.Owner, currentUser.Id),
        };
        // Runs after the message is complete, because AddTo works on the message itself. Viewers
        // get a status without standings.
        if (currentUser.Id == live.Owner)
            standings.AddTo(status, currentUser.Id);
        return status;
    }

    /// <summary>
    /// Copies chosen fields of the message under the names that the JSON calls use: Username
    /// becomes Nickname, and the user's own Collab.State becomes CollabGuestState. A field that is
    /// new in ToMessage reaches the status by itself, but JSON only if it is added here too.
    /// </summary>
    public JsonNode ToJson(Live live, User currentUser)
    {
        var media = ToMessage(live, currentUser);
        var owner = new
        {
            media.OwnerStreamer.PumloId,
            Nickname = media.OwnerStreamer.Username,
            media.OwnerStreamer.IconUrl,
            media.OwnerStreamer.Description,
        };
        // LiveTopicId comes from the live's rules, as ToMessage doesn't fill in a topic. CloseTime
        // becomes a DateTime so that it is written as a date in text, not as an object with
        // seconds and nanoseconds.
        var record = new
        {
            media.MediaId,
            media.Title,
            media.Thumbnail,
            media.OwnerPumloId,
            OwnerStreamer = owner,
            MediaStreamers = new[] { owner },
            media.WatchCount,
            media.Likes,
            media.IsCustomRtmp,
            media.BroadcastingMethod,
            media.PlayingGameId,
            media.State,
            LiveTopicId = live.Rules.TopicId,
            media.CollabAcceptanceType,
            Collab = new
            {
                Guests = media.Collab.Guests.Select(guest => new
                {
                    guest.PumloId,
                    Nickname = guest.Username,
                    guest.IconUrl,
                }),
                Requests = media.Collab.Requests.Select(request => new
                {
                    request.PumloId,
                    Nickname = request.Username,
                    request.IconUrl,
                    request.Turn,
                }),
                media.Collab.Websocket,
                media.Collab.GuestsLimit,
                CollabGuestState = media.Collab.State,
            },
            media.StreamingServer,
            media.CommentServer,
            media.SarnetServer,
            CloseTime = media.CloseTime.ToDateTime(),
        };
        return JsonSerializer.SerializeToNode(record, JsonSerializerOptions.Web)!;
    }

    /// <summary>1970 for a live that is over: programs compare this with their own clock, which may differ from the servers'.</summary>
    private static Timestamp CloseTimeOf(Live live) => live.IsOnAir ? Timestamp.FromDateTimeOffset(live.CloseTime!.Value) : new Timestamp();

    private Media ToMessage(Live live, User currentUser)
    {
        // Lives are read with a join on their owner's row in users, so the owner of a live is
        // expected to exist.
        var icon = users.Find(live.Owner)!.IconUrl;
        var owner = new Media.Types.MediaStreamer
        {
            PumloId = live.Owner,
            Username = live.OwnerName,
            IconUrl = icon,
            Description = profiles.DescriptionOf(live.Owner),
            FollowCount = follows.FollowedBy(live.Owner).Count,
            FollowerCount = follows.FollowersOf(live.Owner).Count,
        };
        // Ends in a slash because the two addresses are made by appending to it: live 7 gets
        // stream/7/publish and stream/7/view.
        var stream = $"{address.Socket}stream/{live.Id}/";
        return new Media
        {
            MediaId = live.Id,
            Title = live.Title,
            Thumbnail = icon,
            OwnerPumloId = live.Owner,
            OwnerStreamer = owner,
            MediaStreamers = { owner },
            FollowerCount = owner.FollowerCount,
            WatchCount = live.WatchCount,
            Likes = live.Likes,
            IsCustomRtmp = live.Rules.IsCustomRtmp,
            BroadcastingMethod = live.Rules.IsClientRendering ? 1 : 0,
            PlayingGameId = live.GameId,
            Collab = CollabOf(live, currentUser),
            CollabAcceptanceType = live.Rules.IsRandomCollab ? 2 : 1,
            IsRandomCollab = live.Rules.IsRandomCollab,
            StreamingServer = VideoOf(live, currentUser),
            CommentServer = new() { EndpointUrl = $"{address.Socket}comments/{live.Id}" },
            SarnetServer = new() { PublishEndpoint = stream + "publish", ViewEndpoint = stream + "view" },
            State = StateOf(live),
            CloseTime = CloseTimeOf(live),
        };
    }

    /// <summary>
    /// The first match wins: an owner who is away is reported as such even if video is missing too.
    /// WithoutVideo applies only to custom RTMP lives, and covers both a live unknown to the video
    /// server and one whose video hasn't begun. Everything else is 0.
    /// </summary>
    private int StateOf(Live live) =>
        presence.IsOwnerAway(live) ? OwnerAway
        : live.Rules.IsCustomRtmp && videos.Of(live.Id) is not { HasBegun: true } ? WithoutVideo
        : 0;

    /// <summary>
    /// The viewing address carries the user's id and a key worked out for that id, so it differs
    /// from user to user.
    /// </summary>
    private Media.Types.StreamingServer VideoOf(Live live, User currentUser) =>
        new()
        {
            MediaId = live.Id,
            KeyFrameRate = 2,
            PublishEndpoint = $"rtmp://{videos.Allocate()}/live",
            StreamingKey = currentUser.Id == live.Owner ? live.StreamKey : "",
            ViewEndpoint = $"{address.Http}video/{live.Id}?viewer={currentUser.Id}&key={live.VideoKeyOf(currentUser.Id)}",
        };

    /// <summary>
    /// Shows the guests as this user may see them. With A joined and B applied, the owner gets A
    /// under Guests and B under Requests; B gets A and, in State, their own standing; a mere viewer
    /// gets A and State 0.
    /// </summary>
    private Media.Types.Collab CollabOf(Live live, User currentUser)
    {
        var collab = new Media.Types.Collab
        {
            GuestsLimit = live.Rules.GuestsLimit,
            HasPassword = live.PasswordHash != "",
            Websocket = new() { Url = $"{address.Socket}collab/{live.Id}" },
        };
        // A live that is over lists no guests, whatever Guests still holds for it.
        foreach (var guest in live.IsOnAir ? guests.Of(live.Id) : [])
        {
            // Set before the user is looked up and for any state, so applicants learn where they
            // stand although only the owner sees the requests.
            if (guest.User == currentUser.Id)
                collab.State = (int)guest.State;
            // Guests whose user is no longer found are left out rather than failing the whole
            // answer.
            if (guest.State == GuestState.Joined && users.Find(guest.User) is { } joined)
                collab.Guests.Add(
                    new Media.Types.Collab.Types.Guest
                    {
                        PumloId = joined.Id,
                        Username = joined.Name,
                        IconUrl = joined.IconUrl,
                        FollowerCount = follows.FollowersOf(joined.Id).Count,
                    }
                );
            if (guest.State == GuestState.Applied && currentUser.Id == live.Owner && users.Find(guest.User) is { } applicant)
                collab.Requests.Add(
                    new Media.Types.Collab.Types.Requests
                    {
                        PumloId = applicant.Id,
                        Username = applicant.Name,
                        IconUrl = applicant.IconUrl,
                        FollowerCount = follows.FollowersOf(applicant.Id).Count,
                        Turn = guest.Turn,
                    }
                );
        }
        return collab;
    }
}
