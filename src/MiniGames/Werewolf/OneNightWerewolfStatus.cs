using System.Text.Json.Serialization;
using static Tesmira.MiniGames.OneNightWerewolf.OneNightWerewolfRole;

namespace Tesmira.MiniGames.OneNightWerewolf;

/// <summary>The first four are dealt. After the bandit's swap, a name consists of the role that was dealt and the current one.</summary>
public enum OneNightWerewolfRole
{
    Werewolf,
    Bandit,
    Villager,
    Prophet,
    BanditWerewolf,
    BanditVillager,
    BanditProphet,
    WerewolfBandit,
    VillagerBandit,
    ProphetBandit,
    None,
}

public sealed record OneNightWerewolfMember : PartyMember
{
    public OneNightWerewolfRole Role { get; set; } = None;

    /// <summary>Whom the bandit robs, or the prophet looks at.</summary>
    public string? SelectedRoleTargetPumloId { get; set; }

    /// <summary>Whom this player votes to exile.</summary>
    public string? SelectedTargetPumloId { get; set; }
    public bool IsConfirmedRule { get; set; }
    public bool IsConfirmedRole { get; set; }

    /// <summary>What the player knows by day: the bandit has seen the card they took, and a player who was robbed thinks they still have theirs.</summary>
    internal OneNightWerewolfRole KnownRole =>
        Role switch
        {
            BanditWerewolf or WerewolfBandit => Werewolf,
            BanditVillager or VillagerBandit => Villager,
            BanditProphet or ProphetBandit => Prophet,
            _ => Role,
        };

    internal bool IsWerewolfCamp => Role is Werewolf or BanditWerewolf;
    internal bool HasVoted => !string.IsNullOrEmpty(SelectedTargetPumloId);
    internal bool MustChoose => Role is Bandit or Prophet && string.IsNullOrEmpty(SelectedRoleTargetPumloId);
}

public sealed class OneNightWerewolfStatus : PartyStatus<OneNightWerewolfMember>
{
    public const int PhaseNight = 1;
    public const int PhaseViewRole = 2;
    public const int PhaseSelectionByRole = 3;
    public const int PhaseMorning = 4;
    public const int PhaseInExplanation = 5;
    public const int PhaseEvening = 6;
    public const int PhaseVote = 7;
    public const int PhaseVoteResult = 8;
    public const int PhaseDisplayWinner = 9;
    public const int TimerExplain = 300;
    public const int TimerVote = 120;

    /// <summary>After this many seconds the owner may cut a discussion or a vote short.</summary>
    public const int TimerWait = 60;
    public const int TimerRestart = 10;

    /// <summary>In a command, the sender's own record.</summary>
    [JsonPropertyOrder(1)]
    public OneNightWerewolfMember? Respondent { get; set; }

    [JsonPropertyOrder(1)]
    public OneNightWerewolfMember[]? Winners { get; set; }

    /// <summary>The players with the most votes.</summary>
    [JsonPropertyOrder(1)]
    public string[]? VoteResult { get; set; }

    public bool HasRole(string? pumloId) => GetMemberByPumloId(pumloId) is { Role: not None };

    /// <summary>Two cards stay out of play, so there may be no werewolf at all.</summary>
    public void InitRole()
    {
        List<OneNightWerewolfRole> deck = [Werewolf, Werewolf, Bandit, Prophet, Villager];
        if (GetMemberCount() >= MultiGameUtil.MaxMemberNum)
            deck.Add(Villager);
        foreach (var member in Members!)
        {
            member.Role = deck.Draw();
            deck.Remove(member.Role);
        }
    }

    public void StealRole()
    {
        var bandit = GetPlayers().FirstOrDefault(static member => member.Role == Bandit);
        if (GetMemberByPumloId(bandit?.SelectedRoleTargetPumloId) is not { } target)
            return;
        switch (target.Role)
        {
            case Werewolf:
                bandit!.Role = BanditWerewolf;
                target.Role = WerewolfBandit;
                break;
            case Villager:
                bandit!.Role = BanditVillager;
                target.Role = VillagerBandit;
                break;
            case Prophet:
                bandit!.Role = BanditProphet;
                target.Role = ProphetBandit;
                break;
        }
    }

    public IEnumerable<OneNightWerewolfMember> GetActive(Party party) =>
        GetPlayers().Where(member => member.Role != None && party.IsPresent(member.PumloId));

    /// <summary>Only those who are still there vote, but anybody can be voted for.</summary>
    public string[] GetVoteResult(Party party)
    {
        var tally = GetActive(party).Select(static member => member.SelectedTargetPumloId).Where(HasRole).CountBy(static id => id!).ToList();
        return [.. tally.Where(votes => votes.Value == tally.Max(static other => other.Value)).Select(static votes => votes.Key)];
    }

    /// <summary>Nobody is exiled if all players have the same number of votes.</summary>
    public bool IsExiled(string? pumloId, Party party) =>
        VoteResult?.Contains(pumloId) == true && VoteResult.Length != party.OnStage.Count && VoteResult.Length != GetMemberCount();

    public OneNightWerewolfMember[] GetWinners(Party party)
    {
        var wolves = GetActive(party).Where(static member => member.IsWerewolfCamp).ToList();
        OneNightWerewolfMember[] villagers = [.. GetPlayers().Where(static member => !member.IsWerewolfCamp)];
        if (wolves.Count == 0)
            return villagers.Any(member => IsExiled(member.PumloId, party)) ? [] : villagers;
        return wolves.Any(member => IsExiled(member.PumloId, party)) ? villagers : [.. GetPlayers().Except(villagers)];
    }

    /// <summary>What a player may know at night of another's card: a fellow werewolf, the prophet's sight, or the bandit's own left behind.</summary>
    public static OneNightWerewolfRole SeenAtNight(OneNightWerewolfMember me, OneNightWerewolfMember other) =>
        me.Role switch
        {
            Werewolf when other.Role == Werewolf && other.PumloId != me.PumloId => Werewolf,
            Prophet when other.PumloId == me.SelectedRoleTargetPumloId => other.Role,
            Bandit when other.PumloId == me.SelectedRoleTargetPumloId => Bandit,
            _ => None,
        };
}
