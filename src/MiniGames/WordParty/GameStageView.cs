/*
 * Shows one round of the word game and turns the user's taps and typing into calls of GameRules.
 * Draw sets the visible parts from the game's status, the field's draft and _openPhase, so it can
 * be repeated at any time. PlayAsync takes the view through one phase: it closes the last one,
 * shows the banner, sets _openPhase, draws again and then offers the owner the button that ends
 * the phase. Until _openPhase matches the game's phase, the field, the word list and the result
 * stay hidden; the vote alone doesn't wait for it. Words, votes and the end of a phase go to
 * Game.EntryWord, Game.Vote and Game.Close, which decide whether they count.
 */
using static Tesmira.MiniGames.RazivodiZuraDuvuva.Status;

namespace Tesmira.MiniGames.RazivodiZuraDuvuva;

/// <summary>The words stay secret until the discussion begins.</summary>
public sealed class GameStageView : PartyStageView<GameRules>
{
    private const int GiftIdMiniCrown = 42;
    private const float WordInputWaitSeconds = 20;
    private const float OwnersWaitSeconds = 10;
    private const float JingleVolume = 0.3f;
    private const float ClickVolume = 0.4f;
    /// <summary>
    /// The two lists cap differently: 120 votes are "99" in the vote and "99+" in the ranking,
    /// where exactly 99 is still "99".
    /// </summary>
    private const int MaxShownCount = 99;

    [Authored]
    private readonly Button _closeStateButton;

    [Authored]
    private readonly Button _shareButton;

    [Authored]
    private readonly SceneObject _banner;

    [Authored]
    private readonly SceneObject _themeRoot;

    [Authored]
    private readonly SceneObject _entryWordObject;

    [Authored]
    private readonly SceneObject _wordList;

    [Authored]
    private readonly SceneObject _voterIcons;

    [Authored]
    private readonly SceneObject _tie;

    [Authored]
    private readonly TextGraphic _bannerText;

    [Authored]
    private readonly TextGraphic _themeText;

    [Authored]
    private readonly TextGraphic _hintText;

    [Authored]
    private readonly SceneObject _rankingTheme;

    [Authored]
    private readonly TextGraphic _rankingThemeText;

    [Authored]
    private readonly TextGraphic _closeStateLabel;

    [Authored]
    private readonly TextGraphic _ownWord;

    [Authored]
    private readonly InputField _wordInputField;

    [Authored("Row")]
    private readonly List<WordRow> _rows = [];

    [Authored("Voter")]
    private readonly List<PlayerIcon> _voters = [];

    [Authored]
    private readonly GiftProps _props;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly ScreenshotService _screenshotService;

    [Inject]
    private readonly LiveService _liveService;

    /// <summary>The phase whose banner has gone.</summary>
    private int _openPhase;

    /// <summary>
    /// What this user still has to do. It is null during the entry's banner as well, because Draw
    /// keeps the entry object inactive until then.
    /// </summary>
    public override SceneObject? Move =>
        _entryWordObject.Active && Game.OwnWord == "" ? _entryWordObject
        : Game.Phase == Vote && !Game.HasVoted && Game.CanVote ? _wordList
        : null;

    private Status Status => Game.NowStatus;

    /// <summary>In the language of the game's texts.</summary>
    private static int WordLimit => GameLocalizer.GetLanguageString() == "ja" ? GameRules.MaxWordLength : GameRules.MaxLatinWordLength;

    /// <summary>Those whom the game waits for.</summary>
    private IEnumerable<GameMember> PresentPlayers => Status.Table.Where(entry => Party.IsPresent(entry.Key)).Select(static entry => entry.Value);

    /// <summary>Whether this player has no word yet, or is changing it.</summary>
    private bool IsWordOpen => _entryWordObject.Active && (Game.OwnWord == "" || (Draft != "" && Draft != Game.OwnWord));

    /// <summary>Whether the writer can go on: nothing lies over the field, and they do nothing else.</summary>
    private bool IsFieldFree =>
        (App.Ui.Focus == null || App.Scene.GetAll<CommentField>().Any(static comments => comments.IsBetweenComments))
        && App.Input.Touches.Count == 0
        && !_wordInputField.Owner.IsCovered();

    /// <summary>
    /// Trimmed as GameRules trims the word it sends. Otherwise a trailing space would make the
    /// draft differ from OwnWord, and the word would seem to be still open.
    /// </summary>
    private string Draft => _wordInputField.Text.Trim();

    private string OneLineTheme => Game.Themes.GetOneLineFullString(Status.Theme);

    protected override void Bind()
    {
        // A second tap within 1.5 seconds is dropped, for the click sound as well as for the
        // screenshot, since both subscribe to this stream.
        var share = _shareButton.Clicked.ThrottleFirst(TimeSpan.FromMilliseconds(1500));
        // The close button passes _openPhase, the phase the user was looking at, and not the
        // current one. If the game has moved on to the vote (3) while the discussion (2) is still
        // on screen, Close(2) does nothing instead of ending the vote.
        Disposable
            .Combine(
                Observable.Merge(Frame.OnClickStart, _closeStateButton.Clicked, share).Subscribe(_ => Click()),
                _closeStateButton.Clicked.Subscribe(_ => Game.Close(_openPhase)),
                share.Subscribe(_ => ShareAsync().Forget()),
                _wordInputField.Owner.Watch(PointerAction.Click).Subscribe(_ => Frame.MakeRoom()),
                _wordInputField.Changed.Subscribe(_ => DrawOwnWord()),
                _wordInputField.Ended.Subscribe(_ => LeaveWord()),
                App.Frame.Watch(() => IsWordOpen && IsFieldFree).Where(static isFree => isFree).Subscribe(_ => FocusWord()),
                _rows.Select(static row => row.Choice.Chosen).Merge().Subscribe(VoteFor)
            )
            .AddTo(this);
        // 10 letters in Japanese, 20 in other languages. The owner's side shortens words to 20
        // whatever the language, so the limit of 10 is kept only here.
        _wordInputField.Limit = WordLimit;
        _wordInputField.Placeholder!.Owner.Require<TextGraphic>().LocalizeFormatted("input_hint", WordLimit);
    }

    protected override void Draw()
    {
        var phase = Game.Phase;
        // The vote has no banner and is open at once. When the discussion starts, Phase is 2 while
        // _openPhase isn't yet, so the words wait for the banner.
        var isOpen = phase != PartyStatus.PhaseBeforeStart && (phase == _openPhase || phase == Vote);
        Frame.ShowTimer(phase is EntryWord or Debate or Vote);
        // In the entry the theme is still news and waits for the banner; later everybody knows it,
        // and it stays visible throughout.
        _themeRoot.Active = phase is Debate or Vote || (phase == EntryWord && isOpen);
        _rankingTheme.Active = phase == Ranking;
        _themeText.Text = Game.Themes.GetLineBreakString(Status.Theme);
        _rankingThemeText.Text = OneLineTheme;
        // Both counts leave out players who aren't present, so somebody who has left doesn't hold
        // up the hint. With two of three votes in, a user who has voted reads "vote_wait"; with
        // all three, the last arm applies.
        var done = PresentPlayers.Count(HasMoved);
        var players = PresentPlayers.Count();
        _hintText.Text = Text(
            phase switch
            {
                EntryWord when done == players => "entry_done",
                EntryWord => Game.IsViewer || Game.OwnWord != "" ? "entry_wait" : "entry_now",
                Debate => Party.IsOwner ? "debate_now" : "debate_guest",
                _ when !Game.HasVoted && Game.CanVote => "vote_now",
                // An owner who is alone with their word cannot vote, and waits for the viewers.
                _ when done < players => players == 1 ? "vote_viewers" : "vote_wait",
                _ => _closeStateButton.Owner.Active ? "vote_close" : "vote_done",
            },
            done,
            players,
            Roster[Party.Owner].Name
        );
        // IsWordOpen and Move read this flag, so hiding the field also stops it from taking the
        // focus back.
        _entryWordObject.Active = isOpen && phase == EntryWord && !Game.IsViewer;
        DrawOwnWord();
        _closeStateLabel.Localize($"close_{Status.StateName}");
        _wordList.Active = isOpen && phase > EntryWord;
        // One winner shows the voters' icons, several show the tie. Neither appears if there is no
        // winner, which happens when the only ranked word has no votes.
        var winners = phase == Ranking ? Status.GetWinners().Length : 0;
        _voterIcons.Active = isOpen && winners == 1;
        _tie.Active = isOpen && winners > 1;
        _shareButton.Owner.Active = isOpen && phase == Ranking;
        if (phase == Ranking)
            DrawRanking();
        else
            DrawWords();
    }

    protected override async Task PlayAsync(CancellationToken cancel)
    {
        var phase = Game.Phase;
        // Closes the view before anything is awaited, so that a Draw during the banner can't
        // reveal the new phase.
        _openPhase = 0;
        EmptyWordField();
        _props.RemoveAll();
        if (phase == PartyStatus.PhaseBeforeStart)
            return;
        if (phase == EntryWord && !Game.IsViewer)
            LogThemeInfo();
        // GameRules delays the countdown by the same IntroSeconds, which are 0 for the vote.
        if (phase != Vote)
            await IntroduceAsync(phase, cancel);
        _openPhase = phase;
        // Only now does isOpen hold for a phase with a banner. This call also activates the entry
        // object, which the next condition reads.
        Draw();
        // Or the secret would become a comment.
        if (_entryWordObject.Active && App.Ui.EditedField is { Text: "", HasDraft: false })
            App.Ui.Focus = null;
        if (phase == Ranking)
            Celebrate(cancel);
        else if (phase != Vote)
            Sounds.PlayJingle(phase == EntryWord ? "Jingle2_show_theme.wav" : "Jingle3_show_entry_word.wav", JingleVolume);
        // In the entry and the vote the condition holds once all present players have moved, and
        // also if none is present. In the discussion it never holds, since nothing there can be
        // counted as done; the ranking passes no condition.
        await Frame.OfferToOwnerAsync(
            _closeStateButton,
            phase == EntryWord ? WordInputWaitSeconds : OwnersWaitSeconds,
            cancel,
            phase == Ranking ? null : () => phase != Debate && PresentPlayers.All(HasMoved)
        );
        // The vote's hint depends on whether the close button is active, so it is drawn again
        // after the offer.
        Draw();
    }

    /// <summary>Whether this player has voted or, before the vote, has a word.</summary>
    private bool HasMoved(GameMember member) => !string.IsNullOrEmpty(Game.Phase == Vote ? member.VoteTo : member.EntryWord);

    private void DrawWords()
    {
        // Buttons and counts exclude each other: a user sees the votes so far only after their own
        // has been cast.
        var isCounted = Game.HasVoted;
        foreach (var (index, row) in _rows.Index())
        {
            var id = Party.OnStage.ElementAtOrDefault(index) ?? "";
            // The status already carries the words during the entry, so they are held back here.
            // Null also stands for an empty place or somebody on stage who isn't in this round,
            // and the row then shows no player.
            var word = Game.Phase > EntryWord ? Status.Table.GetValueOrDefault(id)?.EntryWord : null;
            var canVote = Game.Phase == Vote && !isCounted && id != Party.Self;
            row.Show(
                Roster[id],
                word,
                Roster[id].Name,
                canVote ? Text("vote") : null,
                isCounted ? $"{Math.Min(Status.CountVotes(id), MaxShownCount)}" : "",
                isLow: Game.IsDiscussion
            );
        }
    }

    private void DrawRanking()
    {
        var ranking = Status.GetRanking();
        // The votes of all ranked words, against which each row's place is worked out. Words
        // withdrawn at the end of the vote are null and not in the ranking.
        int[] all = [.. ranking.Select(Status.CountVotes)];
        foreach (var (index, row) in _rows.Index())
        {
            var id = ranking.ElementAtOrDefault(index) ?? "";
            var votes = Status.CountVotes(id);
            var count = Text("votes", votes > MaxShownCount ? $"{MaxShownCount}+" : $"{votes}");
            row.Show(
                Roster[id],
                Status.Table.GetValueOrDefault(id)?.EntryWord,
                Text("word_of", Roster[id].Name).Shorten(index == 0 ? 15 : 11),
                count: count,
                place: Finale.PlaceOf(votes, all)
            );
        }
        // Players come first, then viewers, of whom the status keeps at most nine: a word with 12
        // viewers' votes has 9 of them here. A tie leaves the list empty, which clears the icons.
        string[] voters = Status.GetWinners() is [var top] ? [.. Status.GetVotersFor(top), .. Status.Table[top].VoteViewers] : [];
        foreach (var (index, icon) in _voters.Index())
            icon.Show(index < voters.Length ? Roster[voters[index]] : null);
    }

    private async Task IntroduceAsync(int phase, CancellationToken cancel)
    {
        Sounds.PlayJingle(
            phase switch
            {
                EntryWord => "Jingle1_start.wav",
                Debate => "SE7_start_debate.wav",
                _ => "Jingle4_show_result.wav",
            },
            JingleVolume
        );
        _bannerText.Localize($"banner_{Status.StateName}");
        // Started before the animations and awaited after them, so the banner phase lasts at least
        // IntroSeconds even if they end sooner.
        var introEnd = App.Frame.Delay(GameRules.IntroSeconds(phase), cancel);
        if (phase == EntryWord)
        {
            await App.Frame.Delay(1, cancel);
            await Task.WhenAll(_banner.GrowAsync(4, 1, 0.5f, Ease.Default, Lifetime), _banner.FlashAsync(0, 3.5f, 0.5f, cancel));
        }
        else
        {
            // 1.5 seconds for the discussion (3 - 1.5) and 2.5 for the ranking (4 - 1.5). A phase
            // with an intro of 1.5 seconds or less would get no time to fall.
            var fall = GameRules.IntroSeconds(phase) - 1.5f;
            await Task.WhenAll(_banner.DropAsync(812, fall, Ease.OutExpo, cancel), _banner.FlashAsync(0, fall + 0.5f, 1, cancel));
        }
        await introEnd;
    }

    private void Celebrate(CancellationToken cancel)
    {
        Sounds.PlayJingle("Jingle5_result_announcement.wav", JingleVolume);
        Sounds.PlayJingle("Jingle6_decide.wav", JingleVolume);
        var winners = Status.GetWinners();
        // Only a sole winner wears the crown; in a tie nobody does. The next PlayAsync takes it
        // off with RemoveAll.
        if (winners is [var winner])
            _props.Wear(GiftIdMiniCrown, winner, "ACC_CenterEye");
        ReactAsync(winners).Forget();
        _props.Celebrate(winners, cancel);
    }

    private void Click() => Sounds.MixSe("click.wav", ClickVolume);

    /// <summary>When no further letter fits, says so: the field would seem to be stuck.</summary>
    private void DrawOwnWord()
    {
        // Checked before the own word, so at the limit the hint replaces it until the draft gets
        // shorter or is finished.
        var isFull = _wordInputField.HasDraft && _wordInputField.Text.Length >= WordLimit;
        _ownWord.Text =
            isFull ? Text("input_hint", WordLimit)
            : Game.OwnWord == "" ? Text("no_word_yet")
            : Text("your_word", Game.OwnWord);
    }

    private void FocusWord()
    {
        if (Draft == "")
            _wordInputField.AutoFocus();
        else
            _wordInputField.GoOn();
    }

    /// <summary>
    /// Whoever leaves the field has finished their word. A tap on a button, or on anything else but another field, only interrupts them, as does a window
    /// that comes by itself: they go on when the field is free again.
    /// </summary>
    private void LeaveWord()
    {
        _avatarGesture.ShouldUiHidden.Value = false;
        var tapped = App.Ui.ClickTarget;
        // Without a tapped target, or with another field tapped, the word is sent. After a tap on
        // a button the draft stays unsent and differs from OwnWord, so IsWordOpen holds and the
        // field gets the focus back once it is free.
        if ((tapped == null || tapped.Get<InputField>() != null) && !_wordInputField.Owner.IsCovered())
            Game.EntryWord(Draft);
        DrawOwnWord();
    }

    /// <summary>At the end of the phase, what everybody has in their field counts.</summary>
    private void EmptyWordField()
    {
        // Must come before the text is cleared. GameRules ignores an empty or unchanged word and
        // takes new ones only in the entry and the discussion, so the call has no effect in other
        // phases.
        Game.EntryWord(Draft);
        _wordInputField.Text = "";
    }

    private void VoteFor(string author)
    {
        // Pads the table to MaxMemberNum pairs of id and word, so that each log entry has the same
        // number of values. Places beyond the table yield a default entry with a null key, hence
        // the empty strings.
        var words = Enumerable
            .Range(0, MultiGameUtil.MaxMemberNum)
            .Select(Status.Table.ElementAtOrDefault)
            .SelectMany(static entry => new[] { entry.Key ?? "", entry.Value?.EntryWord ?? "" });
        Game.Vote(author);
        LogAction([1, author, OneLineTheme, .. words]);
        Click();
    }

    /// <summary>Logs the theme, so that the owner's can be compared with the one that guests have received.</summary>
    private void LogThemeInfo()
    {
        var theme = Status.Theme;
        // The owner draws the theme and receives none, which -1 and -1 mark; a guest logs the same
        // ids in both pairs.
        var received = Party.IsOwner ? new Theme(-1, -1) : Status.Theme;
        var endpoint = string.Concat(LiveGame.WebSocketEndpoint.TakeLast(5));
        LogAction(
            1,
            "theme_match_log",
            theme.GenreId,
            theme.KeywordId,
            OneLineTheme,
            Status.StateName,
            Party.Owner,
            received.GenreId,
            received.KeywordId,
            endpoint
        );
    }

    private Task ShareAsync()
    {
        // The owner shares a different address from everybody else. Without share data it is null,
        // and the text simply ends after the tags.
        var address = Party.IsOwner ? _liveService.Share.Value?.ScreenshotBroadcasterShareURL : _liveService.Share.Value?.ScreenshotViewerShareURL;
        return _screenshotService.TakeScreenshotAsync($"#{Game.Themes.GetStringToShare(Status.Theme)} #TESMIRA #rezazavi {address}", Lifetime);
    }
}
