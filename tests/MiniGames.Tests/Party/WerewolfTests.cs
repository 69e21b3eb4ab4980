/*
 * Tests a werewolf game with three players, of whom a owns the live. Deal starts a game and puts
 * chosen roles in place of the drawn ones, PassNight plays the choices of the night, and Select
 * makes choices at night and casts votes by day. They have to be used in that order, since each
 * begins in the phase the one before it leads to. Other tests cut lines, kill programs or restart
 * the relay between these steps and check that roles, choices and votes survive.
 */
using Tesmira.MiniGames.OneNightWerewolf;
using static Tesmira.MiniGames.OneNightWerewolf.OneNightWerewolfRole;
using static Tesmira.MiniGames.OneNightWerewolf.OneNightWerewolfStatus;

namespace Tesmira.MiniGames;

public sealed class WerewolfTests : IDisposable
{
    /// <summary>
    /// One-letter names let a string of targets be read one character per player.
    /// </summary>
    private static readonly string[] Players = ["a", "b", "c"];
    private readonly TestLive<OneNightWerewolfRules> _live = new(party => new(party), Players);

    public void Dispose() => _live.Dispose();

    // Targets and votes are given in the players' order; "-" is none.
    [Theory]
    [InlineData("Werewolf Prophet Villager", "-a-", "baa", "bc")]
    [InlineData("Werewolf Prophet Villager", "-a-", "bab", "a")]
    [InlineData("Werewolf Prophet Villager", "-a-", "bca", "a")]
    [InlineData("Werewolf Prophet Villager", "-a-", "ba-", "bc")]
    [InlineData("Werewolf Prophet Villager", "-a-", "---", "a")]
    [InlineData("Werewolf Werewolf Villager", "---", "cca", "ab")]
    [InlineData("Werewolf Werewolf Villager", "---", "bcb", "c")]
    [InlineData("Werewolf Bandit Villager", "-a-", "baa", "b")]
    [InlineData("Werewolf Bandit Villager", "-a-", "bab", "ac")]
    [InlineData("Werewolf Bandit Prophet", "-ca", "baa", "bc")]
    [InlineData("Bandit Prophet Villager", "ca-", "bca", "abc")]
    [InlineData("Bandit Prophet Villager", "ca-", "baa", "")]
    public void The_vote_and_the_roles_after_the_night_decide_who_wins(string roles, string targets, string votes, string winners)
    {
        Deal(roles);
        // The bandit swaps roles with the target. With "Werewolf Bandit Villager" and "-a-", b
        // takes the werewolf's role from a, so voting a out afterwards lets b win alone.
        PassNight(targets);
        _live.Until(PhaseInExplanation);
        _live.As("a", game => game.PassExplain());
        _live.Until(PhaseVote);
        // In "baa" a names b, while b and c name a, so a is voted out. In "bca" each player has
        // one vote and the werewolf wins, just as when nobody votes.
        Select(votes);
        _live.As("a", game => game.PassVote());
        _live.Until(PhaseDisplayWinner);
        // Winners are joined in the players' order; an empty string means that nobody wins, as
        // when a player is voted out though there is no werewolf.
        Assert.All(_live.All, game => Assert.Equal(winners, string.Concat(game.NowStatus.Winners!.Select(winner => winner.PumloId))));
    }

    /// <summary>
    /// Each row gives a's role, b's role, a's target and what a sees of b. Werewolves know each
    /// other without choosing; a prophet sees b's role after choosing b, but not after choosing c.
    /// </summary>
    [Theory]
    [InlineData(Werewolf, Werewolf, null, Werewolf)]
    [InlineData(Werewolf, Prophet, null, None)]
    [InlineData(Villager, Werewolf, "b", None)]
    [InlineData(Prophet, Werewolf, "b", Werewolf)]
    [InlineData(Prophet, Werewolf, "c", None)]
    public void At_night_each_player_sees_only_what_their_role_allows(
        OneNightWerewolfRole mine,
        OneNightWerewolfRole theirs,
        string? target,
        OneNightWerewolfRole seen
    ) =>
        Assert.Equal(
            seen,
            SeenAtNight(
                new()
                {
                    PumloId = "a",
                    Role = mine,
                    SelectedRoleTargetPumloId = target,
                },
                new() { PumloId = "b", Role = theirs }
            )
        );

    [Fact]
    public void A_command_can_change_neither_roles_nor_other_players_nor_a_past_choice()
    {
        Deal("Werewolf Prophet Villager");
        // A real choice comes first, so the forged messages are tried by b, who has chosen, and by
        // c, who has not.
        _live.As("b", game => game.Select("c"));
        foreach (var sender in new[] { "b", "c" })
            _live.Forge(
                sender,
                new OneNightWerewolfStatus
                {
                    Phase = PhaseSelectionByRole,
                    Respondent = new()
                    {
                        PumloId = "a",
                        Role = Bandit,
                        SelectedRoleTargetPumloId = "a",
                    },
                }
            );
        // Read on the owner's device: a keeps role and empty target, b keeps the choice of c, and
        // c has still chosen nobody.
        Assert.Equal(
            [(Werewolf, null), (Prophet, "c"), (Villager, null)],
            _live.Owner.NowStatus.GetPlayers().Select(player => (player.Role, player.SelectedRoleTargetPumloId))
        );
    }

    [Fact]
    public void The_game_does_not_wait_for_a_disconnected_player()
    {
        Deal("Villager Villager Werewolf");
        _live.Kill("c");
        // Two characters stand for two players, so just a and b confirm.
        PassNight("--");
        // Nobody passes the explanation here, so its whole time has to run out.
        _live.Until(PhaseVote, TimerExplain + 15);
        Select("cc");
        // Checked without waiting for another phase: the votes of the two remaining players settle
        // the result.
        Assert.Equal(["c"], _live.Owner.NowStatus.VoteResult!);
    }

    [Fact]
    public void The_owners_screen_counts_returned_players()
    {
        Deal("Villager Villager Werewolf");
        _live.Kill("c");
        var shown = 0;
        // Updated only when Changed fires, so 3 proves that the owner's screen was told of c's
        // return, not merely that a later count would be right.
        _live.Owner.Changed.Subscribe(_ => shown = _live.Owner.NowStatus.GetActive(_live.Owner.Party).Count());
        _live.Join("c");
        Assert.Equal(3, shown);
    }

    [Fact]
    public void A_player_who_missed_the_end_returns_to_the_lobby()
    {
        Deal("Villager Villager Werewolf");
        _live.Disconnect("c");
        // Happens while c is cut off, so c's device still shows the old game when it reconnects.
        _live.As("a", game => game.Restart());
        _live.Reconnect("c");
        _live.Seconds(11);
        Assert.Equal(PartyStatus.PhaseBeforeStart, _live["c"].Phase);
    }

    [Fact]
    public void A_vote_survives_a_restart_of_the_relay()
    {
        Deal("Villager Villager Werewolf");
        PassNight("---");
        _live.Until(PhaseInExplanation);
        _live.As("a", game => game.PassExplain());
        _live.Until(PhaseVote);
        Select("c");
        _live.RestartRelay();
        _live.Seconds(10);
        Assert.Equal(PhaseVote, _live.Owner.Phase);
        // Only b and c vote now. Together with a's earlier vote, c has two against one for a; had
        // that vote been lost, the two would be level.
        Select("-ca");
        Assert.Equal(["c"], _live.Owner.NowStatus.VoteResult!);
    }

    [Fact]
    public void Every_phase_can_be_resumed_and_the_bandit_steals_once()
    {
        Deal("Werewolf Bandit Villager");
        _live.Restart("a");
        PassNight("-a-");
        Revive(PhaseMorning, PhaseInExplanation);
        _live.As("a", game => game.PassExplain());
        Revive(PhaseEvening, PhaseVote);
        Select("bab");
        Revive(PhaseVoteResult, PhaseDisplayWinner);
        // The names of both swapped roles must still show a single exchange, although the owner
        // has been restarted in phase after phase since the night.
        Assert.Equal([WerewolfBandit, BanditWerewolf, Villager], _live["c"].NowStatus.GetPlayers().Select(player => player.Role));
        _live.Until(PartyStatus.PhaseBeforeStart);
        _live.As("a", game => game.Start());
        // The first Deal ran through the phases before the choice without a restart, so a second
        // game is needed to cover them.
        Revive(PhaseNight, PhaseViewRole, PhaseSelectionByRole);
    }

    private void Revive(params int[] phases)
    {
        // The phases must be given in the order the game reaches them, as Until only steps
        // forwards.
        foreach (var phase in phases)
        {
            _live.Until(phase);
            _live.Restart("a");
        }
    }

    private void Deal(string roles)
    {
        _live.As("a", game => game.Start());
        // Start has already drawn roles; these replace them on the owner's device, whose status
        // the others follow. It has to be done before the choice by role begins.
        foreach (var (member, role) in _live.Owner.NowStatus.Members!.Zip(roles.Split(' ')))
            member.Role = Enum.Parse<OneNightWerewolfRole>(role);
        _live.Until(PhaseSelectionByRole);
    }

    private void PassNight(string targets)
    {
        Confirm();
        Select(targets);
        Confirm();

        // Confirms for as many players as there are characters, even for "-". Shorter strings
        // leave out the last players, which is how a killed one is passed over.
        void Confirm() => Array.ForEach(Players[..targets.Length], player => _live.As(player, game => game.Confirm()));
    }

    private void Select(string targets)
    {
        // Zip stops at the shorter side, so "c" is a's choice alone, and "-" skips a player
        // without shifting those after.
        foreach (var (player, target) in Players.Zip(targets).Where(choice => choice.Second != '-'))
            _live.As(player, game => game.Select($"{target}"));
    }
}
