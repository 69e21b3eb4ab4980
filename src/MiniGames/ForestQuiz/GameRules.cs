using static Tesmira.MiniGames.ZireZarudi.GameStatus;

namespace Tesmira.MiniGames.ZireZarudi;

/// <summary>
/// The players walk through five stages together, ten right answers each, and share four lives. An answer counts when all players who are present
/// have chosen it.
/// </summary>
/// <param name="record">Records a score on the leaderboard, and returns the user's standing.</param>
/// <param name="isOwnerAsked">Whether the owner is being asked if somebody may join. The game waits for the answer.</param>
public sealed class GameRules(Party party, QuestionManager questions, Func<int, Task<ZireZarudiRanking>> record, Func<bool> isOwnerAsked)
    : PartyGame<GameStatus, GameStatus>(party)
{
    private const float StepSeconds = 5;
    private const float SecondsBetweenLooks = 0.5f;

    /// <summary>How long the score waits for the leaderboard. Then it is shown without the record, which may still follow.</summary>
    private const float RankingSeconds = 5;

    private Task<ZireZarudiRanking>? _ranking;

    public QuestionManager Questions => questions;

    /// <summary>Null for a viewer.</summary>
    public ZireZarudiMember? Me => Party.OnStage.Contains(Party.Self) ? NowStatus.GetMemberByPumloId(Party.Self) : null;

    /// <summary>Null for a viewer, and until the leaderboard has answered.</summary>
    public ZireZarudiRanking? Ranking => _ranking is { IsCompletedSuccessfully: true } ? _ranking.Result : null;
    public bool IsNewRecord => NowStatus.HasMember(Party.Self) && !Party.IsOwner ? Ranking?.IsNewRecord == true : NowStatus.IsNewRecordOwner;

    /// <summary>Whether the players who are present have chosen different answers.</summary>
    public bool IsSplit => PresentPlayers.Select(static player => player.SelectedAnswer).Where(static answer => answer >= 0).Distinct().Count() > 1;

    /// <summary>Whether the user has to answer, or to agree with the others on another answer.</summary>
    public bool AwaitsMe => IsAsking && Me is { } me && (me.SelectedAnswer < 0 || IsSplit);

    /// <summary>Whether the owner can answer who wants to join before the next question.</summary>
    public bool AcceptsGuests => IsAsking || Phase == PhaseConfirmAnswer;

    public override bool IsOver => Phase is PhaseDisplayScore or PhaseGameFailure;

    protected override bool RepeatsPhase => Phase == PhaseInExplanation;

    /// <summary>A timeout leaves the counter below 0, which distinguishes it from an answer in the last second.</summary>
    protected override int EndOfCountdown => -1;

    protected override object RoundOf(GameStatus status) => status.QuestionId;

    private bool IsAsking => Phase is PhaseSelectAnswer or PhaseInExplanation;

    private IEnumerable<ZireZarudiMember> PresentPlayers => NowStatus.GetPlayers().Where(player => Party.IsPresent(player.PumloId));

    public override void Connect(string url)
    {
        Keep(Ticked.Where(_ => Party.IsOwner).Subscribe(_ => MatchAnswers()));
        Keep(Changed.Subscribe(_ => RecordScoreAsGuest()));
        base.Connect(url);
    }

    /// <summary>The answer can be changed until the question is judged.</summary>
    public void Choose(int answer)
    {
        if (!IsAsking || Me is not { } me)
            return;
        me.SelectedAnswer = answer;
        me.CommandIndex++;
        NowStatus.SenderPumloId = Party.Self;
        Redraw();
        SendCommand(CopyStatus());
    }

    public void NextStage()
    {
        if (!Party.IsOwner || Phase != PhaseStageClear || NowStatus.StageCount >= StageMax - 1)
            return;
        NowStatus.StageCount++;
        NowStatus.CorrectAnswerCount = 0;
        NowStatus.NumberOfAnswers = 0;
        Enter(PhaseMapAnimation, TimerExplain);
    }

    protected override void Begin()
    {
        questions.ClearAlreadyAnsweredQuestions();
        Enter(PhaseGuide, TimerExplain);
    }

    protected override void Continue()
    {
        var status = NowStatus;
        var isAtGoal = NowStatus.StageCount >= StageMax;
        (float Delay, Action? Step) next = Phase switch
        {
            PhaseGuide => (StepSeconds, () => Enter(PhaseStageStart)),
            PhaseStageStart => (StepSeconds, Ask),
            // The countdown starts when the question has faded in.
            PhaseSelectAnswer => (0.5f, () => Enter(PhaseInExplanation)),
            PhaseConfirmAnswer when status.LifeCount < 1 => (StepSeconds, () => Enter(PhaseGameFinish)),
            PhaseConfirmAnswer => (StepSeconds, status.CorrectAnswerCount >= QuestionCountMax ? ClearStage : Ask),
            PhaseStageClear when isAtGoal => (4, () => Enter(PhaseMapAnimation)),
            PhaseMapAnimation => (StepSeconds, () => Enter(isAtGoal ? PhaseGameClear : PhaseStageStart)),
            PhaseGameClear => (6, () => ShowScore(PhaseDisplayScore)),
            PhaseGameFinish => (3, () => ShowScore(PhaseGameFailure)),
            _ => (0, null),
        };
        if (next.Step is { } step)
            After(next.Delay, () => GoOnWithOwner(step));
    }

    /// <summary>The next phase would take from the owner the question whether somebody may join.</summary>
    private void GoOnWithOwner(Action step)
    {
        if (isOwnerAsked())
            After(SecondsBetweenLooks, () => GoOnWithOwner(step));
        else
            step();
    }

    protected override void SendPhase()
    {
        NowStatus.SenderPumloId = Party.Self;
        base.SendPhase();
    }

    protected override void TreatInput(GameStatus command, string sender)
    {
        var player = NowStatus.GetMemberByPumloId(sender);
        var move = command.Members?.FirstOrDefault(member => member?.PumloId == sender);
        if (
            !IsAsking
            || player is null
            || move is not { SelectedAnswer: 0 or 1 }
            || move.CommandIndex < player.CommandIndex
            || command.QuestionId != NowStatus.QuestionId
        )
            return;
        player.SelectedAnswer = move.SelectedAnswer;
        player.CommandIndex = move.CommandIndex;
        Publish();
    }

    protected override void TimeOver() => Judge(-1);

    private void MatchAnswers()
    {
        var answer = NowStatus.Members![0].SelectedAnswer;
        if (answer >= 0 && PresentPlayers.All(player => player.SelectedAnswer == answer))
            Judge(answer);
    }

    private void Ask()
    {
        var question = questions.GetRandomQuestionByDifficulty(QuestionManager.Lotto(NowStatus.StageCount, App.Random.Range(0f, 100f)));
        NowStatus.QuestionId = question.Id;
        NowStatus.AnswerString =
            App.Random.Range(0, 2) == 0 ? [question.CorrectAnswer, question.DummyAnswer] : [question.DummyAnswer, question.CorrectAnswer];
        Array.ForEach(NowStatus.Members!, static member => member.SelectedAnswer = -1);
        Enter(PhaseSelectAnswer, TimerExplain);
    }

    private void Judge(int answer)
    {
        var status = NowStatus;
        status.SelectedAnswerIndex = answer;
        status.IsCorrect = answer >= 0 && questions.IsCorrect(status.QuestionId, status.AnswerString![answer]);
        status.NumberOfAnswers++;
        if (status.IsCorrect)
            status.CorrectAnswerCount++;
        else
            status.LifeCount--;

        // The last right answer of the last stage leads to the goal.
        if (status is { CorrectAnswerCount: QuestionCountMax, StageCount: StageMax - 1 })
            status.StageCount = StageMax;
        Enter(PhaseConfirmAnswer);
    }

    private void ClearStage()
    {
        if (NowStatus.IsPerfect())
            NowStatus.LifeCount = Math.Min(NowStatus.LifeCount + 1, LifeMax);
        Enter(PhaseStageClear);
    }

    private void ShowScore(int phase)
    {
        var previousPhase = Phase;
        var game = NowStatus;
        game.CalculateScore();
        // Whichever comes first: the end of the wait, or the leaderboard's answer.
        After(RankingSeconds, Show);
        _ranking = record(NowStatus.Score);
        Keep(_ranking.ToObservable().Subscribe(_ => Show()));

        void Show()
        {
            // The answer may come when the next game has begun.
            if (NowStatus != game || (Phase != previousPhase && Phase != phase))
                return;
            game.IsNewRecordOwner = Ranking?.IsNewRecord == true;
            if (Phase == previousPhase)
                Enter(phase);
            else
                Publish();
        }
    }

    /// <summary>A guest records the score when it is shown, once per game.</summary>
    private void RecordScoreAsGuest()
    {
        if (NowStatus.Score < 0)
            _ranking = null;
        else if (_ranking is null && !Party.IsOwner && NowStatus.HasMember(Party.Self))
        {
            _ranking = record(NowStatus.Score);
            Keep(_ranking.ToObservable().Subscribe(_ => Redraw()));
        }
    }
}
