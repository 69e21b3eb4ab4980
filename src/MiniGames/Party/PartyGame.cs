namespace Tesmira.MiniGames;

/// <summary>What the screens of all party games need of their rules.</summary>
public interface IPartyGame : IDisposable
{
    Party Party { get; }
    int Phase { get; }
    int TimerSecond { get; }

    /// <summary>Whether everything is decided and stored.</summary>
    bool IsOver { get; }

    /// <summary>The player that everybody is waiting for; null if the game isn't waiting for a single player.</summary>
    string? TurnOf { get; }

    /// <summary>The player whose words the others play with, until the next one's turn; null if everybody just talks.</summary>
    string? Speaker { get; }

    /// <summary>Whether everybody talks, and nothing else is to be done.</summary>
    bool IsDiscussion { get; }

    /// <summary>Emits when there is a new status, or when more than its countdown has changed.</summary>
    Observable<Unit> Changed { get; }
    Observable<Unit> Ticked { get; }

    void Connect(string url);

    void Start();

    void Restart();
}

/// <summary>
/// A game on one device, without its screen. The owner's device keeps the status, receives all commands, runs the timers and sends
/// the status as the phase; the others follow it. A game adds its rules: how it begins, what follows each phase, what a command does.
/// </summary>
public abstract class PartyGame<TStatus, TCommand>(Party party) : IPartyGame
    where TStatus : PartyStatus, new()
    where TCommand : class
{
    public const float SendPhaseInterval = 2;

    /// <summary>How long a command waits after a reconnection, and how long a move counts as under way.</summary>
    public const float ResendDelay = 5;
    private const float RestoreDelay = 5;

    private readonly Subject<Unit> _changed = new();
    private readonly Subject<Unit> _ticked = new();
    private readonly CompositeDisposable _subscriptions = [];
    private readonly CompositeDisposable _phaseTimers = [];

    /// <summary>Set while the relay lacks the match.</summary>
    private readonly SerialDisposable _restoreTimeout = new();
    private IDisposable? _matchWait;
    private TCommand? _commandForResending;
    private double _commandSentAt;
    private int _ownersPhase;

    /// <summary>Whether this program has run the game. Then its own status is newer than the relay's, even if the game is over.</summary>
    private bool _hasRunGame;

    public Party Party => party;
    public TStatus NowStatus { get; protected set; } = new();
    public int Phase => NowStatus.Phase;
    public int TimerSecond => NowStatus.TimerSecond;
    public virtual string? TurnOf => null;
    public virtual string? Speaker => null;
    public virtual bool IsDiscussion => false;
    public Observable<Unit> Changed => _changed;
    public Observable<Unit> Ticked => _ticked;

    public abstract bool IsOver { get; }

    /// <summary>Whether the status is sent again every two seconds in this phase.</summary>
    protected abstract bool RepeatsPhase { get; }

    protected virtual bool CountsDown => RepeatsPhase;

    protected virtual int EndOfCountdown => 0;

    private bool IsOwnerConnected => party.Match.GetConnectionStatus(party.Owner);

    public virtual void Connect(string url)
    {
        party.Match.Setup();
        Keep(party.Client.OnReceiveMessage.Subscribe(Receive));
        Keep(party.Match.OnMemberConnected.Where(members => members.Any(member => member.PumloId == party.Owner)).Subscribe(_ => ResendLater()));
        Keep(
            party.Match.OnMatchEnd.Where(_ => !party.IsOwner && Phase != PartyStatus.PhaseBeforeStart).Subscribe(_ => ReturnToLobbyUnlessRestored())
        );
        Keep(party.Match.OnMemberDisconnected.AsUnitObservable().Merge(party.Players.Skip(1).AsUnitObservable()).Subscribe(_ => OnPresenceChanged()));
        Keep(party.Match.OnMemberConnected.Subscribe(_ => Redraw()));
        Keep(party.Match.Match.WhereNotNull().Subscribe(_ => _restoreTimeout.Disposable = null));
        Keep(_restoreTimeout);
        Every(1, CountDown);
        Every(SendPhaseInterval, RepeatPhase);
        // Last: the relay answers at once, with the match and the state that the subscriptions above wait for.
        party.Client.Connect(url);
    }

    /// <summary>The owner begins a new match with the guests who are on stage now.</summary>
    public void Start()
    {
        if (!party.IsOwner)
            return;
        var former = party.Match.Match.CurrentValue?.Id;
        Reset();
        party.Match.Begin(party.Owner, [.. party.OnStage.Skip(1)]);
        // Until the relay has made the new match, the former one is still the current one.
        _matchWait = party
            .Match.Match.WhereNotNull()
            .Where(match => match.Id != former && match.Status != SystemMatchUpdateStatus.MatchEnd)
            .Take(1)
            .Subscribe(match =>
            {
                _matchWait = null;
                NowStatus.UpdateMembers(match);
                Begin();
            });
    }

    /// <summary>What the host menu's restart does.</summary>
    public virtual void Restart() => Reset();

    public void Dispose()
    {
        _matchWait?.Dispose();
        _subscriptions.Dispose();
        _phaseTimers.Dispose();
        party.Match.End();
        party.Match.Dispose();
        party.Client.Close();
    }

    /// <summary>Must enter the first phase. Called when the match has been created and the new status has its players.</summary>
    protected abstract void Begin();

    /// <summary>Identifies the round, if rounds have the same phases: a move made in one must not count in the next.</summary>
    protected virtual object? RoundOf(TStatus status) => null;

    /// <summary>Sets the timers of the current phase; also when the owner has come back in the middle of it.</summary>
    protected virtual void Continue() { }

    /// <summary>On the owner's device only. <paramref name="sender"/> is the user who really sent it.</summary>
    protected abstract void TreatInput(TCommand command, string sender);

    /// <summary>On the owner's device, when the countdown has reached 0.</summary>
    protected virtual void TimeOver() { }

    /// <summary>On the owner's device, when a player has lost the connection or the guests have changed.</summary>
    protected virtual void CheckMemberConnection() { }

    /// <summary>Starts a phase, and cancels the timers of the previous one.</summary>
    protected void Enter(int phase)
    {
        _hasRunGame = true;
        NowStatus.Phase = phase;
        _phaseTimers.Clear();
        Publish();
        Continue();
    }

    protected void Enter(int phase, int countdown)
    {
        NowStatus.TimerSecond = countdown;
        Enter(phase);
    }

    /// <summary>Runs unless the phase has changed by then.</summary>
    protected void After(float seconds, Action step) => Observable.Timer(TimeSpan.FromSeconds(seconds)).Subscribe(_ => step()).AddTo(_phaseTimers);

    /// <summary>Ends the turn of a player who is away now, and still is after this many seconds of this phase.</summary>
    protected void EndTurnIfAbsent(string? pumloId, float seconds, Action endTurn)
    {
        if (!party.IsPresent(pumloId))
            After(
                seconds,
                () =>
                {
                    if (!party.IsPresent(pumloId))
                        endTurn();
                }
            );
    }

    protected void Every(float seconds, Action step) => Keep(Observable.Interval(TimeSpan.FromSeconds(seconds)).Subscribe(_ => step()));

    protected void Keep(IDisposable subscription) => _subscriptions.Add(subscription);

    protected void Publish()
    {
        Redraw();
        SendPhase();
    }

    protected void Redraw() => _changed.OnNext(default);

    protected virtual void SendPhase() => party.Client.SendGameMessage(GameMessageType.Phase, NowStatus);

    /// <summary>Back to the lobby with a fresh status.</summary>
    protected void Reset()
    {
        if (!party.IsOwner)
            return;
        _matchWait?.Dispose();
        _matchWait = null;
        NowStatus = new();
        EndMatch();
    }

    /// <summary>Back to the lobby; the status keeps its points.</summary>
    protected void EndMatch()
    {
        // The status goes first: a match that ends without one tells the others that the owner has left, and they drop the points.
        Enter(PartyStatus.PhaseBeforeStart);
        party.Match.End();
    }

    /// <summary>Sends this user's move. While the owner or the connection is missing, a player's latest move waits; a viewer's is lost.</summary>
    protected void SendCommand(TCommand command)
    {
        _commandSentAt = App.Time.Now;
        if (party.IsOwner)
        {
            TreatInput(command, party.Self);
            return;
        }
        var mustWait = party.Match.IsMember(party.Self) && !(IsOwnerConnected && party.Client.CanSend);
        _commandForResending = mustWait ? command : null;
        if (!mustWait)
            party.Client.SendGameMessage(GameMessageType.Command, command);
    }

    protected TStatus CopyStatus() => MultiGameUtil.FromJson<TStatus>(MultiGameUtil.ToJson(NowStatus))!;

    private void Receive(MultiGameMessage message)
    {
        if (MultiGameUtil.ExtractGamePhase<TStatus>(message) is { } status)
        {
            if (party.IsOwner)
                ReconnectOwner(status);
            else
                TreatStatusFromOwner(status);
        }
        else if (!party.IsOwner && message.System?.ConnectionResult is { } connection)
        {
            ResendLater();
            if (connection.Role == "")
                ReturnToLobbyUnlessRestored();
        }
        else if (party.IsOwner && message.System?.ConnectionResult is { Role: "" })
            RestoreMatch();
        else if (party.IsOwner && message.Sender is { } sender && MultiGameUtil.ExtractGameCommand<TCommand>(message) is { } command)
            TreatInput(command, sender);
    }

    /// <summary>On connecting, an owner receives their own last phase from the relay. If the program has kept running, its status is newer.</summary>
    private void ReconnectOwner(TStatus last)
    {
        if (Phase != PartyStatus.PhaseBeforeStart)
            Publish();
        else if (_matchWait is not null)
            // The relay still has the former match: it has heard neither of its end nor of the new one.
            Start();
        else if (_hasRunGame)
            EndMatch();
        else if (last.Phase != PartyStatus.PhaseBeforeStart)
        {
            NowStatus = last;
            Enter(last.Phase);
        }
    }

    /// <summary>The relay has no match: the request came before the connection, or the relay is a new one.</summary>
    private void RestoreMatch()
    {
        if (_matchWait is not null)
            party.Match.Begin(party.Owner, [.. party.OnStage.Skip(1)]);
        else if (Phase != PartyStatus.PhaseBeforeStart)
        {
            SendPhase();
            // Waits until the players have connected to a new relay: its match would count them as gone, and votes would end without them.
            Keep(Observable.Timer(TimeSpan.FromSeconds(RestoreDelay)).Subscribe(_ => RepeatMatch()));
        }
    }

    private void RepeatMatch()
    {
        if (Phase == PartyStatus.PhaseBeforeStart || _matchWait is not null)
            return;
        party.Match.Begin(party.Owner, [.. NowStatus.GetPlayerIds().Skip(1)]);
        SendPhase();
    }

    /// <summary>The owner has left the match in the middle, without a last status, and will be in the lobby when they return.</summary>
    private void ReturnToLobby()
    {
        NowStatus = new();
        _ownersPhase = PartyStatus.PhaseBeforeStart;
        _commandForResending = null;
        Redraw();
    }

    /// <summary>
    /// Returns to the lobby if the relay has no match and the owner doesn't restore it in time: then they have left it. Most often they have ended the
    /// game, maybe for another one, and the servers tell so within the wait. Each status from the owner restarts it.
    /// </summary>
    private void ReturnToLobbyUnlessRestored() =>
        _restoreTimeout.Disposable = Observable
            .Timer(TimeSpan.FromSeconds(2 * RestoreDelay))
            .Where(_ => Phase != PartyStatus.PhaseBeforeStart)
            .Subscribe(_ =>
            {
                _restoreTimeout.Disposable = null;
                party.Match.End();
                ReturnToLobby();
            });

    /// <summary>Skips a status that lacks this player's last move, as it would undo it. After a time, the move counts as lost.</summary>
    private void TreatStatusFromOwner(TStatus status)
    {
        if (_restoreTimeout.Disposable is not null)
            ReturnToLobbyUnlessRestored();
        var isNewRound = status.Phase != _ownersPhase || !Equals(RoundOf(status), RoundOf(NowStatus));
        var isMovePending = _commandForResending is not null || App.Time.Now < _commandSentAt + ResendDelay;
        if (status.Phase == PartyStatus.PhaseBeforeStart)
            status.ResetCommandIndexMembers();
        else if (!isNewRound && isMovePending && status.GetEvaluatedCommandIndex(party.Self) < NowStatus.GetEvaluatedCommandIndex(party.Self))
            return;
        if (isNewRound)
            _commandForResending = null;
        NowStatus = status;
        _ownersPhase = status.Phase;
        Redraw();
    }

    private void ResendLater() =>
        Keep(
            Observable
                .Timer(TimeSpan.FromSeconds(ResendDelay))
                .Subscribe(_ =>
                {
                    var waiting = _commandForResending;
                    _commandForResending = null;
                    if (waiting is not null)
                        SendCommand(waiting);
                })
        );

    private void OnPresenceChanged()
    {
        Redraw();
        if (party.IsOwner && Phase != PartyStatus.PhaseBeforeStart)
            CheckMemberConnection();
    }

    private void RepeatPhase()
    {
        if (party.IsOwner && RepeatsPhase)
            SendPhase();
    }

    private void CountDown()
    {
        if (!CountsDown || !IsOwnerConnected)
            return;
        NowStatus.TimerSecond = Math.Max(TimerSecond - 1, EndOfCountdown);
        _ticked.OnNext(default);
        if (TimerSecond == EndOfCountdown && party.IsOwner && CountsDown)
            TimeOver();
    }
}
