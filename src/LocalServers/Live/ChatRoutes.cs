/*
 * Carries a live's chat. Each listener holds a socket that only brings frames out, while comments
 * and likes arrive as separate calls, and stage changes and follows as events that Map subscribes
 * to. All of them end as a ChatFrame handed to the live's ChatRoom, which picks the recipients and
 * repeats recent comments to late joiners. Bans and rate limits are checked here, before a frame
 * is made, since the room checks neither.
 */
using System.Net.WebSockets;

namespace Tesmira.LocalServers;

/// <summary>The chat of lives. Everybody reads it over a socket, and writes by calls.</summary>
internal sealed class ChatRoutes(
    Lives lives,
    Guests guests,
    ChatRooms rooms,
    Moderation moderation,
    Presence presence,
    Follows follows,
    Users users,
    TimeProvider clock
) : IFeature
{
    /// <summary>The limit of the program's input field, which counts in the same way.</summary>
    private const int MaxCommentLength = 200;

    /// <summary>How many frames are kept for a program that reads slowly.</summary>
    private const int MaxQueuedFrames = 500;

    /// <summary>Whoever comes back sooner had only a short network fault.</summary>
    private static readonly TimeSpan AwayTimeout = TimeSpan.FromSeconds(5);
    private readonly RateLimit _commentLimit = new(max: 5, TimeSpan.FromSeconds(5), clock);
    private readonly RateLimit _likeLimit = new(max: 50, TimeSpan.FromSeconds(5), clock);

    public void Map(Routes routes)
    {
        routes.SignedIn.MapGet("comments/{mediaId:int}", ListenAsync);
        routes.Gateway.MapCall<NewComment>("v1/live/comment", Say);
        routes.Gateway.MapCall<LiveRequest>("v1/live/like", Like);
        guests.JoinedStage += (mediaId, user) => TellOfGuest(mediaId, user, "live_comment_joined_stage");
        guests.LeftStage += (mediaId, user) => TellOfGuest(mediaId, user, "live_comment_left_stage");
        follows.Followed += TellFollowed;
        // Goes straight to AddComment, so the length, ban and rate checks in Say don't apply to
        // this command.
        routes.Commands.Add("comment", (User owner, string name, string text) => AddComment(lives.OnAirOf(owner), users.FindOrMake(name), text));
    }

    private async Task ListenAsync(int mediaId, HttpContext context)
    {
        var listener = new LiveSocket(context, WebSocketMessageType.Text, MaxQueuedFrames, lives.EndOf(mediaId));
        if (lives.Find(mediaId) is not { IsOnAir: true } live)
        {
            // The socket is still served, but it joins no room and adds no viewer.
            await listener.ServeAsync();
            return;
        }
        var user = listener.User;
        var room = rooms.Of(live);
        lives.AddViewer(mediaId, user.Id);
        // Joining comes before the entry is told, so that newcomers get their own entry too, after
        // the older comments.
        room.Join(listener, BansOf(live));
        try
        {
            TellEntered(live, user);
            await presence.TrackAsync(mediaId, user.Id, listener.ServeAsync());
        }
        finally
        {
            // Leaving must come first, because ForgetEntry keeps the entry while the user still
            // has a listener in the room. The delayed part isn't awaited, so the request needn't
            // stay open for it.
            room.Leave(listener);
            _ = ForgetEntryAsync(room, user);
        }
    }

    private async Task ForgetEntryAsync(ChatRoom room, User user)
    {
        // Somebody who drops out and is back after 3 seconds is in the room again when the 5
        // seconds end, so their entry stays remembered and isn't told twice. Back after 8 seconds,
        // they are announced anew.
        await Task.Delay(AwayTimeout, clock);
        room.ForgetEntry(user);
    }

    /// <summary>
    /// The recipient must stay empty here, since ForgetEntry looks for exactly that key.
    /// </summary>
    private void TellEntered(Live live, User user)
    {
        if (live.Owner != user.Id && !moderation.IsBanned(live.Id, user.Id))
            rooms.Of(live).BroadcastOnce(new ChatFrame(live.Id, ChatKind.Enter, user, clock.GetUtcNow()) { Notice = "live_comment_joined" });
    }

    private void TellOfGuest(int mediaId, string user, string notice)
    {
        if (lives.Find(mediaId) is not { IsOnAir: true } live || users.Find(user) is not { } guest)
            return;
        // A random collab may take them on stage before their program listens to the chat.
        TellEntered(live, guest);
        // Not BroadcastOnce, because a guest may come and go several times and each change is
        // told.
        rooms.Of(live).Broadcast(new ChatFrame(mediaId, ChatKind.System, guest, clock.GetUtcNow()) { Notice = notice });
    }

    /// <summary>Everybody in a live reads who follows its owner. Guests and viewers read who follows them.</summary>
    private void TellFollowed(User follower, User followed)
    {
        foreach (var live in lives.OnAir().Where(live => !moderation.IsBanned(live.Id, follower.Id)))
        {
            // If Ann follows Ben, everybody in Ben's own live reads it, but in other lives only
            // Ben does, if he listens there. Following again later is not repeated in the same
            // room.
            var (notice, recipient) = live.Owner == followed.Id ? ("live_comment_followed", "") : ("live_comment_follows_you", followed.Id);
            rooms
                .Of(live)
                .BroadcastOnce(new ChatFrame(live.Id, ChatKind.Follow, follower, clock.GetUtcNow()) { Notice = notice, Recipient = recipient });
        }
    }

    /// <summary>
    /// Makes the frames that Join sends to a newcomer, one for each ban. Each carries the ban's own
    /// frame id instead of a new one, because programs recognise repeats by it.
    /// </summary>
    private List<ChatFrame> BansOf(Live live)
    {
        var template = new ChatFrame(live.Id, ChatKind.CommentBanned, users.Find(live.Owner)!, clock.GetUtcNow()) { Notice = ChatFrame.HiddenNotice };
        return [.. moderation.BansOf(live.Id).Select(ban => template with { Id = ban.Frame, TargetUser = ban.User })];
    }

    private IResult Say(User speaker, NewComment request)
    {
        var live = lives.FindOnAir(request.MediaId, speaker);
        var text = UserText.Clean(request.Comment);
        // Measured after cleaning, so a comment of which nothing remains is refused. Length counts
        // UTF-16 units: an emoji that takes two leaves 198.
        if (text.Length is 0 or > MaxCommentLength)
            throw new RefusedException(ErrorCode.NotUnderstood, $"A comment has 1 to {MaxCommentLength} characters.");
        // Comes before the rate limit, so that silenced speakers learn the real reason and their
        // attempts aren't counted.
        if (moderation.IsBanned(live.Id, speaker.Id))
            throw new RefusedException(ErrorCode.CommentRefused, "The speaker was silenced.", "live_comment_silenced");
        // Developers may write faster, to test a live with a crowd.
        if (!speaker.IsDebug && !_commentLimit.Allows(speaker))
            throw new RefusedException(ErrorCode.CommentRefused, "Too many comments at once.", "live_comment_too_fast");
        AddComment(live, speaker, text);
        return Gateway.Done();
    }

    /// <summary>
    /// The kind matters later: Hide replaces only comments of the kind Viewer, so the owner's own
    /// stay visible. The moderator mark is set at writing and kept with the comment.
    /// </summary>
    private void AddComment(Live live, User speaker, string text) =>
        rooms
            .Of(live)
            .Broadcast(
                new ChatFrame(live.Id, live.Owner == speaker.Id ? ChatKind.Streamer : ChatKind.Viewer, speaker, clock.GetUtcNow())
                {
                    Content = text,
                    IsByModerator = moderation.IsModerator(live.Owner, speaker.Id),
                }
            );

    /// <summary>Likes that come faster than a finger can tap are not counted. Those of silenced users are not announced.</summary>
    private IResult Like(User viewer, LiveRequest request)
    {
        var live = lives.FindOnAir(request.MediaId, viewer);
        // A 51st like within 5 seconds is left out of the count, yet the call is answered as done.
        if (_likeLimit.Allows(viewer))
            lives.Like(live.Id);
        if (!moderation.IsBanned(live.Id, viewer.Id))
            rooms.Of(live).BroadcastOnce(new ChatFrame(live.Id, ChatKind.Like, viewer, clock.GetUtcNow()) { Notice = "live_comment_liked" });
        return Gateway.Done();
    }

    [CamelCase]
    private sealed record NewComment(string Comment, int MediaId);
}
