/*
 * Draws the werewolf match from Game.NowStatus and passes the user's presses to the rules. Draw
 * sets the whole screen anew for the current phase and for Game.Me, which is null for a viewer,
 * and leaves slots, votes and winners to helpers. DrawOwnersButtons also runs on each tick, as its
 * buttons depend on the time left. PlayAsync, in the other half of the class, animates the same
 * objects, so both halves must agree on who shows what.
 */
using static Tesmira.MiniGames.OneNightWerewolf.OneNightWerewolfRole;
using static Tesmira.MiniGames.OneNightWerewolf.OneNightWerewolfStatus;

namespace Tesmira.MiniGames.OneNightWerewolf;

/// <summary>The village from dusk to dusk. Every device knows all cards, and shows its user only those that the rules let them see.</summary>
public sealed partial class OneNightWerewolfStageView : PartyStageView<OneNightWerewolfRules>
{
    private const int WerewolfHatGiftId = 509;
    private const int VillagerHatGiftId = 595;

    /// <summary>With only two players, who have a vote each, nobody could be exiled.</summary>
    private const int MinPlayers = 3;
    /// <summary>
    /// These three select a state of _walls and aren't phases: during PhaseEvening the walls go
    /// from Morning to Afternoon.
    /// </summary>
    private const int Morning = 0;
    private const int Afternoon = 1;
    private const int Evening = 2;

    [Authored]
    private readonly Button _confirmedRuleButton;

    [Authored]
    private readonly Button _confirmedRoleButton;

    [Authored]
    private readonly Button _passButton;

    /// <summary>In the place of that button, until it comes.</summary>
    [Authored]
    private readonly SceneObject _voteLater;

    [Authored]
    private readonly TextGraphic _voteLaterText;

    [Authored]
    private readonly Button _closeVoteButton;

    /// <summary>
    /// Has two uses: DrawOwnersButtons shows it to the owner when too few players are left, and
    /// RevealAsync offers it after the winners.
    /// </summary>
    [Authored]
    private readonly Button _resetButton;

    [Authored]
    private readonly SceneObject _message;

    [Authored]
    private readonly SceneObject _background;

    [Authored]
    private readonly SceneObject _cardBack;

    [Authored]
    private readonly SceneObject _roleCardsRoot;

    [Authored]
    private readonly SceneObject _roleMenuRoot;

    [Authored]
    private readonly SceneObject _roleListAllRoot;

    /// <summary>
    /// Shown with a full table, for which InitRole adds a second villager to the deck: six cards
    /// instead of five.
    /// </summary>
    [Authored]
    private readonly SceneObject _dropRoleIcon;

    [Authored]
    private readonly SceneObject _resultRoot;

    [Authored]
    private readonly SceneObject _winnerRoot;

    [Authored]
    private readonly TextGraphic _messageText;

    [Authored]
    private readonly TextGraphic _progressText;

    /// <summary>By day one's own role can be looked up here, behind the rules and the owner's menu, where nobody else sees it by accident.</summary>
    [Authored]
    private readonly TextGraphic _ownRoleText;

    [Authored]
    private readonly TextGraphic _roleRule;

    [Authored]
    private readonly TextGraphic _resultText;

    [Authored]
    private readonly TextGraphic _winnerText;

    [Authored]
    private readonly RoleView _roleCard;

    [Authored]
    private readonly RoleView _roleMenu;

    [Authored]
    private readonly RoleView _winnerCamp;

    /// <summary>
    /// A slot's index is the player's position in Party.OnStage.
    /// </summary>
    [Authored("Slot")]
    private readonly List<WerewolfSlot> _slots = [];

    [Authored("Pip")]
    private readonly List<Image> _votePips = [];

    [Authored("Exiled")]
    private readonly List<PlayerIcon> _resultUserIcons = [];

    [Authored("Winner")]
    private readonly List<PlayerIcon> _winnerUserIcons = [];

    [Authored]
    private readonly Color _votedColor;

    [Authored]
    private readonly Color _notVotedColor;

    [Authored]
    private readonly StageWalls _walls;

    [Authored]
    private readonly GiftProps _props;

    /// <summary>
    /// Follows the order of the night: the rule to read, then the button to confirm, then the first
    /// slot that can be picked. Null when the user has nothing to do.
    /// </summary>
    public override SceneObject? Move =>
        _roleMenuRoot.Active ? _roleMenuRoot
        : _confirmedRoleButton.Owner.Active ? _confirmedRoleButton.Owner
        : _slots.Find(static slot => slot.Choice.CanPick)?.Owner;

    private OneNightWerewolfStatus Status => Game.NowStatus;

    /// <summary>So many have left that nobody could be exiled.</summary>
    private bool HasTooFewPlayers =>
        Game.Phase is PhaseSelectionByRole or PhaseInExplanation or PhaseVote && Status.GetActive(Party).Count() < MinPlayers;

    /// <summary>True also when nobody has won.</summary>
    private bool HaveWerewolvesWon => Status.Winners is not [{ IsWerewolfCamp: false }, ..];

    protected override void Bind()
    {
        // Both buttons share one handler. Confirm copies IsConfirmedRule to IsConfirmedRole before
        // setting it, so the first press confirms only the rule and the second the role.
        On(_confirmedRuleButton, Game.Confirm);
        On(_confirmedRoleButton, Game.Confirm);
        On(_passButton, Game.PassExplain);
        On(_closeVoteButton, Game.PassVote);
        On(_resetButton, Game.Restart);
        // A pick in any slot goes to Select, which takes it as the night's target or as a vote,
        // depending on the phase.
        _slots.Select(static slot => slot.Choice.Chosen).Merge().Subscribe(Game.Select).AddTo(this);
        Game.Ticked.Subscribe(_ => DrawOwnersButtons()).AddTo(this);
    }

    protected override void Draw()
    {
        var phase = Game.Phase;
        var me = Game.Me;
        // Null outside the selection phase and for viewers, which hides all that is drawn from it
        // below.
        var atNight = phase == PhaseSelectionByRole ? me : null;
        Frame.ShowTimer(phase is PhaseInExplanation or PhaseVote && !HasTooFewPlayers);
        _progressText.Text = Text(Progress(me), CountAwake());
        _progressText.Owner.Parent!.Active = _progressText.Text != "";
        _roleCardsRoot.Active = phase == PhaseViewRole && me is not null;
        // The card would cover the message that the game can't go on.
        _roleMenuRoot.Active = atNight is { IsConfirmedRule: false } && !HasTooFewPlayers;
        _roleMenu.Show(atNight?.Role ?? None);
        _roleRule.Text = Text($"rule_{atNight?.Role}");
        _ownRoleText.Text = Text("own_role", Text($"role_{me?.KnownRole}"));
        // Relies on the phase numbers being in order of play: from the discussion (5) to the
        // vote's result (8).
        _ownRoleText.Owner.Parent!.Active = me is not null && phase is >= PhaseInExplanation and <= PhaseVoteResult;
        // Comes only when nothing is left to choose: for a werewolf or villager right after the
        // rule, for a bandit or prophet after their pick.
        _confirmedRoleButton.Owner.Active = atNight is { IsConfirmedRule: true, IsConfirmedRole: false } && !CanChoose(atNight) && !HasTooFewPlayers;
        _roleListAllRoot.Active = phase == PhaseInExplanation;
        _dropRoleIcon.Active = Status.GetMemberCount() == MultiGameUtil.MaxMemberNum;
        DrawOwnersButtons();
        DrawSlots(me);
        DrawVotes();
        DrawWinners();
    }

    /// <summary>
    /// Without another player who holds a card there is nobody to pick. The confirm button must
    /// then come without a choice, or the night would wait for this player.
    /// </summary>
    private bool CanChoose(OneNightWerewolfMember me) => me.MustChoose && Party.OnStage.Any(id => id != me.PumloId && Status.HasRole(id));

    /// <summary>
    /// Gives the key of the text to show, or an empty one for none. The first matching arm wins, so
    /// the order matters: too few players hides everything else, and a null member is dealt with
    /// before the arms that read me.Role.
    /// </summary>
    private string Progress(OneNightWerewolfMember? me) =>
        (Game.Phase, me) switch
        {
            _ when HasTooFewPlayers => Party.IsOwner ? "too_few_owner" : "too_few",
            (PhaseViewRole, null) => "check_role",
            // The last player knows it before the owner's device has begun the morning.
            (PhaseSelectionByRole, null or { IsConfirmedRole: true }) => CountAwake() > 0 ? "still_awake" : "",
            (PhaseSelectionByRole, { IsConfirmedRule: false }) => "",
            (PhaseSelectionByRole, { MustChoose: true }) => $"choose_{me.Role}",
            (PhaseSelectionByRole, { Role: Werewolf }) => Status.GetPlayers().Count(static player => player.Role == Werewolf) > 1
                ? "team"
                : "no_team",
            (PhaseSelectionByRole, _) => $"night_{me.Role}",
            (PhaseInExplanation, _) => "discuss",
            (PhaseVote, { HasVoted: false }) => "vote_now",
            (PhaseVote, _) => "voting",
            _ => "",
        };

    /// <summary>
    /// The number of players who haven't finished the night. Their names aren't shown, as they would reveal the roles: some need longer than others.
    /// </summary>
    private int CountAwake() => Status.GetActive(Party).Count(static player => !player.IsConfirmedRole);

    private void DrawOwnersButtons()
    {
        // The timer counts down from 300, and 300 - 60 = 240, so at 290 there are 50 seconds to
        // wait. At 240 the result is 0, and the owner's pass button replaces the notice.
        var secondsToVote = Game.TimerSecond - (TimerExplain - TimerWait);
        var isTalk = Game.Phase == PhaseInExplanation && !HasTooFewPlayers;
        _voteLater.Active = isTalk && secondsToVote > 0;
        _voteLaterText.LocalizeFormatted("vote_later", secondsToVote);
        _passButton.Owner.Active = Party.IsOwner && isTalk && secondsToVote <= 0;
        // Likewise for the vote: 120 - 60, so the owner may close it once 60 seconds or fewer
        // remain.
        _closeVoteButton.Owner.Active = Party.IsOwner && Game.Phase == PhaseVote && Game.TimerSecond <= TimerVote - TimerWait && !HasTooFewPlayers;
        // Beside the winners, it comes after a while.
        if (Game.Phase != PhaseDisplayWinner)
            _resetButton.Owner.Active = Party.IsOwner && HasTooFewPlayers;
    }

    /// <summary>
    /// Gives each slot the first case that fits, and empties it if none does. In the vote, the
    /// others all have a button until the user has voted; then only the chosen player stays, with
    /// the mark.
    /// </summary>
    private void DrawSlots(OneNightWerewolfMember? me)
    {
        foreach (var (index, slot) in _slots.Index())
        {
            var id = Party.OnStage.ElementAtOrDefault(index);
            var player = Status.GetMemberByPumloId(id);
            var isOther = id != Party.Self;
            if (Game.Phase == PartyStatus.PhaseBeforeStart && id is not null)
                slot.Show(Roster[id], null, None, false, []);
            else if (player is not null && Game.Phase == PhaseDisplayWinner)
                slot.Show(
                    Roster[id],
                    null,
                    player.Role,
                    false,
                    [.. Status.GetPlayers().Where(voter => voter.SelectedTargetPumloId == id).Select(voter => Roster[voter.PumloId])]
                );
            else if (player is not null && Game.Phase == PhaseSelectionByRole && me is { IsConfirmedRule: true } && !isOther)
                slot.Show(Roster[id], null, HeldAtNight(me), false, []);
            else if (player is not null && Game.Phase == PhaseSelectionByRole && me is { IsConfirmedRule: true, IsConfirmedRole: false } && isOther)
                slot.Show(Roster[id], me.MustChoose ? Text($"act_{me.Role}") : null, SeenAtNight(me, player), false, []);
            else if (player is not null && Game.Phase == PhaseVote && me is not null && isOther && (!me.HasVoted || me.SelectedTargetPumloId == id))
                slot.Show(Roster[id], me.HasVoted ? null : Text("vote"), None, me.HasVoted, []);
            else
                slot.Show(null, null, None, false, []);
        }
    }

    /// <summary>
    /// The swap itself waits for StealRole, after the morning. Until then a bandit who picked the
    /// prophet still has the role Bandit, so the card they took is read from the target. Anyone
    /// else sees their own.
    /// </summary>
    private OneNightWerewolfRole HeldAtNight(OneNightWerewolfMember me)
    {
        var stolen = me.Role == Bandit ? Status.GetMemberByPumloId(me.SelectedRoleTargetPumloId) : null;
        return (stolen ?? me).Role;
    }

    private void DrawVotes()
    {
        var voters = Game.Phase == PhaseVote && Game.Me is not null ? Status.GetActive(Party).ToList() : [];
        foreach (var (index, pip) in _votePips.Index())
        {
            pip.Owner.Active = index < voters.Count;
            // Pips fill by count, not by person: with four active players and two votes, the first
            // two of four are coloured. This doesn't tell who has voted.
            pip.Color = index < voters.Count(static voter => voter.HasVoted) ? _votedColor : _notVotedColor;
        }
        // IsExiled is false while VoteResult is null, so the list stays empty until PassVote has
        // counted the votes.
        var exiled = Status.GetPlayerIds().Where(id => Status.IsExiled(id, Party)).ToList();
        _resultText.Localize(exiled.Count > 0 ? "exiled" : "nobody_exiled");
        ShowIcons(_resultUserIcons, exiled);
    }

    private void DrawWinners()
    {
        List<string> winners = [.. (Status.Winners ?? []).Select(static winner => winner.PumloId!)];
        _winnerRoot.Active = Game.Phase == PhaseDisplayWinner;
        _winnerCamp.Show(HaveWerewolvesWon ? Werewolf : Villager);
        // The empty list must be tested first, because HaveWerewolvesWon is true for it too.
        _winnerText.Localize(
            winners.Count == 0 ? "nobody_wins"
            : HaveWerewolvesWon ? "werewolves_win"
            : "villagers_win"
        );
        ShowIcons(_winnerUserIcons, winners);
        if (winners.Count == 0)
            _props.RemoveAll();
        // The winners are already set during PhaseVoteResult. Waiting for the winner panel keeps
        // the hats from giving away the outcome early.
        foreach (var winner in _winnerRoot.Active ? winners : [])
            _props.Wear(
                HaveWerewolvesWon ? WerewolfHatGiftId : VillagerHatGiftId,
                winner,
                HaveWerewolvesWon ? "ACC_BackCenterHair" : "ACC_FrontCenterHair"
            );
    }

    /// <summary>
    /// Icons beyond the number of users get null, which clears those left from an earlier draw.
    /// </summary>
    private void ShowIcons(List<PlayerIcon> icons, List<string> users)
    {
        foreach (var (index, icon) in icons.Index())
            icon.Show(index < users.Count ? Roster[users[index]] : null);
    }
}
