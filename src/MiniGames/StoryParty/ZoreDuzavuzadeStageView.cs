/*
 * Shows the story game on the stage and turns clicks into moves. Draw derives the panels, texts
 * and stamps from the status, and PlayAsync adds the sounds, props and animations of a phase.
 * Clicks are wired in Bind and go to the rules, but the player's own selection and vote are kept
 * in local fields first, so the screen reacts before the status comes back. Draw drops those
 * fields as soon as the turn or phase they belong to is over.
 */
using static Tesmira.MiniGames.ZoreDuzavuzade.ZoreDuzavuzadeStatus;

namespace Tesmira.MiniGames.ZoreDuzavuzade;

public sealed class ZoreDuzavuzadeStageView : PartyStageView<ZoreDuzavuzadeRules>
{
    /// <summary>
    /// Shared with the rules: after the last turn they move on by themselves after this time, and
    /// in other turns the owner's button is offered after it.
    /// </summary>
    public const float VoteResultDuration = 3;
    private const float PointDelay = 0.5f;
    private const float WinnerDelay = 2;
    private const float HelpDelay = 3;
    /// <summary>
    /// One more than the rules' MaxItem, for the item that a gift may bring.
    /// </summary>
    private const int MaxItemCount = 4;
    private const float ChosenItemPunch = 0.15f;

    [Authored]
    private readonly Button _endAnswerButton;

    [Authored]
    private readonly Button _voteGoodButton;

    [Authored]
    private readonly Button _voteBadButton;

    [Authored]
    private readonly Button _nextRoundButton;

    [Authored]
    private readonly Button _replayButton;

    [Authored]
    private readonly SceneObject _startRoot;

    [Authored]
    private readonly SceneObject _themeRoot;

    [Authored]
    private readonly SceneObject _answerPanel;

    [Authored]
    private readonly SceneObject _voteView;

    [Authored]
    private readonly SceneObject _goodStamp;

    [Authored]
    private readonly SceneObject _badStamp;

    [Authored]
    private readonly SceneObject _gameResult;

    [Authored]
    private readonly TextGraphic _themeText;

    [Authored]
    private readonly TextGraphic _answerText;

    [Authored]
    private readonly TextGraphic _answerViewTitle;

    /// <summary>The vote is short: those who watch are told before it begins.</summary>
    [Authored]
    private readonly TextGraphic _voteAhead;

    [Authored]
    private readonly TextGraphic _voteTitleText;

    [Authored]
    private readonly TextGraphic _voteSeconds;

    [Authored]
    private readonly TextGraphic _badStampText;

    [Authored]
    private readonly TextGraphic _resultTitleText;

    [Authored]
    private readonly PlayerIcon _answerIcon;

    /// <summary>
    /// The position in this list is the item's index in the status, and the number that Toggle
    /// sends.
    /// </summary>
    [Authored("Item")]
    private readonly List<AnswerButton> _items = [];

    [Authored]
    private readonly ChangeAnswerView _changeAnswerView;

    [Authored]
    private readonly VoteCountView _voteCountView;

    [Authored]
    private readonly PointView _pointView;

    [Authored]
    private readonly ZoreDuzavuzadeGift _props;

    /// <summary>The answerer's own selection, which is ahead of the status while a command travels.</summary>
    private int[]? _selection;
    /// <summary>
    /// Hides the vote buttons from the click on, before the status lists this player among the
    /// voters.
    /// </summary>
    private bool _hasVoted;
    /// <summary>
    /// The turn that was drawn last, by which Draw notices that the local fields above are out of
    /// date.
    /// </summary>
    private (int Round, string? Answerer) _turn;

    /// <summary>
    /// The panel on which this player has something to do now, or null for those who only watch.
    /// </summary>
    public override SceneObject? Move =>
        _voteView.Active ? _voteView
        : _answerPanel.Active && Game.IsAnswerer ? _answerPanel
        : null;

    private ZoreDuzavuzadeStatus Status => Game.NowStatus;
    private Person Answerer => Roster[Status.GetCurrentAnswerPumloId()];
    private int[] Selection => _selection ?? Status.UseItem ?? [];

    protected override void Bind()
    {
        foreach (var (index, item) in _items.Index())
            On(item.Button, () => Toggle(index));
        On(_endAnswerButton, FinishStory);
        On(_voteGoodButton, () => Vote(true));
        On(_voteBadButton, () => Vote(false));
        On(_nextRoundButton, Game.NextRound);
        On(_replayButton, Game.Restart);
        Game.Ticked.Subscribe(_ => DrawVoteSeconds()).AddTo(this);
        // The filter must come after the debounce. If the lobby is free for one second and then
        // not, the debounce passes on only the later false, which is dropped; filtered first, the
        // early true would still open the help.
        App.Frame.Watch(() => Party.IsOwner && Frame.IsLobbyFree)
            .Debounce(TimeSpan.FromSeconds(HelpDelay))
            .Where(static isFree => isFree)
            // Once, whoever opens them. The match begins a moment after the click.
            .TakeUntil(Frame.OnOpenHelp.Merge(Frame.OnClickStart))
            .Subscribe(_ => Frame.OpenHelp(background: false))
            .AddTo(this);
    }

    protected override void Draw()
    {
        var status = Status;
        var phase = Game.Phase;
        // After a lost connection, the same phase may belong to another turn.
        var turn = (status.Round, status.GetCurrentAnswerPumloId());
        // Compared before _turn is overwritten. The local fields have to be settled here, because
        // DrawItems and the vote view below read them.
        var isSameTurn = turn == _turn;
        _turn = turn;
        _selection = isSameTurn && phase == PhaseAnswer ? _selection : null;
        _hasVoted = isSameTurn && _hasVoted && phase == PhaseVote;
        Frame.ShowTimer(phase is >= PhaseChangeAnswer and <= PhaseDisplayResult, status.CurrentQuestionCount, status.MaxQuestionCount);
        _themeRoot.Active = phase is PhaseAnswer or PhaseVote;
        _themeText.Text = status.Theme.InOwnLanguage();
        _answerText.Text = Text("additional_rule", status.NeedItemCount);
        // In the result phase the points follow half a second late, after the stamp has begun.
        if (phase >= PhaseChangeAnswer)
            _pointView.ShowPoint(
                Party,
                Roster,
                status.GetPlayers().Select(static player => (player.PumloId, player.Point)),
                phase == PhaseDisplayResult ? PointDelay : null,
                isFinal: phase == PhaseDisplayWinner
            );
        else
            _pointView.Hide();
        _props.GiveMicTo(phase is PhaseChangeAnswer or PhaseAnswer ? Answerer.PumloId : null);
        _answerPanel.Active = phase == PhaseAnswer;
        // Before the first turn the panel is hidden, so DrawItems finds no names and silently
        // clears the cards of an earlier match.
        if (_answerPanel.Active || phase <= PhaseGameStart)
            DrawItems();

        _voteView.Active = !_hasVoted && Game.CanVote(Party.Self);
        // A full-width bracket: a plain one would be read as the start of markup.
        _voteTitleText.Text = Text("vote_title", Answerer.Name.Replace('<', '＜'));
        DrawVoteSeconds();
        // For those with no vote left to cast, such as the answerer or somebody who has just
        // voted. A skipped turn has nothing to count.
        _voteCountView.Owner.Active = phase is PhaseVote or PhaseDisplayResult && !_voteView.Active && !status.IsSkipped;
        if (_voteCountView.Owner.Active)
            _voteCountView.Show(status);
        _goodStamp.Active = phase == PhaseDisplayResult && status.VoteResult;
        _badStamp.Active = phase == PhaseDisplayResult && !status.VoteResult;
        // A failed result has three causes. The skipped turn is tested first, because it has no
        // votes either and would otherwise read as one that nobody voted on.
        _badStampText.Localize(
            status.IsSkipped ? "skipped"
            : status.GoodVoteCount + status.BadVoteCount == 0 ? "no_votes"
            : "failed"
        );
        _gameResult.Active = phase == PhaseDisplayWinner;
    }

    protected override Task PlayAsync(CancellationToken cancel)
    {
        // Takes away the weight, crackers and flowers of the phase before. The microphone is not
        // among them, since Draw hands it out by phase.
        _props.Clear();
        switch (Game.Phase)
        {
            case PhaseGameStart:
                Sounds.PlaySe("se_game_start.mp3");
                return _startRoot.AnnounceAsync(stay: 1.5f, cancel);
            case PhaseChangeAnswer:
                Sounds.PlaySe("se_show_thema.mp3");
                // The delays come from the view that plays the animation, so the sounds stay in
                // step with it if its timing changes.
                Sounds.PlaySe("se_keyboard.mp3", ChangeAnswerView.ShowThemaDelay);
                Sounds.PlaySe("se_show_result.mp3", ChangeAnswerView.ShowStartEffectDelay);
                return _changeAnswerView.PlayAsync(Answerer, Status.Theme.InOwnLanguage(), cancel);
            case PhaseDisplayResult:
                return Task.WhenAll(
                    StampAsync(cancel),
                    Game.IsLastTurn ? Task.CompletedTask : Frame.OfferToOwnerAsync(_nextRoundButton, VoteResultDuration, cancel)
                );
            case PhaseDisplayWinner:
                return AnnounceWinnersAsync(cancel);
            default:
                return Task.CompletedTask;
        }
    }

    private void DrawVoteSeconds() => _voteSeconds.Text = $"{Game.TimerSecond}";

    private void DrawItems()
    {
        _answerIcon.Show(Answerer);
        // With two items needed, one chosen card keeps the title that asks for items and hides the
        // end button; the second card changes both.
        var isComplete = Selection.Length == Status.NeedItemCount;
        _answerViewTitle.Text =
            Game.IsAnswerer ? Text(isComplete ? "your_story" : "your_items")
            : Answerer.Name == "" ? Text("items")
            : Text("items_of", Answerer.Name);
        _voteAhead.Text = Game.IsAnswerer ? "" : Text("vote_ahead", TimerVote);
        _endAnswerButton.Owner.Active = Game.IsAnswerer && isComplete;
        foreach (var (index, item) in _items.Index())
        {
            // The fourth card has no name unless a gift has brought an item, because
            // ElementAtOrDefault gives null beyond the array.
            var isUsed = Selection.Contains(index);
            var name = _answerPanel.Active ? Status.Items?.ElementAtOrDefault(index) : null;
            // No sound in a turn's first second, when the last turn's selection is cleared without anybody cancelling it.
            if (isUsed != item.IsUsing && name is not null && (isUsed || Game.TimerSecond < TimerAnswer))
                Sounds.PlaySe(isUsed ? "se_select_item.mp3" : "se_cancel.mp3");
            // Comes after the sound check, which compares the new state with the one that the card
            // still shows.
            item.Show(name?.InOwnLanguage(), isUsed);
            item.Button.Interactable = Game.IsAnswerer;
        }
    }

    private void Toggle(int index)
    {
        // Flips the clicked index and leaves the others as they are: with [0, 2], a click on 2
        // gives [0], and a click on 1 gives [0, 1, 2] if three are needed. A chosen card can be
        // put back at any time, but a new one needs a free place.
        if (Selection.Contains(index) || Selection.Length < Status.NeedItemCount)
            _selection = [.. Enumerable.Range(0, MaxItemCount).Where(other => Selection.Contains(other) != (other == index))];
        else
            // One of them must be put back first, as the title says.
            foreach (var chosen in Selection)
                _items[chosen].Owner.Punch(ChosenItemPunch, 0.4f);
        // Draws from the local selection at once. The command then carries the whole selection,
        // even if the click changed nothing.
        DrawItems();
        Game.SelectItem(Selection);
    }

    /// <summary>What is still in the comment field belongs to the story, and the others vote on what they have read.</summary>
    private void FinishStory()
    {
        if (App.Scene.Get<ChatUiToolKitLayerView>() is { } chat)
            chat.CommentField.Send();
        Game.EndAnswer();
    }

    private void Vote(bool isGood)
    {
        var status = Status;
        // Gives a name and a used flag for each of the four places, so the log entry has eight
        // item values in every turn. An empty fourth place is logged as an empty name and false.
        var items = Enumerable
            .Range(0, MaxItemCount)
            .SelectMany(index => new object[] { status.Items?.ElementAtOrDefault(index) ?? "", status.UseItem?.Contains(index) == true });
        // Set before Draw runs below, which then closes the vote view and shows the count.
        _hasVoted = true;
        Game.Vote(isGood);
        LogAction([status.Round, Answerer.PumloId, status.Theme, isGood, .. items]);
        Sounds.PlaySe("se_btn_click.mp3");
        Draw();
    }

    private Task StampAsync(CancellationToken cancel)
    {
        Sounds.PlaySe(Status.VoteResult ? "se_vote_good.mp3" : "se_vote_bad.mp3");
        // Not awaited, so the avatars' reactions don't hold up the stamp. An empty list means that
        // nobody has won.
        ReactAsync(Status.VoteResult ? [Answerer.PumloId] : []).Forget();
        if (!Status.VoteResult)
        {
            _props.DropWeightOn(Answerer.PumloId);
            return _badStamp.DropAsync(100, 1, Ease.OutBack, cancel);
        }
        _props.Cheer();
        return Task.WhenAll(_goodStamp.GrowAsync(5, 1, 0.5f, Ease.InCirc, cancel), _goodStamp.FadeAsync(0, 1, 0.5f, cancel));
    }

    private async Task AnnounceWinnersAsync(CancellationToken cancel)
    {
        var winners = Status.GetWinners();
        // Everybody has won, so nobody is crowned. This is also true of a player alone, which is
        // why the solo text is tested before the draw.
        var isDraw = winners.Length == Status.GetMemberCount();
        Sounds.PlaySe("se_game_end.mp3");
        Sounds.PlaySe("se_win.mp3", WinnerDelay);
        foreach (var player in isDraw ? [] : Status.GetPlayers())
            _props.Crown(player.PumloId, winners.Contains(player));
        _resultTitleText.Localize("all_done");
        // The flowers are already on while the title still says that all is done; the names follow
        // together with the delayed winning sound.
        await App.Frame.Delay(WinnerDelay, cancel);
        string?[] heroes = [.. winners.Select(static winner => winner.PumloId)];
        ReactAsync(heroes).Forget();
        _props.Celebrate(heroes, cancel);
        _gameResult.Punch(PartyEffects.WideCardPunch, 0.4f, elasticity: 0.3f);
        _resultTitleText.Text =
            Status.GetMemberCount() == 1 ? Text("solo_points", winners[0].Point)
            : isDraw ? Text("draw")
            : Text("winners", string.Join(Text("and"), winners.Select(winner => Roster[winner.PumloId].Name)));
        // Offered only after a further two seconds, so the winners can be read before the owner
        // starts again.
        await Frame.OfferToOwnerAsync(_replayButton, WinnerDelay, cancel);
    }
}
