using static Tesmira.MiniGames.OneNightWerewolf.OneNightWerewolfStatus;

namespace Tesmira.MiniGames.OneNightWerewolf;

/// <summary>One night, one discussion and one vote: the villagers win by exiling a werewolf.</summary>
public sealed class OneNightWerewolfRules(Party party) : PartyGame<OneNightWerewolfStatus, OneNightWerewolfStatus>(party)
{
    private int _lastEntered;

    /// <summary>Null for a viewer.</summary>
    public OneNightWerewolfMember? Me => Party.OnStage.Contains(Party.Self) ? NowStatus.GetMemberByPumloId(Party.Self) : null;

    public override bool IsOver => Phase == PhaseDisplayWinner;
    public override bool IsDiscussion => Phase == PhaseInExplanation;

    protected override bool RepeatsPhase => Phase is PhaseSelectionByRole or PhaseInExplanation or PhaseVote;

    /// <summary>Confirms first the rule of the user's role, then what they have learnt in the night.</summary>
    public void Confirm() =>
        Send(static me =>
        {
            me.IsConfirmedRole = me.IsConfirmedRule;
            me.IsConfirmedRule = true;
        });

    /// <summary>Chooses the night's target or, in the vote, whom to exile.</summary>
    public void Select(string pumloId) =>
        Send(me =>
        {
            if (Phase == PhaseVote)
                me.SelectedTargetPumloId ??= pumloId;
            else
                me.SelectedRoleTargetPumloId ??= pumloId;
        });

    public void PassExplain()
    {
        if (Party.IsOwner && Phase == PhaseInExplanation)
            Enter(PhaseEvening);
    }

    public void PassVote()
    {
        if (!Party.IsOwner || Phase != PhaseVote)
            return;
        NowStatus.VoteResult = NowStatus.GetVoteResult(Party);
        NowStatus.Winners = NowStatus.GetWinners(Party);
        Enter(PhaseVoteResult);
    }

    protected override void Begin()
    {
        NowStatus.InitRole();
        Enter(PhaseNight, TimerExplain);
    }

    protected override void Continue()
    {
        // If the owner returns while the winners are shown, the match ends by itself.
        if (Phase == PhaseDisplayWinner && _lastEntered != PhaseVoteResult)
            After(TimerRestart, EndMatch);

        // Each delay lets the effect that the screen plays in that phase come to its end.
        _lastEntered = Phase;
        switch (Phase)
        {
            case PhaseNight:
                After(6.5f, () => Enter(PhaseViewRole));
                break;
            case PhaseViewRole:
                After(3, () => Enter(PhaseSelectionByRole));
                break;
            case PhaseMorning:
                After(5, BeginDiscussion);
                break;
            case PhaseEvening:
                After(3.5f, () => Enter(PhaseVote, TimerVote));
                break;
            case PhaseVoteResult:
                After(10, () => Enter(PhaseDisplayWinner, 0));
                break;
            default:
                CheckMemberConnection();
                break;
        }
    }

    /// <summary>Accepts from the sender only what the phase and their role let them choose, and each choice only once.</summary>
    protected override void TreatInput(OneNightWerewolfStatus command, string sender)
    {
        if (command.Respondent is not { } move || NowStatus.GetMemberByPumloId(sender) is not { } player || command.Phase != Phase)
            return;
        player.CommandIndex = move.CommandIndex;
        if (Phase == PhaseVote)
            player.SelectedTargetPumloId ??= Other(move.SelectedTargetPumloId);
        else if (Phase == PhaseSelectionByRole)
        {
            if (player.MustChoose)
                player.SelectedRoleTargetPumloId = Other(move.SelectedRoleTargetPumloId);
            player.IsConfirmedRule |= move.IsConfirmedRule;
            player.IsConfirmedRole |= move.IsConfirmedRole;
        }
        Publish();
        CheckMemberConnection();

        string? Other(string? target) => target != sender && NowStatus.HasRole(target) ? target : null;
    }

    protected override void TimeOver() => PassExplain();

    /// <summary>Ends the phase when all players who are present have acted. Players who are gone don't hold it up.</summary>
    protected override void CheckMemberConnection()
    {
        if (Phase == PhaseSelectionByRole && NowStatus.GetActive(Party).All(static player => player.IsConfirmedRole))
            Enter(PhaseMorning);
        else if (Phase == PhaseVote && NowStatus.GetActive(Party).All(static player => player.HasVoted))
            PassVote();
    }

    private void BeginDiscussion()
    {
        NowStatus.StealRole();
        Enter(PhaseInExplanation, TimerExplain);
    }

    private void Send(Action<OneNightWerewolfMember> choose)
    {
        if (Me is not { } me || Phase is not (PhaseSelectionByRole or PhaseVote))
            return;
        choose(me);
        me.CommandIndex++;
        Redraw();
        var command = CopyStatus();
        command.Respondent = me with { };
        SendCommand(command);
    }
}

public sealed class OneNightWerewolfInitializer : MiniGameInitializer<OneNightWerewolfManager>;

public sealed class OneNightWerewolfManager : PartyManager<OneNightWerewolfRules>
{
    protected override string StagePrefabPath => "Prefabs/OneNightWerewolfStage.prefab";

    protected override Task<OneNightWerewolfRules> CreateGameAsync(Party party, Roster roster) => Task.FromResult(new OneNightWerewolfRules(party));
}
