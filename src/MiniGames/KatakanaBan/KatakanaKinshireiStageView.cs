/*
 * Draws the match from the status that the rules hold, and turns the questioner's clicks into
 * commands. Draw sets every root and text from the phase alone, so it can run at any time, also
 * for someone who joins late. PlayAsync adds what happens once per phase, such as sounds, fades
 * and the winners' countdown, and reads which roots Draw has made active. Only the additional rule
 * is kept here rather than in the status.
 */
using static Tesmira.MiniGames.KatakanaKinshirei.KatakanaKinshireiStatus;

namespace Tesmira.MiniGames.KatakanaKinshirei;

/// <summary>Only the questioner sees the theme, until the turn is over.</summary>
public sealed class KatakanaKinshireiStageView : PartyStageView<KatakanaKinshireiRules>
{
    private const int HatGiftId = 662;

    /// <summary>The percentage of turns that have an additional rule.</summary>
    private const int AdditionalRuleRatio = 20;

    [Authored]
    private readonly Button _selectUserButton;

    [Authored]
    private readonly Button _passButton;

    [Authored]
    private readonly Button _nobodyYetButton;

    [Authored]
    private readonly Button _passHereButton;

    [Authored]
    private readonly SceneObject _questionerButtons;

    [Authored]
    private readonly SceneObject _startRoot;

    [Authored]
    private readonly SceneObject _themeRoot;

    [Authored]
    private readonly SceneObject _questionerRoot;

    [Authored]
    private readonly SceneObject _userSelectRoot;

    [Authored]
    private readonly SceneObject _resultRoot;

    [Authored]
    private readonly SceneObject _winnerRoot;

    [Authored]
    private readonly TextGraphic _themeText;

    [Authored]
    private readonly TextGraphic _additionalRuleText;

    [Authored]
    private readonly TextGraphic _explains;

    [Authored]
    private readonly TextGraphic _guessHint;

    [Authored]
    private readonly PlayerIcon _questionerIcon;

    [Authored]
    private readonly PlayerIcon _resultQuestioner;

    [Authored]
    private readonly PlayerIcon _resultRespondent;

    [Authored]
    private readonly TextGraphic _winnerTitle;

    [Authored("WinnerUserIcon")]
    private readonly List<PlayerIcon> _winnerIcons = [];

    [Authored("Choice")]
    private readonly List<PlayerChoice> _choices = [];

    [Authored]
    private readonly PointView _pointRoot;

    [Authored]
    private readonly GiftProps _props;

    /// <summary>
    /// Rolled in PlayAsync when a turn begins and kept, so that each later Draw in the turn shows
    /// the same rule.
    /// </summary>
    private string _rule = "rule_normal";

    /// <summary>
    /// The controls that wait for this player, or null. The two belong to different phases, so they
    /// are never both active after a Draw.
    /// </summary>
    public override SceneObject? Move =>
        _questionerButtons.Active ? _questionerButtons
        : _userSelectRoot.Active ? _userSelectRoot
        : null;

    /// <summary>
    /// Asks for Winner first, because somebody can lead in points long before the match is decided.
    /// </summary>
    private string?[] Winners => Game.NowStatus.Winner is null ? [] : [.. Game.NowStatus.GetWinners().Select(static member => member.PumloId)];

    /// <summary>
    /// The clicks change nothing on screen by themselves. The rules send a command, TreatInput
    /// accepts it only from the current questioner, and the phase that follows is what gets drawn.
    /// </summary>
    protected override void Bind()
    {
        On(_selectUserButton, Game.SelectUser);
        On(_passButton, Game.Pass);
        _nobodyYetButton.ClickedOrBackKey().Subscribe(_ => Game.GoOnExplaining()).AddTo(this);
        On(_passHereButton, Game.Pass);
        _choices.Select(static choice => choice.Chosen).Merge().Subscribe(Game.SelectCorrectAnswer).AddTo(this);
    }

    protected override void Draw()
    {
        var status = Game.NowStatus;
        var phase = Game.Phase;
        var isMine = Game.IsQuestioner;
        var isTurn = phase is >= PhaseChangeQuestioner and <= PhaseSelectingCorrectAnswer;
        // With three members and four rounds, the turns are counted out of 12.
        Frame.ShowTimer(isTurn || phase == PhaseDisplayResult, status.GetTurnNumber(), status.GetMemberCount() * MaxRound);
        _themeRoot.Active = (isTurn && isMine) || phase == PhaseDisplayResult;
        _questionerRoot.Active = isTurn && !isMine;
        // Read only while it is shown, since NextQuestioner clears the theme before the winner
        // phase.
        _themeText.Text = _themeRoot.Active ? Text("theme", status.Theme.InOwnLanguage().ReplaceLineEndings("")) : "";
        // The slip is tested before the respondent: it leaves the respondent null too and would
        // otherwise read as a pass. A turn that ran out of time does read as one.
        _additionalRuleText.Text = Text(
            isTurn ? _rule
            : status.HasSlipped ? "slipped"
            : status.Respondent is null ? "passed"
            : "guessed"
        );
        _guessHint.Localize(status.GetMemberByPumloId(Party.Self) is null ? "players_guess" : "guess");
        var questioner = Roster[status.GetCurrentQuestionerPumloId()];
        _explains.LocalizeFormatted("explains", questioner.Name);
        _questionerIcon.Show(questioner);
        _questionerButtons.Active = isMine && phase == PhaseInExplanation;
        _userSelectRoot.Active = isMine && phase == PhaseSelectingCorrectAnswer;
        foreach (var (index, choice) in _choices.Index())
        {
            // Choices follow the order on stage. If the questioner is second of three, choices 0
            // and 2 show a player, while choice 1 and those past the end show none.
            var id = Party.OnStage.ElementAtOrDefault(index);
            choice.Show(id == Party.Self || status.GetMemberByPumloId(id) is null ? null : Roster[id], Text("this_one"));
        }

        _resultRoot.Active = phase == PhaseDisplayResult && status.Respondent is not null;
        _resultQuestioner.Show(questioner);
        _resultRespondent.Show(Roster[status.Respondent?.PumloId]);
        _winnerRoot.Active = phase == PhaseDisplayWinner;
        _winnerTitle.Localize(Winners.Length > 1 ? "winners" : "winner");
        foreach (var (index, icon) in _winnerIcons.Index())
            icon.Show(index < Winners.Length ? Roster[Winners[index]] : null);
        _pointRoot.ShowPoint(
            Party,
            Roster,
            status.GetPlayers().Select(static player => (player.PumloId, player.Point)),
            effectDelay: 0,
            isFinal: _winnerRoot.Active
        );
        // Comes after ShowPoint, so that hiding has the last word.
        if (_userSelectRoot.Active)
            _pointRoot.Hide();
        if (Winners.Length == 0)
            _props.RemoveAll();
        foreach (var winner in Winners)
            _props.Wear(HatGiftId, winner, "ACC_BackCenterHair");
    }

    protected override async Task PlayAsync(CancellationToken cancel)
    {
        if (Game.Phase == PhaseSelectingCorrectAnswer)
            _userSelectRoot.Require<CanvasGroup>().IgnoreDoubleClick();
        if (Game.Phase is PhaseDisplayResult or PhaseDisplayWinner)
        {
            Frame.PauseRounds(cancel);
            (_winnerRoot.Active ? _winnerRoot : _resultRoot).Punch(PartyEffects.WideCardPunch, 0.4f, elasticity: 0.3f);
            // A result without a respondent leaves the result root inactive, so a pass, a slip and
            // a timeout all sound wrong.
            Sounds.PlayShared(
                _winnerRoot.Active ? "win"
                : _resultRoot.Active ? "right"
                : "wrong"
            );
            string?[] heroes =
                _winnerRoot.Active ? Winners
                : Game.NowStatus.Respondent is { } respondent ? [respondent.PumloId]
                : [];
            ReactAsync(heroes).Forget();
            if (_winnerRoot.Active)
            {
                _props.Celebrate(Winners, cancel);
                await Frame.CountDownToReplayAsync(KatakanaKinshireiRules.WinnerSeconds, cancel);
            }
        }
        // The rest is the opening of a turn, which no other phase has.
        if (Game.Phase != PhaseChangeQuestioner)
            return;
        Sounds.PlayShared("turn");
        // A roll of 57 gives the normal rule. A roll of 12 is below the ratio, so a second roll
        // picks one of the two additional rules.
        _rule =
            App.Random.Range(0, 100) >= AdditionalRuleRatio ? "rule_normal"
            : App.Random.Range(0, 2) == 0 ? "rule_words_only"
            : "rule_kanji_only";
        // Setting the field alone would leave the former rule on screen.
        Draw();
        // Bound to the view's lifetime and not to the phase, so a quick change of phase can't
        // leave the root half transparent.
        await (Game.IsQuestioner ? _themeRoot : _questionerRoot).FadeAsync(0, 1, 0.2f, Lifetime);
        await App.Frame.Delay(0.5f, cancel);
        await _startRoot.AnnounceAsync(stay: 0, cancel);
    }
}
