using System.Collections.Concurrent;
using System.Net.WebSockets;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>The talk around lives. Everybody hears it over a socket, and speaks by calls.</summary>
internal sealed class ChatRoutes(Lives lives, Texts texts, TimeProvider clock) : IFeature
{
    /// <summary>As long as the field for it; the program counts in the same way.</summary>
    private const int LongestComment = 200;

    /// <summary>Comments for a program that reads slowly.</summary>
    private const int MostWaiting = 500;

    /// <summary>What stands in the place of a comment that was taken away.</summary>
    private const string Hidden = "live_comment_hidden";
    private readonly ConcurrentDictionary<int, ChatRoom> _rooms = [];
    private readonly Pace _pace = new(most: 5, TimeSpan.FromSeconds(5), clock);

    public void Map(Routes routes)
    {
        routes.SignedIn.MapGet("comments/{mediaId:int}", ListenAsync);
        routes.Gateway.MapCall<NewComment>("v1/live/comment", Say);
        routes.Gateway.MapCall<SomeLive>("v1/live/like", Like);
        routes.Gateway.MapCall<SomeComment>("v2/live/comment/hide", Hide);
        routes.Gateway.MapCall<SomeViewer>("v2/live/comment/ban", Silence);
        routes.Gateway.MapCall<SomeViewer>("v2/live/comment/unban", Unsilence);
    }

    private async Task ListenAsync(int mediaId, HttpContext context)
    {
        var user = Gateway.Asker(context);
        var room = RoomOf(mediaId);
        var socket = new LiveSocket(context, WebSocketMessageType.Text, MostWaiting, lives.EndOf(mediaId));
        room.Join(user, socket);
        try
        {
            if (lives.Find(mediaId) is { IsOnAir: true } live && live.Owner != user.Id)
                room.TellOnce(new ChatFrame(mediaId, ChatKind.Enter, user, clock.GetUtcNow()) { Notice = "live_comment_joined" });
            await socket.ServeAsync(static _ => { });
        }
        finally
        {
            room.Leave(user, socket);
        }
    }

    private IResult Say(User speaker, NewComment comment)
    {
        var live = lives.FindOnAir(int.TryParse(comment.MediaId, out var id) ? id : 0);
        var text = string.Concat(comment.Text.Select(static sign => char.IsControl(sign) ? ' ' : sign)).Trim();
        if (text.Length is 0 or > LongestComment)
            throw new RefusedException(ErrorCode.NotUnderstood, $"A comment has 1 to {LongestComment} characters.");
        if (RoomOf(live.Id).IsSilenced(speaker))
            throw new RefusedException(ErrorCode.CommentRefused, texts.For(speaker, "live_comment_silenced"));
        if (!_pace.Allows(speaker))
            throw new RefusedException(ErrorCode.CommentRefused, texts.For(speaker, "live_comment_too_fast"));
        var kind = live.Owner == speaker.Id ? ChatKind.Streamer : ChatKind.Viewer;
        RoomOf(live.Id).Tell(new ChatFrame(live.Id, kind, speaker, clock.GetUtcNow()) { Content = text });
        return Gateway.Done();
    }

    private IResult Like(User viewer, SomeLive call)
    {
        var live = lives.FindOnAir(call.MediaId);
        lives.Like(live.Id);
        RoomOf(live.Id).TellOnce(new ChatFrame(live.Id, ChatKind.Like, viewer, clock.GetUtcNow()) { Notice = "live_comment_liked" });
        return Gateway.Done();
    }

    private IResult Hide(User owner, SomeComment comment)
    {
        var order = new ChatFrame(comment.MediaId, ChatKind.Hide, owner, clock.GetUtcNow()) { Notice = Hidden, TargetComment = comment.CommentId };
        RoomOfOwner(owner, comment.MediaId).Hide(order);
        return Gateway.Answer(new Api.EmptyResponse());
    }

    private IResult Silence(User owner, SomeViewer viewer)
    {
        var order = new ChatFrame(viewer.MediaId, ChatKind.CommentBanned, owner, clock.GetUtcNow()) { Notice = Hidden, TargetUser = viewer.PumloId };
        RoomOfOwner(owner, viewer.MediaId).Silence(order);
        return Gateway.Answer(new Api.EmptyResponse());
    }

    private IResult Unsilence(User owner, SomeViewer viewer)
    {
        var order = new ChatFrame(viewer.MediaId, ChatKind.CommentUnbanned, owner, clock.GetUtcNow()) { TargetUser = viewer.PumloId };
        RoomOfOwner(owner, viewer.MediaId).Unsilence(order);
        return Gateway.Answer(new Api.EmptyResponse());
    }

    private ChatRoom RoomOf(int mediaId) => _rooms.GetOrAdd(mediaId, _ => new ChatRoom(texts));

    /// <summary>Only who gives the live decides what stands there.</summary>
    private ChatRoom RoomOfOwner(User owner, int mediaId) =>
        lives.FindOnAir(mediaId).Owner == owner.Id
            ? RoomOf(mediaId)
            : throw new RefusedException(ErrorCode.CommentRefused, "Only who gives the live can do this.");

    private sealed record NewComment([property: JsonPropertyName("comment")] string Text, [property: JsonPropertyName("mediaId")] string MediaId);

    private sealed record SomeComment(
        [property: JsonPropertyName("commentId")] string CommentId,
        [property: JsonPropertyName("mediaId")] int MediaId
    );

    private sealed record SomeViewer([property: JsonPropertyName("mediaId")] int MediaId, [property: JsonPropertyName("pumloId")] string PumloId);
}
