/*
 * Lets a user invite the viewers of a live or the user's friends, and shows the rewards that
 * established invitations bring. The candidates and the check of an invitation draw on the same
 * two sources, Viewers and FriendsOf, so a user can invite just those whom the lists can offer.
 * TrySend checks the target first and then changes both anglers in one step. Track compares the
 * reward steps in the tables with the angler's established invitations.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>Inviting viewers and friends. Friends are two who follow each other.</summary>
internal sealed class InvitationRoutes(
    FishingCalls calls,
    StoredAnglers anglers,
    FishingTables tables,
    Lives lives,
    MatchRooms rooms,
    Users users,
    Follows follows
) : IFeature
{
    public void Map(Routes routes)
    {
        var api = calls.On(routes);
        api.Get("user/invitation/list", Candidates);
        api.Get("user/invitation/invited/list", call => new { invited_user_id_list = anglers.Read(call.User.Id).Invited });
        api.PostIdempotent<Invitation>("user/invitation/send", (call, invitation) => new { success = TrySend(call, invitation) });
        api.Get("user/invitation/reward/list", call => Track(anglers.Read(call.User.Id)));
    }

    /// <summary>
    /// Each list is paged by its own offset and count, so a program can scroll one without moving
    /// the other.
    /// </summary>
    private JsonObject Candidates(FishingCall call) =>
        new()
        {
            ["invitationPossibleCount"] = anglers.Read(call.User.Id).InvitationsLeft,
            ["maxInvitationPossibleCount"] = tables.Rules.InvitationsADay,
            ["viewerList"] = Page(Viewers(call), call.Number("viewerOffset"), call.PageSize("viewerCount")),
            ["mutualFollowList"] = Page(follows.FriendsOf(call.User.Id), call.Number("mutualFollowOffset"), call.PageSize("mutualFollowCount")),
        };

    /// <summary>
    /// Cuts out the page before looking anybody up, so users and anglers are read just for the
    /// people shown. Offset 20 and count 10 give the 21st to the 30th; an offset past the end gives
    /// an empty array. Each id must belong to a known user, as the result of Find is used without a
    /// null check.
    /// </summary>
    private JsonArray Page(IReadOnlyList<string> people, int offset, int count) =>
        [
            .. people
                .Skip(offset)
                .Take(count)
                .Select(id => users.Find(id)!)
                .Select(user => new JsonObject
                {
                    ["uid"] = user.Id,
                    ["nickname"] = user.Name,
                    ["icon_url"] = user.IconUrl,
                    ["is_played"] = anglers.Read(user.Id).HasPlayed,
                }),
        ];

    /// <summary>
    /// "Audience" is checked against the viewers, any other type against the friends. If the target
    /// is in neither the chosen list nor it, the right side of &amp;&amp; doesn't run and no angler
    /// changes. Change hands out anglers by id here because TryInvite needs both the sender and the
    /// invited.
    /// </summary>
    private bool TrySend(FishingCall call, Invitation invitation) =>
        (invitation.InvitationTargetType == "Audience" ? Viewers(call) : follows.FriendsOf(call.User.Id)).Contains(invitation.InvitationUserId)
        && anglers.Change(anglerOf => anglerOf(call.User.Id).TryInvite(anglerOf(invitation.InvitationUserId)));

    /// <summary>Only users on a live's stage are told who is watching it.</summary>
    private IReadOnlyList<string> Viewers(FishingCall call) =>
        lives.Find(call.Live) is { } live && rooms.IsOnStage(live.Id, live.Owner, call.User.Id)
            ? [.. lives.ViewersOf(live.Id).Where(viewer => viewer != call.User.Id)]
            : [];

    /// <summary>
    /// A step's id is the number of established invitations it needs: with 3 established, steps 1
    /// to 3 count as received and step 4 doesn't. The greatest id and the number of steps are
    /// separate values, since steps 1, 3 and 5 would give 5 and 3.
    /// </summary>
    private object Track(Angler angler) =>
        new
        {
            established_count = angler.InvitationsEstablished,
            max_count = tables.Invitations.Max(step => step.Id),
            reward_count = tables.Invitations.Count,
            reward_list = tables.Invitations.Select(step => new
            {
                reward_id = step.Reward.Id,
                flavor_text_lang_key = step.Reward.TextKey,
                needed_count = step.Id,
                is_received = step.Id <= angler.InvitationsEstablished,
            }),
        };

    private sealed record Invitation(string InvitationUserId, string InvitationTargetType);
}
