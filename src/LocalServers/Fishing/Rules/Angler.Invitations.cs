using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

// An invitation earns medals when it is sent, and counts towards the rewards when the invited user plays.
internal sealed partial class Angler
{
    public HashSet<string> Invited { get; init; } = [];
    public HashSet<string> InvitedBy { get; init; } = [];
    public int InvitationsEstablished { get; set; }
    public List<InvitationNotice> InvitationNotices { get; init; } = [];

    [JsonIgnore]
    public int InvitationsLeft => Math.Max(0, Rules.InvitationsADay - Today.InvitationsSent);

    [JsonIgnore]
    public long InvitationMedals => BestLevelRow.Invite;

    public bool TryInvite(Angler guest)
    {
        if (guest.HasPlayed || guest == this || InvitationsLeft == 0 || !Invited.Add(guest.Id))
            return false;
        Today.InvitationsSent++;
        guest.InvitedBy.Add(Id);
        if (MayReceiveMedals)
            Give(new Reward(Reward.Medal, 1, InvitationMedals), "INVITATION");
        return true;
    }

    /// <summary>Counts an invited user who has come to play, and gives the reward for that count, if any.</summary>
    public void EstablishInvitation(string nickname)
    {
        InvitationsEstablished++;
        if (_tables.Invitations.Find(InvitationsEstablished) is not { } earned)
            return;
        Give(earned.Reward, "INVITATION");
        InvitationNotices.Add(new InvitationNotice(earned.Reward, nickname));
    }
}
