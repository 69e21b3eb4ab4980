/*
 * Plays the forest quiz with several simulated participants and checks what they see. The
 * constructor puts owner and ann in the party, lets eve join as an onlooker and starts the game.
 * Tests then drive time to a phase with Until and act through Choose, or play a whole question
 * with Agree. Results are mostly read through Seen, which is eve's copy of the status, so they
 * also show that the owner's game reached the others.
 */
using Tesmira.MiniGames.ZireZarudi;
using static Tesmira.MiniGames.ZireZarudi.GameStatus;

namespace Tesmira.MiniGames;

public sealed class ForestQuizTests : IDisposable
{
    /// <summary>
    /// Sixty questions with the same two answers, so tests can choose by text. The last value runs
    /// from 1 to 6: id 5 gives 6 and id 6 gives 1, which makes ten questions for each.
    /// </summary>
    private static readonly QuizQuestion[] Questions =
    [
        .. Enumerable.Range(1, 60).Select(id => new QuizQuestion(id, "?", "right", "wrong", id % 6 + 1)),
    ];
    private readonly TestLive<GameRules> _live;
    private readonly List<string> _recorded = [];
    /// <summary>
    /// Holds back each leaderboard reply until a test completes it, so the game can be observed
    /// while the reply is outstanding.
    /// </summary>
    private readonly TaskCompletionSource _leaderboardAnswers = new();
    /// <summary>
    /// The game reads this through a lambda, so a change in the middle of a test takes effect at
    /// once.
    /// </summary>
    private bool _isOwnerAsked;

    public ForestQuizTests()
    {
        _live = new(party => new(party, new QuestionManager(Questions), score => Record(party.Self, score), () => _isOwnerAsked), "owner", "ann");
        _live.Join("eve");
        _live.As("owner", game => game.Start());
    }

    private GameStatus Seen => _live["eve"].NowStatus;

    public void Dispose() => _live.Dispose();

    [Theory]
    [InlineData("right", "right", 1, 4)]
    [InlineData("wrong", "wrong", 0, 3)]
    [InlineData("right", "wrong", 0, 3)]
    [InlineData("right", "dies", 1, 4)]
    public void An_answer_counts_when_all_present_players_agree(string owners, string anns, int correct, int lives)
    {
        _live.Until(PhaseSelectAnswer);
        Choose("owner", owners);
        // Eve only watches, so her wrong answer must not spoil an agreement. Disagreement between
        // the players costs one of four lives, just as a wrong answer does, but after ann's death
        // the owner's answer alone decides.
        Choose("eve", "wrong");
        if (anns == "dies")
            _live.Kill("ann");
        else
            Choose("ann", anns);
        _live.Until(PhaseConfirmAnswer, TimerExplain + 3);
        Assert.All(_live.All, game => Assert.Equal((correct, lives), (game.NowStatus.CorrectAnswerCount, game.NowStatus.LifeCount)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Four_wrong_answers_end_the_game_and_the_score_shows_even_without_the_leaderboard(bool isSilent)
    {
        if (!isSilent)
            _leaderboardAnswers.SetResult();
        foreach (var answer in "right wrong wrong right wrong wrong".Split(' '))
            Agree(answer);
        _live.Until(PhaseGameFailure);
        // Two right answers give a score of 2, and the fourth wrong one takes the last life. With
        // a silent leaderboard the score still shows, just without a record.
        Assert.Equal((2, !isSilent), (Seen.Score, _live["eve"].IsNewRecord));
        Assert.Equal(["owner 2", "ann 2"], _recorded);

        // In the other case the result is already set, and SetResult would throw.
        _leaderboardAnswers.TrySetResult();
        _live.Seconds(1);
        Assert.All(_live.All, static game => Assert.True(game.IsNewRecord));
    }

    [Theory]
    [InlineData(1, PhaseSelectAnswer)]
    [InlineData(QuestionCountMax, PhaseStageClear)]
    public void The_game_waits_while_the_owner_is_asked_whether_somebody_may_join(int answers, int next)
    {
        for (var answer = 0; answer < answers; answer++)
            Agree("right");
        _isOwnerAsked = true;
        _live.Seconds(20);
        Assert.Equal(PhaseConfirmAnswer, Seen.Phase);
        _isOwnerAsked = false;
        _live.Until(next, 1);
    }

    [Fact]
    public void A_player_whose_answer_was_lost_sees_the_next_question_at_once()
    {
        _live.Until(PhaseInExplanation);
        _live.Disconnect("ann");
        // Ann is disconnected, so her choice doesn't reach the others. The game goes on to the
        // next question without it, and she must see that one on her return.
        Choose("ann", "right");
        Choose("owner", "right");
        _live.Until(PhaseConfirmAnswer);
        _live.Until(PhaseInExplanation);
        _live.Reconnect("ann");
        Assert.Equal(Seen.QuestionId, _live["ann"].NowStatus.QuestionId);
    }

    [Fact]
    public void An_answer_to_the_last_game_does_not_affect_the_next_one()
    {
        Lose();
        _live.Until(PhaseGameFailure);
        _live.As("owner", game => game.Start());
        Agree("right");
        Lose();
        _live.Until(PhaseGameFinish);
        // This also releases the reply that the first game is still waiting for. It arrives during
        // the second game, whose score must remain 1.
        _leaderboardAnswers.SetResult();
        _live.Until(PhaseGameFailure);
        Assert.Equal(1, Seen.Score);
    }

    [Fact]
    public void A_perfect_stage_restores_a_life_and_no_question_is_repeated()
    {
        Agree("wrong");
        Agree("wrong");
        var asked = new HashSet<int>();
        for (var stage = 0; stage < 2; stage++)
        {
            for (var question = 0; question < QuestionCountMax; question++)
                Assert.True(asked.Add(Agree("right")));
            _live.Until(PhaseStageClear);
            // The two wrong answers leave two lives and fall into the first stage, which therefore
            // restores none: 2. The second stage is perfect and gives one back: 3.
            Assert.Equal(2 + stage, Seen.LifeCount);
            _live.As("owner", game => game.NextStage());
        }
    }

    [Fact]
    public void Five_stages_end_with_the_score_even_if_the_owner_disconnects_in_every_phase()
    {
        Revive(PhaseGuide);
        for (var stage = 0; stage < StageMax; stage++)
        {
            Revive(PhaseStageStart, PhaseSelectAnswer, PhaseInExplanation);
            for (var question = 0; question < QuestionCountMax; question++)
                Agree("right");
            Revive(PhaseConfirmAnswer, PhaseStageClear);
            _live.As("owner", game => game.NextStage());
            Revive(PhaseMapAnimation);
        }
        Revive(PhaseGameClear, PhaseDisplayScore);
        Assert.Equal(54, Seen.Score);
    }

    private async Task<ZireZarudiRanking> Record(string user, int score)
    {
        // The score is noted before the wait, so tests can see that it was sent even while the
        // reply is held back.
        _recorded.Add($"{user} {score}");
        await _leaderboardAnswers.Task;
        return new(0, score, 1, 1);
    }

    /// <summary>
    /// Restarts the owner in each phase given, in game order, since Until waits for a phase to
    /// come. The game must then carry on from where it was.
    /// </summary>
    private void Revive(params int[] phases)
    {
        foreach (var phase in phases)
        {
            _live.Until(phase);
            _live.Restart("owner");
        }
    }

    private void Lose()
    {
        for (var life = 0; life < LifeMax; life++)
            Agree("wrong");
    }

    /// <summary>
    /// Plays one question with both players agreeing and returns its id. It stops in the confirming
    /// phase, so a following call waits for the next question's explanation.
    /// </summary>
    private int Agree(string answer)
    {
        _live.Until(PhaseInExplanation);
        Choose("owner", answer);
        Choose("ann", answer);
        _live.Until(PhaseConfirmAnswer);
        return Seen.QuestionId;
    }

    /// <summary>
    /// The position is looked up in this user's own status, so the order in which answers are shown
    /// doesn't matter. A question must already be on display, as the answers may be null before.
    /// </summary>
    private void Choose(string user, string answer) => _live.As(user, game => game.Choose(Array.IndexOf(game.NowStatus.AnswerString!, answer)));
}
