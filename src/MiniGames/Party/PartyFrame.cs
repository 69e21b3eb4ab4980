namespace Tesmira.MiniGames;

/// <summary>What all party games show in the same way: the lobby, the countdown, the owner's menu and the rule pages.</summary>
public sealed class PartyFrame : Component
{
    /// <summary>The owner's shorter waits, in seconds, are over before they have read how long these take.</summary>
    private const float MinCountdown = 5;

    /// <summary>For so long, no question about who wants to join covers the winners.</summary>
    private const float FinaleSeconds = 6;

    /// <summary>For so long after that, the question may still be on its way.</summary>
    private const float SecondsToAsk = 2;

    /// <summary>In seconds: 59:59, the maximum that the display can show.</summary>
    private const int MaxCountdown = 3599;

    [Authored]
    private readonly Button _inviteButton;

    [Authored]
    private readonly Button _startButton;

    [Authored]
    private readonly Button _menuButton;

    [Authored]
    private readonly Button _helpButton;

    [Authored]
    private readonly Button _hostMenuCloseButton;

    [Authored]
    private readonly Button _hostMenuHelpButton;

    [Authored]
    private readonly Button _restartButton;

    [Authored]
    private readonly Button _stopButton;

    [Authored]
    private readonly SceneObject _lobby;

    /// <summary>They stay below the rules: whoever has read them can start.</summary>
    [Authored]
    private readonly SceneObject _lobbyButtons;

    [Authored]
    private readonly TextGraphic _lobbyText;

    [Authored]
    private readonly SceneObject _hostMenu;

    [Authored]
    private readonly SceneObject _overlayLayerBackground;

    [Authored]
    private readonly UIPageController _ruleObject;

    [Authored]
    private readonly SceneObject _timerView;

    [Authored]
    private readonly TextGraphic _timerText;

    [Authored]
    private readonly TextGraphic _questionCount;

    [Authored]
    private readonly SceneObject _ownerAway;

    [Authored]
    private readonly SceneObject _playerAway;

    [Authored]
    private readonly TextGraphic _playerAwayText;

    [Authored]
    private readonly SceneObject _ownersMove;

    [Authored]
    private readonly TextGraphic _ownersMoveText;

    [Authored]
    private readonly int _fewestGuests;

    /// <summary>Whether more guests can be invited when there are enough to start.</summary>
    [Authored]
    private readonly bool _invitesUntilFull;

    [Inject]
    private readonly LiveShare _liveShare;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly InterfaceVisibility _interfaceVisibility;

    private Roster _roster = null!;

    /// <inheritdoc cref="PauseRounds"/>
    private double _pauseStart = double.PositiveInfinity;

    public IPartyGame Game { get; private set; } = null!;
    public Observable<Unit> OnClickStop => _stopButton.Clicked;

    public Observable<Unit> OnOpenHelp => _ruleObject.OnOpen;

    /// <summary>A double click starts one match only.</summary>
    public Observable<Unit> OnClickStart => _startButton.Clicked.ThrottleFirst(TimeSpan.FromMilliseconds(400));

    /// <summary>Whether something is being played, decided or announced.</summary>
    public bool IsInRound => !IsInLobby && App.Time.Real < _pauseStart;

    /// <summary>Whether nothing lies over the lobby, and its user has no hands full: what opens by itself would be in their way.</summary>
    public bool IsLobbyFree => IsInLobby && !_lobbyButtons.IsCovered() && !Interruption.HasToWait;

    private bool IsInLobby => Game.Phase == PartyStatus.PhaseBeforeStart;

    public static string FormatTime(int seconds) => $"{Math.Clamp(seconds, 0, MaxCountdown) / 60:D2}:{Math.Clamp(seconds, 0, MaxCountdown) % 60:D2}";

    public void Setup(IPartyGame game, Roster roster)
    {
        Game = game;
        _roster = roster;
        Disposable
            .Combine(
                _inviteButton.Clicked.Subscribe(_ => _liveShare.OpenNoticeFriendsView()),
                OnClickStart.Subscribe(_ => game.Start()),
                _menuButton.Clicked.Subscribe(_ => ShowHostMenu(true)),
                _hostMenuCloseButton.ClickedOrBackKey().Merge(_restartButton.Clicked).Subscribe(_ => ShowHostMenu(false)),
                _restartButton.Clicked.Subscribe(_ => game.Restart()),
                _overlayLayerBackground.On(PointerAction.Click).Subscribe(_ => CloseFront()),
                _helpButton.Clicked.Merge(_hostMenuHelpButton.Clicked).Subscribe(_ => OpenHelp()),
                _ruleObject.OnClose.Subscribe(_ =>
                {
                    _lobby.Active = IsInLobby;
                    _overlayLayerBackground.Active = _hostMenu.Active;
                    _avatarGesture.ShouldUiHidden.Value = false;
                }),
                // In a hurry many clicks miss, and would hide the chat and all buttons.
                _avatarGesture
                    .ScreenTapEvent.Where(_ => !_interfaceVisibility.IsHidden)
                    .Subscribe(_ => _avatarGesture.RequestToggleCancel.OnNext(default)),
                // The rules would cover what the beginning game asks of its players.
                game.Changed.Select(_ => IsInLobby).DistinctUntilChanged().Where(isInLobby => !isInLobby).Subscribe(_ => CloseHelp()),
                game.Ticked.Subscribe(_ => _timerText.Text = FormatTime(game.TimerSecond)),
                game.Party.Match.Match.Subscribe(_ => DrawWhoIsAway())
            )
            .AddTo(this);
    }

    public void OpenHelp(bool background = true)
    {
        _overlayLayerBackground.Active = background;
        MakeRoom();
        _ruleObject.Open();
        _lobby.Active = false;
    }

    /// <summary>Hides the live's title, chat and buttons, except in a wide window, where the game's panels stand beside them.</summary>
    public void MakeRoom() => _avatarGesture.ShouldUiHidden.Value = App.Screen.Width <= App.Screen.Height;

    /// <summary>
    /// After a while, gives the owner the button that goes on, and tells everybody else whom they wait for. Until it is cancelled. The owner reads how
    /// long that takes.
    /// </summary>
    /// <param name="haveAllMoved">Null after a round. During one, the others read nothing before that: they would stop writing or choosing.</param>
    public async Task OfferToOwnerAsync(Button button, float delay, CancellationToken cancel, Func<bool>? haveAllMoved = null)
    {
        if (haveAllMoved is null)
            PauseRounds(cancel, delay);
        if (Game.Party.IsOwner && delay >= MinCountdown)
            await CountDownAsync("party_go_on_in", delay, cancel);
        else
            await App.Frame.Delay(delay, cancel, Clock.Real);
        if (Game.IsOver)
            // A hasty owner would play again without those who wait to join.
            await App.Frame.Until(() => _liveService.CollabRequests.Value.Count == 0 || App.Time.Real > _pauseStart + SecondsToAsk, cancel);
        if (haveAllMoved is not null && !Game.Party.IsOwner)
            await Game.Changed.Prepend(Unit.Default).FirstAsync(_ => haveAllMoved(), cancel);
        _ownersMoveText.LocalizeFormatted("party_owners_move", _roster[Game.Party.Owner].Name);
        // It may come where the owner is about to vote. A vote beside it counts.
        if (Game.Party.IsOwner)
            App.Ui.GuardFirstMoment(awaitsPause: false, over: button.Owner);
        var offer = Game.Party.IsOwner ? button.Owner : _ownersMove;
        cancel.Register(offer.ShowUntilDisposed().Dispose);
    }

    /// <summary>After a while, everybody only looks at a result until it is cancelled, and the owner can answer who wants to join.</summary>
    public void PauseRounds(CancellationToken cancel, float delay = 0)
    {
        _pauseStart = Math.Min(_pauseStart, App.Time.Real + Math.Max(delay, Game.IsOver ? FinaleSeconds : 0));
        cancel.Register(() => _pauseStart = double.PositiveInfinity);
    }

    /// <summary>Lets everybody look at the result, and tells them when they can play again.</summary>
    public Task CountDownToReplayAsync(float seconds, CancellationToken cancel)
    {
        PauseRounds(cancel);
        return CountDownAsync(Game.Party.IsOwner ? "party_owner_replay_in" : "party_replay_in", seconds, cancel);
    }

    /// <summary>By the wall clock, which is the same on all devices: the clock of a slow one lags behind.</summary>
    private async Task CountDownAsync(string label, float seconds, CancellationToken cancel)
    {
        using var note = _ownersMove.ShowUntilDisposed();
        var end = App.Time.Real + seconds;
        while (App.Time.Real < end)
        {
            _ownersMoveText.LocalizeFormatted(label, Math.Ceiling(end - App.Time.Real));
            await App.Frame.Delay(1, cancel, Clock.Real);
        }
    }

    /// <param name="question">Counted from 1; 0 for a game without questions.</param>
    public void ShowTimer(bool isShown, int question = 0, int questions = 0)
    {
        _timerView.Active = isShown;
        _timerText.Text = FormatTime(Game.TimerSecond);
        _questionCount.Owner.Parent!.Active = question > 0;
        _questionCount.LocalizeFormatted("party_question", question, questions);
    }

    public void Draw()
    {
        var isOwner = Game.Party.IsOwner;
        var guests = Game.Party.OnStage.Count - 1;
        _menuButton.Owner.Active = isOwner;
        _helpButton.Owner.Active = !isOwner;
        // Hidden while the rules are open, which wouldn't cover it completely.
        _lobby.Active = IsInLobby && !_ruleObject.Owner.Active;
        _lobbyButtons.Active = IsInLobby;
        _startButton.Owner.Active = isOwner && guests >= _fewestGuests;
        _inviteButton.Owner.Active = isOwner && guests < (_invitesUntilFull ? MultiGameUtil.MaxMemberNum - 1 : _fewestGuests);
        if (guests < _fewestGuests)
            _lobbyText.LocalizeFormatted("party_need_guests", _fewestGuests - guests);
        else if (isOwner)
            _lobbyText.Localize("goal");
        else
            _lobbyText.LocalizeFormatted("party_wait_host", _roster[Game.Party.Owner].Name);
        DrawWhoIsAway();
    }

    private void CloseHelp()
    {
        if (_ruleObject.Owner.Active)
            _ruleObject.Close();
    }

    /// <summary>For a tap beside it. The owner's menu stays open behind the rules.</summary>
    private void CloseFront()
    {
        if (_ruleObject.Owner.Active)
            CloseHelp();
        else
            ShowHostMenu(false);
    }

    private void DrawWhoIsAway()
    {
        var turn = Game.TurnOf;
        // Without a match, nobody can tell who is away.
        var owner = Game.Party.Match.GetOwner();
        _ownerAway.Active = owner is { IsConnected: false };
        _playerAway.Active = owner is { IsConnected: true } && turn is not null && turn != Game.Party.Self && !Game.Party.IsPresent(turn);
        if (_playerAway.Active)
            _playerAwayText.LocalizeFormatted(Game.Party.OnStage.Contains(turn) ? "party_player_away" : "party_player_left", _roster[turn].Name);
    }

    protected override void OnDestroy()
    {
        if (_ruleObject.Owner.Active)
            _avatarGesture.ShouldUiHidden.Value = false;
    }

    /// <summary>Rules that have opened by themselves would hide the menu.</summary>
    private void ShowHostMenu(bool isShown)
    {
        CloseHelp();
        _hostMenu.Active = isShown;
        _overlayLayerBackground.Active = isShown;
    }
}
