/*
 * Tests a game in which players invent words for a drawn theme and users vote for the best. On
 * stage are a, b and c, with a as owner; x and y watch. Close lets a end the given phases one
 * after another: entering words, debate and vote, after which comes the ranking. The tests vary
 * what arrives between these steps, such as repeated votes, late words or players leaving the
 * stage, and then read the table or the ranking.
 */
using Tesmira.MiniGames.RazivodiZuraDuvuva;

namespace Tesmira.MiniGames;

public sealed class WordPartyTests : IDisposable
{
    private readonly TestLive<GameRules> _live = new(party => new(party, new ThemeLists(["Sleepy "], ["dinosaur"])), "a", "b", "c");

    public WordPartyTests()
    {
        _live.Join("x");
        _live.Join("y");
        _live.As("a", game => game.Start());
    }

    public void Dispose() => _live.Dispose();

    // A vote is the voter and then the author; x and y are viewers.
    [Theory]
    [InlineData("ac bc cb", "c2 b1 a0", "c")]
    [InlineData("ab xc yc", "c2 b1 a0", "c")]
    [InlineData("ac cb", "b1 c1 a0", "bc")]
    [InlineData("", "a0 b0 c0", "abc")]
    [InlineData("xc xc xb bc ba", "c2 a0 b0", "c")]
    [InlineData("bb xy", "a0 b0 c0", "abc")]
    public void Words_are_ranked_by_one_vote_of_each_user(string votes, string ranking, string winners)
    {
        Close(Status.EntryWord, Status.Debate);
        // The first letter is the voter, the second the author. Apart from a, voters send the bare
        // command, so a vote such as "bb" reaches the owner without passing through the sender's
        // own Vote.
        foreach (var vote in votes.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(vote => (Voter: vote[..1], Author: vote[1..])))
            if (vote.Voter == "a")
                _live.As("a", game => game.Vote(vote.Author));
            else
                _live.Forge(vote.Voter, new Command("a", 1, Command.VoteFromViewer, MultiGameUtil.ToJson(new VoteCommandParameter(vote.Author))));
        Close(Status.Vote);
        Assert.All(
            _live.All,
            game =>
            {
                // Each entry is an id and its votes. For "xc xc xb bc ba" the first vote of x and
                // of b counts, which gives "c2 a0 b0"; votes for oneself or for a viewer add
                // nothing.
                Assert.Equal(ranking, string.Join(' ', game.NowStatus.GetRanking().Select(id => $"{id}{game.NowStatus.CountVotes(id)}")));
                // All who share first place win, so with no votes at all everybody does.
                Assert.Equal(winners, string.Concat(game.NowStatus.GetWinners()));
            }
        );
    }

    [Fact]
    public void A_lost_word_is_sent_again_and_every_state_can_be_resumed()
    {
        _live.Disconnect("b");
        _live.As("b", game => game.EntryWord("Rex"));
        _live.Reconnect("b");
        // Viewers have no row in the table, so this word must not turn up below.
        _live.As("x", game => game.EntryWord("Mine"));
        _live.Seconds(3);
        foreach (var phase in new[] { Status.EntryWord, Status.Debate, Status.Vote })
        {
            _live.Restart("a");
            // Y votes in each of the three phases, and yet b must end with one vote.
            _live.As("y", game => game.Vote("b"));
            Close(phase);
        }
        _live.Restart("a");
        var status = _live.Join("late").NowStatus;
        Assert.Equal(["", "Rex", ""], status.Table.Values.Select(member => member.EntryWord));
        Assert.Equal((Status.Ranking, 1), (status.Phase, status.CountVotes("b")));
    }

    [Fact]
    public void A_word_counts_if_it_arrives_after_the_others_were_revealed_but_not_in_the_vote()
    {
        _live.Disconnect("b");
        _live.As("b", game => game.EntryWord("Rex"));
        // The words are revealed while b's is still held back on the cut device.
        Close(Status.EntryWord);
        _live.Reconnect("b");
        _live.As("c", game => game.EntryWord("Zzz"));
        _live.Seconds(3);
        Close(Status.Debate);
        // Sent as a bare command during the vote, where it must leave c's earlier "Zzz" in place.
        _live.Forge("c", new Command("c", 2, Command.EntryWord, MultiGameUtil.ToJson(new EntryWordCommandParameter("Late"))));
        Assert.Equal(["", "Rex", "Zzz"], _live["x"].NowStatus.Table.Values.Select(member => member.EntryWord));
    }

    [Fact]
    public void Who_has_left_the_stage_is_ranked_only_with_votes_and_keeps_their_own()
    {
        Close(Status.EntryWord, Status.Debate);
        _live.As("x", game => game.Vote("b"));
        _live.As("c", game => game.Vote("a"));
        // B and c leave. B stays in the ranking through x's vote, c has none and drops out, and
        // c's vote for a remains valid.
        _live.OnStage.Value = ["a"];
        Close(Status.Vote);
        Assert.All(_live.All, game => Assert.Equal(["a", "b"], game.NowStatus.GetRanking()));
    }

    /// <summary>
    /// Each call is delivered before the next, so phases must be listed in the order of the game.
    /// </summary>
    private void Close(params int[] phases) => Array.ForEach(phases, phase => _live.As("a", game => game.Close(phase)));

    [Theory]
    [InlineData("ja", "眠そうな恐竜の名前")]
    [InlineData("fr", "Qui_a_sommeil_nom_de_dinosaure")]
    [InlineData("th", "ง่วงนอน_ชื่อไดโนเสาร์")]
    public void A_theme_is_shared_as_one_hashtag(string language, string hashtag)
    {
        Localizer.Setup(null, language, null);
        // With one entry in each list the draw has a single outcome, so the hashtag can be
        // compared exactly.
        var themes = new ThemeLists(["眠そうな / Sleepy "], ["恐竜の名前 / dinosaur name"]);
        // A space would end a hashtag, so the French and Thai words are joined by underscores,
        // while the Japanese parts follow each other directly.
        Assert.Equal(hashtag, themes.GetStringToShare(themes.Lottery()));
    }
}
