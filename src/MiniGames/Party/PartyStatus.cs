using System.Text.Json.Serialization;

namespace Tesmira.MiniGames;

/// <summary>A slot in a match; without a player it has no id.</summary>
public record PartyMember
{
    /// <summary>How many of this player's commands the owner has processed.</summary>
    [JsonPropertyOrder(-2)]
    public virtual int CommandIndex { get; set; }

    [JsonPropertyOrder(-1)]
    public string? PumloId { get; set; }
}

/// <summary>The whole state of a game, which its owner keeps and sends to everybody.</summary>
public abstract class PartyStatus
{
    public const int PhaseBeforeStart = 0;

    [JsonPropertyOrder(-2)]
    public virtual int Phase { get; set; }

    [JsonPropertyOrder(-1)]
    public virtual int TimerSecond { get; set; }

    /// <summary>The ids of the match's players, its owner first.</summary>
    public abstract IEnumerable<string> GetPlayerIds();

    public abstract PartyMember? GetMemberByPumloId(string? pumloId);

    /// <summary>Assigns slots to the owner and the first three members.</summary>
    public abstract void UpdateMembers(Match match);

    public abstract void ResetCommandIndexMembers();

    public int GetMemberCount() => GetPlayerIds().Count();

    public int GetEvaluatedCommandIndex(string? pumloId) => GetMemberByPumloId(pumloId)?.CommandIndex ?? -1;

    public void IncrementCommandIndex(string? pumloId) => GetMemberByPumloId(pumloId)?.CommandIndex += 1;
}

public abstract class PartyStatus<TMember> : PartyStatus
    where TMember : PartyMember, new()
{
    /// <summary>Four slots; null before the first match.</summary>
    public TMember[]? Members { get; set; }

    public IEnumerable<TMember> GetPlayers() => (Members ?? []).Where(static member => !string.IsNullOrEmpty(member.PumloId));

    public override IEnumerable<string> GetPlayerIds() => GetPlayers().Select(static member => member.PumloId!);

    public override TMember? GetMemberByPumloId(string? pumloId) => GetPlayers().FirstOrDefault(member => member.PumloId == pumloId);

    public override void UpdateMembers(Match match)
    {
        Members ??= [.. Enumerable.Range(0, MultiGameUtil.MaxMemberNum).Select(static _ => new TMember())];
        foreach (var (slot, player) in Members.Zip([match.Owner, .. match.Members ?? []]))
            slot.PumloId = player?.PumloId;
    }

    public override void ResetCommandIndexMembers() => Array.ForEach(Members ?? [], static member => member.CommandIndex = 0);
}
