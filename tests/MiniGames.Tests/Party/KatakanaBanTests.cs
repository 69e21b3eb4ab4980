/*
 * Tests the rules of a word-explaining game on several simulated devices at once. The constructor
 * joins eve as a viewer, starts the game and steps to the first explanation, in which the owner is
 * the questioner, so each test begins there. A test acts on one user's device with As, moves game
 * time on with Until or Seconds, and then reads the status of one device or of all. Expected
 * points are written as one string in the players' order: "1 0 1" means owner 1, ann 0, bob 1.
 */
using Tesmira.MiniGames.KatakanaKinshirei;
using static Tesmira.MiniGames.KatakanaKinshirei.KatakanaKinshireiStatus;

namespace Tesmira.MiniGames;

public sealed class KatakanaBanTests : IDisposable
{
    private static readonly string[] Players = ["owner", "ann", "bob"];
    /// <summary>
    /// Exactly two themes: the test on repeated themes counts on this number.
    /// </summary>
    private readonly TestLive<KatakanaKinshireiRules> _live = new(party => new(party, ["Piano", "Taxi"]), Players);

    public KatakanaBanTests()
    {
        // Eve gets a device but no place on stage, so she has no entry in the points strings.
        _live.Join("eve");
        _live.As("owner", game => game.Start());
        _live.Until(PhaseInExplanation);
    }

    public void Dispose() => _live.Dispose();

    [Theory]
    [InlineData("owner", "bob", "1 0 1")]
    [InlineData("owner", "owner", "0 0 0")]
    [InlineData("owner", "eve", "0 0 0")]
    [InlineData("ann", "bob", "0 0 0")]
    [InlineData("eve", "bob", "0 0 0")]
    public void Only_the_questioner_can_award_a_point_to_another_player_and_only_once(string sender, string picked, string points)
    {
        _live.As(sender, game => game.SelectCorrectAnswer(picked));
        // The same choice again: "1 0 1" instead of "2 0 2" shows that a repeat adds nothing.
        _live.As(sender, game => game.SelectCorrectAnswer(picked));
        AssertPoints(points);
    }

    /// <summary>
    /// Comments read "author: text" and are separated by "|". Order matters: in "ann:
    /// Pianos?|owner: Yes, a piano!" ann has named the theme first, so the owner may repeat it.
    /// </summary>
    [Theory]
    [InlineData("owner: It's a PIANO!", true)]
    [InlineData("owner: ピアノです", true)]
    [InlineData("owner: ぴあの", true)]
    [InlineData("owner: Ask a pianist", false)]
    [InlineData("ann: A piano?", false)]
    [InlineData("ann: Pianos?|owner: Yes, a piano!", false)]
    [InlineData("ann: ぴあの？|owner: そう、ピアノ！", false)]
    [InlineData("owner: Man spielt Klavier", true)]
    [InlineData("owner: играют на ПИАНИНО", true)]
    [InlineData("owner: 這是鋼琴", true)]
    [InlineData("ann: Klavier?|owner: Yes, a piano!", false)]
    public void A_questioner_who_writes_the_theme_before_anybody_else_loses_the_turn(string comments, bool isOver) =>
        AssertSlip("ピアノ / Piano", comments, isOver);

    [Theory]
    [InlineData("ポップコーン / Popcorn", "owner: made of corn", true)]
    [InlineData("ポップコーン / Popcorn", "ann: Corn?|owner: Corn, yes, but in the cinema", false)]
    [InlineData("アイスクリーム / Ice cream", "owner: it's cold as ice", true)]
    [InlineData("シアター / Theater", "owner: the place for actors", false)]
    [InlineData("エレベーター / Elevator", "owner: not in real life", false)] // "Lif" in Malay
    [InlineData("ドーナツ / Donut", "owner: please donate", false)] // "Donat" in Malay
    [InlineData("ハンモック / Hammock", "owner: Ich rede vom Garten", false)] // "Rede" in Portuguese
    [InlineData("ギター / Guitar", "owner: zwei Gitarren", true)]
    public void A_part_of_the_theme_counts_as_well(string theme, string comments, bool isOver) => AssertSlip(theme, comments, isOver);

    private void AssertSlip(string theme, string comments, bool isOver)
    {
        // Replaces the drawn theme on the owner's device directly, which has to happen before the
        // first comment is judged.
        _live.Owner.NowStatus.Theme = theme;
        // Each comment reaches all devices before the next one does, so all judge them in the same
        // order.
        foreach (var comment in comments.Split('|'))
        foreach (var device in _live.All)
            device.Judge(comment.Split(": ")[0], comment.Split(": ")[1]);
        // Judge is called without As, so no frames have run since the comments; this second lets
        // the outcome spread.
        _live.Seconds(1);
        Assert.All(_live.All, game => Assert.Equal((isOver, isOver), (game.Phase == PhaseDisplayResult, game.NowStatus.HasSlipped)));
        // Holds with or without a slip: losing the turn costs no points and gives none.
        AssertPoints("0 0 0");
    }

    [Fact]
    public void Points_in_a_command_are_ignored()
    {
        PassTurn();
        // Changes ann's own copy of the status. "0 1 1" on all devices, hers included, means the
        // 99 was neither taken over by the owner nor kept.
        _live["ann"].NowStatus.Members![1].Point = 99;
        _live.As("ann", game => game.SelectCorrectAnswer("bob"));
        AssertPoints("0 1 1");
    }

    /// <summary>
    /// The turn must still be on after stillOn seconds and over at most overWithin seconds later:
    /// between 295 and 305 with ann present, between 28 and 32 once her program has died.
    /// </summary>
    [Theory]
    [InlineData(false, 295, 10)]
    [InlineData(true, 28, 4)]
    public void A_turn_ends_when_its_time_is_up_or_its_questioner_is_away(bool dies, int stillOn, int overWithin)
    {
        PassTurn();
        if (dies)
            _live.Kill("ann");
        _live.Seconds(stillOn);
        Assert.Equal(PhaseInExplanation, _live.Owner.Phase);
        _live.Until(PhaseDisplayResult, overWithin);
        _live.Until(PhaseInExplanation);
        // Bob follows ann in both cases, so an absent questioner uses up the turn like any other.
        Assert.True(_live["bob"].IsQuestioner);
        AssertPoints("0 0 0");
    }

    [Fact]
    public void After_four_rounds_the_first_of_the_best_wins_even_if_the_owner_disconnects_in_every_phase()
    {
        // Twelve turns are four rounds of three players.
        for (var turn = 0; turn < 12; turn++)
        {
            Revive(PhaseInExplanation);
            _live.As(Players[turn % 3], game => game.SelectUser());
            Revive(PhaseSelectingCorrectAnswer);
            // Turn 2 is bob's (2 % 3 = 2). He picks ann, which gives both one point; the other
            // eleven turns are passed. The tie is what lets the test tell the winner, ann, from
            // the list of winners, ann and bob.
            _live.As(Players[turn % 3], turn == 2 ? game => game.SelectCorrectAnswer("ann") : game => game.Pass());
            Revive(PhaseDisplayResult);
            Revive(turn < 11 ? PhaseChangeQuestioner : PhaseDisplayWinner);
        }
        // A device that joins after the last turn has seen none of the game, so it can know the
        // result only from the status it is sent.
        var last = _live.Join("late").NowStatus;
        Assert.Equal("ann", last.Winner!.PumloId);
        Assert.Equal(["ann", "bob"], last.GetWinners().Select(static member => member.PumloId));
        AssertPoints("0 1 1");
        _live.Until(PartyStatus.PhaseBeforeStart, 31);

        void Revive(int phase)
        {
            // Checks the phase before the restart. The next Until fails unless the owner's new
            // program takes the game up again from here.
            _live.Until(phase);
            _live.Restart("owner");
        }
    }

    [Fact]
    public void No_theme_comes_twice_before_all_have_been_played()
    {
        // The elements are evaluated from left to right, so each NextTheme plays one turn further.
        // With two themes, each pair of draws must hold both; the third may equal the second.
        string?[] played = [_live.Owner.NowStatus.Theme, NextTheme(), NextTheme(), NextTheme()];
        Assert.Equal(2, played[..2].Distinct().Count());
        Assert.Equal(2, played[2..].Distinct().Count());

        string? NextTheme()
        {
            // The questioner changes with each turn, so the pass has to come from whoever holds
            // the turn now.
            _live.As(_live.Owner.NowStatus.GetCurrentQuestionerPumloId()!, game => game.Pass());
            _live.Until(PhaseInExplanation);
            return _live.Owner.NowStatus.Theme;
        }
    }

    [Fact]
    public void A_player_who_joins_during_the_questioners_choice_sees_the_remaining_time()
    {
        _live.As("owner", game => game.SelectUser());
        _live.Seconds(30);
        // A timer begun afresh on joining would stand about 30 seconds above the owner's. Up to 3
        // seconds more is accepted, less is not.
        Assert.InRange(_live.Join("late").TimerSecond, _live.Owner.TimerSecond, _live.Owner.TimerSecond + 3);
    }

    [Fact]
    public void A_questioner_whom_nobody_has_understood_goes_on_explaining()
    {
        _live.As("owner", game => game.SelectUser());
        _live.As("ann", game => game.GoOnExplaining());
        Assert.Equal(PhaseSelectingCorrectAnswer, _live.Owner.Phase);
        _live.As("owner", game => game.GoOnExplaining());
        Assert.Equal(PhaseInExplanation, _live["ann"].Phase);
        // Choosing again after going back must still award points, so the first choice has not
        // used up the turn.
        _live.As("owner", game => game.SelectUser());
        _live.As("owner", game => game.SelectCorrectAnswer("bob"));
        AssertPoints("1 0 1");
    }

    private void PassTurn()
    {
        // Works only while the owner is the questioner; afterwards it is ann's turn.
        _live.As("owner", game => game.Pass());
        _live.Until(PhaseInExplanation);
    }

    private void AssertPoints(string points) =>
        Assert.All(_live.All, game => Assert.Equal(points, string.Join(' ', game.NowStatus.GetPlayers().Select(player => player.Point))));
}
