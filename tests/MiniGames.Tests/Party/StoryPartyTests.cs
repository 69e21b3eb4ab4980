/*
 * Tests the turns of a story game in which one player answers and the others vote. Owner and ann
 * are on stage, eve and zoe watch. The constructor starts the game without waiting for a phase, so
 * a test first steps to the one it needs. A turn runs from the answer through the vote to the
 * result, and NextRound, called by the owner, leads to the next answerer. Many checks read a
 * viewer's device, which shows that the owner's state has arrived there.
 */
using Tesmira.MiniGames.ZoreDuzavuzade;
using static Tesmira.MiniGames.ZoreDuzavuzade.ZoreDuzavuzadeStatus;

namespace Tesmira.MiniGames;

public sealed class StoryPartyTests : IDisposable
{
    private static readonly AssetData Data = new(
        ["Flood", "Bear"],
        ["Rope", "Jam", "Kite", "Sock"],
        [
            ["7", "Duck"],
        ]
    );
    private readonly TestLive<ZoreDuzavuzadeRules> _live = new(party => new(party, Data), "owner", "ann");

    public StoryPartyTests()
    {
        _live.Join("eve");
        _live.Join("zoe");
        _live.As("owner", game => game.Start());
    }

    public void Dispose() => _live.Dispose();

    /// <summary>
    /// Each vote is a name with + or -. The points are the number of good votes, not the
    /// difference: two against one gives 2, a tie of one each gives 1, and one against two gives 0.
    /// Repeated votes of one user count once, and the answerer's own vote does not count.
    /// </summary>
    [Theory]
    [InlineData("ann+ eve+ zoe-", 2)]
    [InlineData("ann+ eve-", 1)]
    [InlineData("ann+ eve- zoe-", 0)]
    [InlineData("", 0)]
    [InlineData("eve+ eve+ eve+", 1)]
    [InlineData("owner+", 0)]
    public void Good_votes_are_points_unless_there_are_more_bad_ones(string votes, int points)
    {
        _live.Until(PhaseAnswer);
        _live.As("owner", game => game.EndAnswer());
        foreach (var vote in votes.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            _live.As(vote[..^1], game => game.Vote(vote[^1] == '+'));
        _live.Until(PhaseDisplayResult);
        Assert.All(_live.All, game => Assert.Equal((points, points > 0), (game.NowStatus.Members![0].Point, game.NowStatus.VoteResult)));
    }

    [Fact]
    public void Only_the_answerer_can_pick_items_and_end_the_answer()
    {
        _live.Until(PhaseAnswer);
        // Of these indexes only 2 fits the four items; -1 and 9 are dropped without spoiling the
        // valid one.
        _live.As("owner", game => game.SelectItem([-1, 2, 9]));
        _live.As("ann", game => game.SelectItem([0]));
        _live.As("eve", game => game.EndAnswer());
        Assert.Equal([2], _live["zoe"].NowStatus.UseItem!);
        // Stops short of the full time, as some of it may have passed already. Still being in the
        // answer phase shows that eve's EndAnswer had no effect.
        _live.Seconds(TimerAnswer - 5);
        Assert.Equal(PhaseAnswer, _live.Owner.Phase);
        _live.Until(PhaseVote);
    }

    [Fact]
    public void A_gift_adds_its_item_for_one_turn()
    {
        _live.Owner.TakeGift(7);
        // No gift has the number 8, so only the Duck of number 7 may turn up.
        _live.Owner.TakeGift(8);
        _live.Until(PhaseAnswer);
        // The gift comes after the regular items, at the first index past them.
        Assert.Equal("Duck", _live["ann"].NowStatus.Items![MaxItem]);
        _live.As("owner", game => game.EndAnswer());
        _live.Until(PhaseDisplayResult);
        _live.As("owner", game => game.NextRound());
        _live.Until(PhaseAnswer);
        Assert.Equal(MaxItem, _live["ann"].NowStatus.Items!.Length);
    }

    [Theory]
    [InlineData(false, PhaseDisplayResult)]
    [InlineData(true, PhaseVote)]
    public void An_absent_answerer_is_voted_on_only_after_choosing_an_item(bool hasChosen, int next)
    {
        _live.Until(PhaseAnswer);
        _live.As("owner", game => game.EndAnswer());
        _live.Until(PhaseDisplayResult);
        _live.As("owner", game => game.NextRound());
        _live.Until(PhaseAnswer);
        // Ann is the answerer in this second turn. An item chosen before she vanishes is enough
        // for a vote; without one her turn is skipped.
        if (hasChosen)
            _live.As("ann", game => game.SelectItem([0]));
        _live.Kill("ann");
        _live.Seconds(31);
        Assert.Equal((next, !hasChosen), (_live["eve"].Phase, _live["eve"].NowStatus.IsSkipped));
    }

    [Fact]
    public void Who_has_left_the_stage_gets_no_turn()
    {
        _live.Until(PhaseAnswer);
        _live.As("owner", game => game.EndAnswer());
        _live.Until(PhaseDisplayResult);
        // Ann would be next, but she leaves before NextRound picks the answerer, so the turn
        // returns to the owner.
        _live.OnStage.Value = ["owner"];
        _live.As("owner", game => game.NextRound());
        Assert.Equal(("owner", 1), (_live["eve"].NowStatus.GetCurrentAnswerPumloId(), _live["eve"].NowStatus.Round));
    }

    [Fact]
    public void Three_rounds_end_with_the_winner_even_if_the_owner_disconnects_in_every_phase()
    {
        Revive(PhaseGameStart);
        // Six turns are three rounds of two players.
        for (var turn = 0; turn < 6; turn++)
        {
            Revive(PhaseChangeAnswer);
            Revive(PhaseAnswer);
            _live.As(turn % 2 == 0 ? "owner" : "ann", game => game.EndAnswer());
            _live.As("eve", game => game.Vote(turn % 2 == 1));
            Revive(PhaseVote);
            // Eve's second vote, after the owner's restart, must not replace her first. She voted
            // against the owner's turns at first, so if this one counted, the owner would have 3
            // points too and share the win.
            _live.As("eve", game => game.Vote(true));
            Revive(PhaseDisplayResult);
            // After the sixth turn the game goes on to the winner without a call.
            if (turn < 5)
                _live.As("owner", game => game.NextRound());
        }
        Revive(PhaseDisplayWinner);
        Assert.Equal([("ann", 3)], _live["zoe"].NowStatus.GetWinners().Select(winner => (winner.PumloId, winner.Point)));

        void Revive(int phase)
        {
            _live.Until(phase);
            _live.Restart("owner");
        }
    }
}
