namespace Tesmira.MiniGames.OneNightWerewolf;

/// <summary>Below a player: the button that picks them, what is known of their role, and who has voted for them.</summary>
public sealed class WerewolfSlot : Component
{
    [Authored]
    private readonly RoleView _knownRole;

    [Authored]
    private readonly SceneObject _votedMark;

    [Authored("Voter")]
    private readonly List<PlayerIcon> _voters = [];

    public PlayerChoice Choice => Owner.Require<PlayerChoice>();

    public void Show(Person? person, string? action, OneNightWerewolfRole role, bool isVotedFor, IReadOnlyList<Person> voters)
    {
        Choice.Show(person, action);
        _knownRole.Show(role);
        _votedMark.Active = isVotedFor;
        foreach (var (index, voter) in _voters.Index())
            voter.Show(voters.ElementAtOrDefault(index));
    }
}
