/*
 * Registers the calls by which a live's owner and moderators hide comments and ban viewers, and by
 * which an owner appoints moderators. Hide, Ban and Unban first resolve the live through
 * ModeratedBy, which throws if the caller may not act, then pass a ChatFrame to the live's room.
 * Bans and appointments are also stored through Moderation, whose result decides whether the room
 * is told. Blocking a user on a profile enters by the same path: the BlockChanged event leads to
 * ApplyBlock, which calls Ban or Unban as the owner.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>What the owner and the moderators do about the chat of a live.</summary>
internal sealed class ModerationRoutes(
    Lives lives,
    ChatRooms rooms,
    Moderation moderation,
    Guests guests,
    Profiles profiles,
    Users users,
    TimeProvider clock
) : IFeature
{
    public void Map(Routes routes)
    {
        Map<CommentRequest>("live/comment/hide", Hide);
        Map<LiveUserRequest>("live/comment/ban", Ban);
        Map<LiveUserRequest>("live/comment/unban", Unban);
        Map<ModeratorRequest>("moderator/add", (owner, request) => Appoint(owner, request.ModeratorPumloId, isModerator: true));
        Map<ModeratorRequest>("moderator/remove", (owner, request) => Appoint(owner, request.ModeratorPumloId, isModerator: false));
        routes.Gateway.MapPost("v2/moderator/list", (HttpContext context) => ListOf(Gateway.CurrentUser(context)));
        profiles.BlockChanged += ApplyBlock;

        // Answers with an empty response once the change returns, including when it changed
        // nothing; a refusal has to be thrown.
        void Map<T>(string path, Action<User, T> change) =>
            routes.Gateway.MapCall<T>(
                "v2/" + path,
                (currentUser, request) =>
                {
                    change(currentUser, request);
                    return Gateway.Answer(new Api.EmptyResponse());
                }
            );
    }

    private IResult ListOf(User owner) =>
        Gateway.Answer(new JsonObject { ["pumloIds"] = new JsonArray([.. moderation.ModeratorsOf(owner.Id).Select(id => (JsonNode)id)]) });

    private void Hide(User currentUser, CommentRequest request)
    {
        var live = ModeratedBy(currentUser, request.MediaId);
        rooms.Of(live).Hide(Frame(live, ChatKind.Hide, currentUser, ChatFrame.HiddenNotice) with { TargetComment = request.CommentId });
        Log(live, currentUser);
    }

    private void Ban(User currentUser, LiveUserRequest request)
    {
        var live = ModeratedBy(currentUser, request.MediaId);
        // Built before the ban is stored, because the ban keeps this frame's id. Other throws for
        // the owner or an unknown user, so neither gets as far as the table.
        var order = Frame(live, ChatKind.CommentBanned, currentUser, ChatFrame.HiddenNotice) with
        {
            TargetUser = Other(live.Owner, request.PumloId).Id,
        };
        // False means that the user was already banned: the stored frame id stays the first one,
        // and neither the room nor the log gets a second notice.
        if (!moderation.Ban(live.Id, request.PumloId, order.Id))
            return;
        rooms.Of(live).Hide(order);
        Log(live, currentUser);
    }

    private void Unban(User currentUser, LiveUserRequest request)
    {
        var live = ModeratedBy(currentUser, request.MediaId);
        moderation.Unban(live.Id, request.PumloId);
        // Sent even if the user wasn't banned any more: the current user's program may have missed that, or received the ban twice.
        rooms.Of(live).Unhide(Frame(live, ChatKind.CommentUnbanned, currentUser, notice: null) with { TargetUser = request.PumloId });
    }

    /// <summary>A user whom the owner blocks while on air is also banned from the chat, and leaves the stage.</summary>
    private void ApplyBlock(User owner, User other, bool isBlocked)
    {
        foreach (var live in lives.OnAir().Where(live => live.Owner == owner.Id))
        {
            // Acting as the owner passes the check in ModeratedBy and keeps Log silent.
            var request = new LiveUserRequest(live.Id, other.Id);
            if (!isBlocked)
            {
                Unban(owner, request);
                continue;
            }
            Ban(owner, request);
            if (guests.StateOf(live.Id, other.Id) is GuestState.Applied or GuestState.Joined)
                guests.Remove(live.Id, other.Id);
        }
    }

    private void Appoint(User owner, string userId, bool isModerator)
    {
        var user = Other(owner.Id, userId);
        // An appointment belongs to the owner and not to one live, so it is stored even when
        // nothing is on air. Adding a moderator twice, or removing somebody who isn't one, changes
        // no row and announces nothing.
        if (!moderation.SetModerator(owner.Id, user.Id, isModerator))
            return;
        var (kind, notice) = isModerator ? (ChatKind.ModeratorAdded, "live_moderator_added") : (ChatKind.ModeratorRemoved, "live_moderator_removed");
        foreach (var live in lives.OnAir().Where(live => live.Owner == owner.Id))
            rooms.Of(live).Broadcast(Frame(live, kind, user, notice) with { TargetUser = user.Id });
    }

    /// <summary>Tells the owner and the moderators when a moderator has acted.</summary>
    private void Log(Live live, User currentUser)
    {
        if (currentUser.Id != live.Owner)
            rooms.Of(live).Broadcast(Frame(live, ChatKind.ModerateLog, currentUser, "live_moderator_hid"));
    }

    private ChatFrame Frame(Live live, ChatKind kind, User sender, string? notice) =>
        new(live.Id, kind, sender, clock.GetUtcNow()) { Notice = notice };

    /// <summary>
    /// Finds the user to act on, and refuses the owner with the same error as an unknown id, so
    /// owners can't be banned from their own chat or become their own moderators.
    /// </summary>
    private User Other(string owner, string userId) =>
        userId != owner && users.Find(userId) is { } user ? user : throw new RefusedException(ErrorCode.UserNotFound, "There is no such viewer.");

    /// <summary>
    /// Moderators are looked up by the live's owner, so one appointment covers each live of that
    /// owner. The lookup runs only if the caller isn't the owner.
    /// </summary>
    private Live ModeratedBy(User currentUser, int mediaId) =>
        lives.FindOnAir(mediaId, currentUser) is var live && (live.Owner == currentUser.Id || moderation.IsModerator(live.Owner, currentUser.Id))
            ? live
            : throw new RefusedException(ErrorCode.CommentRefused, "Only who gives the live and their moderators can do this.");

    [CamelCase]
    private sealed record CommentRequest(string CommentId, int MediaId);

    [CamelCase]
    private sealed record ModeratorRequest(string ModeratorPumloId);
}
