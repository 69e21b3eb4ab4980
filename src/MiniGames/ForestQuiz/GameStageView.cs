/*
 * Shows the state of the quiz on its boards and passes button presses on to Game. Draw switches
 * the boards by phase and fills them from Status, while DrawTimer also runs on each tick, between
 * draws. The scene objects themselves remember what was last shown: DrawCounters and DrawBoard
 * compare with their Active flags to animate only changes. PlayAsync adds the timed effects of a
 * phase and calls DrawCounters once a result may be seen.
 */
using static Tesmira.MiniGames.ZireZarudi.GameStatus;

namespace Tesmira.MiniGames.ZireZarudi;

/// <summary>The quiz's boards, for both editions. Lives and the counter change only when the answer has been revealed.</summary>
public sealed partial class GameStageView : PartyStageView<GameRules>
{
    /// <summary>
    /// At this many seconds or fewer, the timer turns red and players are told to hurry.
    /// </summary>
    private const int WarningSeconds = 10;

    /// <summary>Light, since it stands on navy.</summary>
    private static readonly Color TimerTextColorRed = new(1, 0.56f, 0.62f);

    [Authored]
    private readonly Button _nextStageButton;

    [Authored]
    private readonly Button _replayButton;

    [Authored]
    private readonly SceneObject _counters;

    [Authored]
    private readonly SceneObject _boardGuide;

    [Authored]
    private readonly SceneObject _stageBoard;

    [Authored]
    private readonly SceneObject _questionBoard;

    [Authored]
    private readonly SceneObject _answerButtonsRoot;

    [Authored]
    private readonly SceneObject _guideInExplanation;

    [Authored]
    private readonly TextGraphic _guideText;

    [Authored]
    private readonly SceneObject _stageClearBoard;

    [Authored]
    private readonly SceneObject _perfectIcon;

    [Authored]
    private readonly SceneObject _board;

    [Authored]
    private readonly SceneObject _newRecordIcon;

    [Authored]
    private readonly TextGraphic _newRecordIconText;

    [Authored]
    private readonly SceneObject _correctAnswerStamp;

    [Authored]
    private readonly SceneObject _incorrectAnswerStamp;

    [Authored]
    private readonly TextGraphic _currentStageCount;

    [Authored]
    private readonly TextGraphic _correctAnswerCount;

    [Authored]
    private readonly TextGraphic _stageName;

    [Authored]
    private readonly TextGraphic _questionText;

    [Authored]
    private readonly TextGraphic _questionDifficultyText;

    [Authored]
    private readonly TextGraphic _secondsText;

    [Authored]
    private readonly TextGraphic _boardTitle;

    [Authored]
    private readonly TextGraphic _boardText;

    [Authored]
    private readonly TextGraphic _rankText;

    /// <summary>
    /// Image i stands for life i and is shown while i is below LifeCount.
    /// </summary>
    [Authored("Life")]
    private readonly List<SceneObject> _lifeImages = [];

    /// <summary>
    /// The position in this list is the answer's number: it is sent to Game.Choose, indexes
    /// AnswerString and is compared with a player's SelectedAnswer.
    /// </summary>
    [Authored("Answer")]
    private readonly List<QuizAnswer> _answers = [];

    [Authored]
    private readonly StageWalls _walls;

    [Authored]
    private readonly MapView _mapView;

    [Authored]
    private readonly QuizCelebration _props;

    public override SceneObject? Move => Game.AwaitsMe ? _answerButtonsRoot : null;

    private GameStatus Status => Game.NowStatus;

    /// <summary>
    /// Stages count from 0, so 0 gives "STAGE 1", 3 gives "STAGE 4", 4 gives "FINAL" and 5 gives
    /// "GOAL".
    /// </summary>
    private static string StageTitle(int stage) =>
        stage switch
        {
            StageMax - 1 => "FINAL",
            StageMax => "GOAL",
            _ => $"STAGE {stage + 1}",
        };

    protected override void Bind()
    {
        foreach (var (index, answer) in _answers.Index())
            On(answer.Button, () => Game.Choose(index));
        On(_nextStageButton, Game.NextStage);
        On(_replayButton, Game.Start);
        Game.Ticked.Subscribe(_ => DrawTimer()).AddTo(this);
    }

    protected override void Draw()
    {
        var status = Status;
        var phase = Game.Phase;
        var isAsking = phase is PhaseSelectAnswer or PhaseInExplanation;
        _counters.Active = phase is >= PhaseGuide and <= PhaseStageClear;
        // An empty text means that the counters have never been drawn, as StageTitle doesn't
        // return one; then they are filled at once, even in the middle of a reveal. Otherwise
        // PhaseConfirmAnswer leaves them to the reveal, and PhaseStageClear sets the remaining
        // questions to 0 without reading CorrectAnswerCount.
        if (phase is not (PhaseConfirmAnswer or PhaseStageClear) || _currentStageCount.Text == "")
            DrawCounters();
        else if (phase == PhaseStageClear)
            _correctAnswerCount.Text = Text("remaining", 0);
        _questionBoard.Active = isAsking || phase == PhaseConfirmAnswer;
        _answerButtonsRoot.Active = _questionBoard.Active;
        var question = Game.Questions.GetQuestionById(status.QuestionId);
        _questionText.Text = (question?.Question).InOwnLanguage();
        _questionDifficultyText.Text = Text("question", Text($"level_{question?.Difficulty}"));
        ZireZarudiDebugUI.SetAnswerText((question?.CorrectAnswer).InOwnLanguage(), (question?.DummyAnswer).InOwnLanguage());
        // Players keep their places among the icons: if the first and third of three chose answer
        // 0, it gets [first, null, third] and answer 1 gets nulls there. Outside the asking phases
        // the list is empty, which clears the icons. Viewers, for whom Me is null, can't press.
        foreach (var (index, answer) in _answers.Index())
            answer.Show(
                (status.AnswerString?[index]).InOwnLanguage(),
                isAsking && Game.Me is not null,
                isAsking ? [.. status.GetPlayers().Select(player => player.SelectedAnswer == index ? Roster[player.PumloId] : null)] : []
            );
        DrawTimer();
        _stageClearBoard.Active = phase == PhaseStageClear;
        // Relies on the phase numbers: everything from PhaseGameClear up is an ending.
        _board.Active = phase >= PhaseGameClear;
        if (_board.Active)
            DrawBoard();
        if (phase is PhaseGameClear or PhaseDisplayScore or PhaseGameFailure)
            _props.SpawnWearableGift(status.StageCount, Party.OnStage);
    }

    private void DrawCounters()
    {
        _currentStageCount.Text = StageTitle(Status.StageCount);
        _correctAnswerCount.Text = Text("remaining", QuestionCountMax - Status.CorrectAnswerCount);
        foreach (var (index, life) in _lifeImages.Index())
        {
            // Active still holds the state last shown, so unchanged lives are skipped. A changed
            // one is switched on first, to be seen during the punch, and takes its new state
            // afterwards. When LifeCount falls from 4 to 3, image 3 punches and then disappears.
            var isAlive = index < Status.LifeCount;
            if (isAlive == life.Active)
                continue;
            life.Active = true;
            life.Punch(1.2f, 0.2f).Then(() => life.Active = isAlive);
        }
    }

    private void DrawTimer()
    {
        var seconds = Game.TimerSecond;
        // Caps the display at 60, so 75 seconds left still reads 60; zero or less reads as time
        // over.
        _secondsText.Text = seconds > 0 ? $"{Math.Min(seconds, 60)}" : Text("time_over");
        _secondsText.Color = seconds <= WarningSeconds ? TimerTextColorRed : Color.White;
        // Stays on during PhaseConfirmAnswer only after a time-out, when the selected index is -1.
        _secondsText.Owner.Active =
            Game.Phase is PhaseSelectAnswer or PhaseInExplanation || (Game.Phase == PhaseConfirmAnswer && Status.SelectedAnswerIndex < 0);
        // A viewer sees the same answers as the players, and is told whose they are.
        var isWatching = Game.Me is null;
        // Players see the guide when their answers are split or time is short. With 15 seconds
        // left a split shows "agree"; from 10 on it becomes "hurry".
        _guideInExplanation.Active = Game.Phase == PhaseInExplanation && (isWatching || Game.IsSplit || seconds <= WarningSeconds);
        _guideText.Localize(
            isWatching ? "players_answer"
            : seconds <= WarningSeconds ? "hurry"
            : "agree"
        );
    }

    private void DrawBoard()
    {
        var status = Status;
        // The last case serves PhaseGameFailure, since Draw calls this only for endings. The
        // correct answers include ten for each earlier stage: 3 in stage 2 make 23.
        var (title, text) = Game.Phase switch
        {
            PhaseGameClear => (Text("game_clear"), Text("clear_text", status.CountCorrectAnswers(), status.LifeCount)),
            PhaseDisplayScore => (Text("game_clear"), Text("score_text", status.Score)),
            PhaseGameFinish => (Text("game_over"), Text("no_lives")),
            _ => (Text("game_over"), Text("failure_text", status.CountCorrectAnswers(), status.Score)),
        };
        _boardTitle.Text = title;
        _boardText.Text = text;
        // A rank of -1 hasn't come back yet and leaves the line blank. HighScore is from before
        // this game, so the larger score is the current best: 30 before and 42 now show 42.
        _rankText.Text = Game.Ranking is { Rank: > 0 } ranking
            ? Text("rank", Math.Max(ranking.HighScore, ranking.NewScore), ranking.Rank, ranking.Registrants)
            : "";
        var isRecord = Game.Phase is PhaseDisplayScore or PhaseGameFailure && Game.IsNewRecord;
        // The icon's old state tells whether the record is already on show, so redraws don't
        // repeat the punch; Active must be set after this check. Only a failed game needs the
        // extra fireworks, as ClearGame has already started them for a cleared one.
        if (isRecord && !_newRecordIcon.Active)
        {
            _newRecordIcon.Punch(1.2f, 0.3f);
            if (Game.Phase == PhaseGameFailure)
                _props.NewRecord(Party.OnStage);
        }
        _newRecordIconText.Localize(Game.Ranking is { HighScore: 0 } ? "first_score" : "new_record");
        _newRecordIcon.Active = isRecord;
    }
}
