using System.Text.Json;

namespace Tesmira.Features;

/// <summary>
/// The transport of a game's synchronized data: named actions, as messages of the type Command or Snack, and the owner's phase, which
/// consists of named blocks. Outside a world it also starts the match and follows the live's guests.
/// </summary>
public sealed class SynchronizeCommunicator : IDisposable
{
    private const float MatchTimeoutSeconds = 5;

    /// <summary>Longer, since a slow connection must not be cut off while it is being opened.</summary>
    private const float ConnectionTimeoutSeconds = 20;

    private readonly Dictionary<string, object> _managedGamePhase = [];
    private readonly Dictionary<string, ActionHandler> _actionHandlers = [];
    private readonly Dictionary<string, PhaseHandler> _phaseHandlers = [];
    private readonly CompositeDisposable _subscriptions = [];

    [Inject]
    private readonly IAppPumloIdHolder _user;

    [Inject]
    private readonly MultiGameClientService _client;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly MatchManager _matchManager;

    [Inject]
    private readonly MultiGameService _multiGameService;

    private LiveGame _game = new();
    private string _ownerPumloId = "";
    private bool _isWorldMode;
    private bool _isInitiallyPlayer;

    /// <summary>Synchronized values that are created from now on are sent through this communicator.</summary>
    public SynchronizeCommunicator()
    {
        Values = new SynchronizedValue(this);
        SynchronizedValue.Instance = Values;
    }

    /// <param name="sender">The sender's id, as the relay knows it.</param>
    public delegate void ActionHandler(JsonElement receivedData, string sender);

    public delegate void PhaseHandler(JsonElement receivedPhase);

    public enum ActionMode
    {
        Snack,
        Command,
    }

    public SynchronizedValue Values { get; }

    /// <summary>A world sends the phase inside its own messages.</summary>
    public Action<Dictionary<string, object>>? PhaseSendFuncForWorld { get; set; }
    public Func<string, bool>? IsMatchMemberFuncForWorld { get; set; }

    /// <summary>Runs before the game is stopped because the user has become a guest, or is no longer one.</summary>
    public Action? ReleaseFunc { get; set; }

    /// <summary>Whether a viewer who comes on stage goes on watching. They become a player as soon as it is false.</summary>
    public ReactiveProperty<bool> MustWatch { get; } = new();

    /// <summary>Completes when the match has begun, for a viewer when the connection is open, and in a world at once.</summary>
    public async Task Initiallize(
        LiveGame game,
        string ownerPumloId,
        IReadOnlyList<CollabUser> collabUsers,
        CancellationToken cancellationToken,
        bool isWorldMode = false
    )
    {
        _game = game;
        _ownerPumloId = ownerPumloId;
        _isWorldMode = isWorldMode;
        _client.OnReceiveMessage.Subscribe(Receive).AddTo(_subscriptions);
        if (isWorldMode)
            return;
        while (!await TryMatchAsync(IdsOf(collabUsers), cancellationToken))
        {
            _client.Close();
            _matchManager.End();
        }
        _client
            .OnReceiveMessage.Where(_ => IsOwner())
            .Select(static message => message.System?.ConnectionResult)
            .WhereNotNull()
            .Subscribe(connection => RestoreMatch(isKnown: connection.Role != ""))
            .AddTo(_subscriptions);
        _liveService.CollabUsersChanged.Subscribe(OnCollabUsersChanged).AddTo(_subscriptions);
        // Somebody may have come or left while the match was awaited.
        OnCollabUsersChanged(_liveService.CollabUsers);
        // A frame later, since the new role releases the game that has ended the wait.
        MustWatch
            .Skip(1)
            .Where(static mustWatch => !mustWatch)
            .DelayFrame(1)
            .Subscribe(_ => OnCollabUsersChanged(_liveService.CollabUsers))
            .AddTo(_subscriptions);
    }

    public void Dispose()
    {
        _subscriptions.Clear();
        _matchManager.Dispose();
        Values.Dispose();
    }

    public string GetOwnerPumloID() => _ownerPumloId;

    public LiveGame GetGame() => _game;

    public string? GetMatchId() => _matchManager.Match.CurrentValue?.Id;

    public string GetSelfPumloId() => _user.PumloId;

    public bool IsOwner() => _ownerPumloId == GetSelfPumloId();

    /// <summary>Whether the user plays. A guest who has just left the stage does not, although the match still lists them for a while.</summary>
    public bool GetIsMatchMember() =>
        _isWorldMode ? IsMatchMemberFuncForWorld?.Invoke(GetSelfPumloId()) == true : _isInitiallyPlayer && _matchManager.IsMember(GetSelfPumloId());

    public bool GetIsAllowSetValueMember() => GetIsMatchMember();

    /// <summary>Whether there is a connection. Always true in a world, which repeats its phase anyway.</summary>
    public bool CanSend => _isWorldMode || _client.CanSend;

    public void SendAction(string dataNamespace, object data, ActionMode actionMode)
    {
        var packet = new ActionPacket(dataNamespace, MultiGameUtil.ToJson(data));
        if (actionMode is ActionMode.Snack or ActionMode.Command)
            _client.SendGameMessage(actionMode == ActionMode.Snack ? GameMessageType.Snack : GameMessageType.Command, packet);
    }

    /// <summary>Replaces the block of this name, and sends all blocks.</summary>
    public void SendPhase(string dataNamespace, object? phase)
    {
        if (phase is null)
            return;
        _managedGamePhase[dataNamespace] = phase;
        if (_isWorldMode)
            PhaseSendFuncForWorld?.Invoke(_managedGamePhase);
        else
            _client.SendGameMessage(GameMessageType.Phase, _managedGamePhase);
    }

    public void RegisterActionHandler(string dataNamespace, ActionHandler listener) => _actionHandlers[dataNamespace] = listener;

    public void RegisterPhaseHandler(string dataNamespace, PhaseHandler listener) => _phaseHandlers[dataNamespace] = listener;

    /// <summary>Applies a phase that came inside a world's message.</summary>
    public void UpdatePhaseExternally(string data)
    {
        try
        {
            HandlePhase(JsonSerializer.Deserialize<Dictionary<string, JsonElement>>(data));
        }
        catch (JsonException)
        {
            // Like any malformed message, it changes nothing.
        }
    }

    private static string[] IdsOf(IEnumerable<CollabUser> users) => [.. users.Select(static user => user.PumloId)];

    private async Task<bool> TryMatchAsync(string[] members, CancellationToken cancel)
    {
        var isConnected = false;
        var isMatched = false;
        using var listening = _client.OnReceiveMessage.Subscribe(message =>
        {
            isConnected |= message.Type == MultiGameMessageType.SystemConnectionResult;
            isMatched |= MultiGameUtil.IsSystemMatchUpdate(message);
        });
        // Has to listen before it connects: the relay sends a running match right after the connection's result.
        _matchManager.Setup();
        _client.Connect(_game.WebSocketEndpoint);
        if (!await App.Frame.Until(() => isConnected, ConnectionTimeoutSeconds, cancel))
            return false;
        _isInitiallyPlayer = IsOwner() || _liveService.IsIncludeInCollabUsers(GetSelfPumloId());
        if (!_isInitiallyPlayer)
            return true;
        _matchManager.Begin(GetSelfPumloId(), members);
        // The relay's first update may show the match as it was before this guest joined.
        return await App.Frame.Until(HasJoined, MatchTimeoutSeconds, cancel);

        bool HasJoined() => isMatched && (IsOwner() || GetIsMatchMember());
    }

    /// <summary>
    /// Brings the match up to date when the owner has reconnected, as guests may have come and gone meanwhile. A relay that has restarted
    /// knows neither match nor phase, and keeps no phase without a match.
    /// </summary>
    private void RestoreMatch(bool isKnown)
    {
        if (isKnown)
        {
            OnCollabUsersChanged(_liveService.CollabUsers);
            return;
        }
        _matchManager.Begin(GetSelfPumloId(), IdsOf(_liveService.CollabUsers));
        _client.SendGameMessage(GameMessageType.Phase, _managedGamePhase);
    }

    private void Receive(MultiGameMessage message)
    {
        var action = MultiGameUtil.ExtractGameCommand<ActionPacket>(message) ?? MultiGameUtil.ExtractGameSnack<ActionPacket>(message);
        if (action is { DataNamespace: { } name } && message.Sender is { } sender && _actionHandlers.TryGetValue(name, out var handle))
            handle(action.Payload, sender);
        HandlePhase(MultiGameUtil.ExtractGamePhase<Dictionary<string, JsonElement>>(message));
    }

    private void HandlePhase(Dictionary<string, JsonElement>? phase)
    {
        foreach (var (name, block) in phase ?? [])
            if (_phaseHandlers.TryGetValue(name, out var handle))
                handle(block);
    }

    private void OnCollabUsersChanged(IReadOnlyList<CollabUser> guests)
    {
        if (IsOwner())
        {
            if (GetMatchId() is { } match)
                _client.SendSystemMatchMemberUpdateRequest(match, IdsOf(guests));
            return;
        }
        var isOnStage = IdsOf(guests).Contains(GetSelfPumloId());
        if (isOnStage != _isInitiallyPlayer && !(isOnStage && MustWatch.Value))
            ChangeRole();
    }

    private void ChangeRole()
    {
        ReleaseFunc?.Invoke();
        _client.Close();
        _multiGameService.StopMultiGame(forceQuit: false);
        // If the live still plays the game, it starts again with the user in the new role.
        if (_liveService.PlayingLiveGameId == _game.GameId && LiveGamingMedia.From(_liveService.OnAirMedia) is { } media)
            _multiGameService.StartMultiGame(media, _game);
    }

    public sealed record ActionPacket(string? DataNamespace, JsonElement Payload);
}
