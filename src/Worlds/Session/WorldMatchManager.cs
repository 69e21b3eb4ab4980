namespace Tesmira.Worlds;

/// <summary>Manages the members: guests join through the collab, viewers by a request to the owner, who also removes silent visitors.</summary>
public sealed class WorldMatchManager(
    IWorldLiveService liveService,
    WorldMessageManagerBase messageManager,
    WorldPersistentMessageManager persistentMessageManager,
    IAppPumloIdHolder user
) : IDisposable
{
    /// <summary>A user who hasn't repeated the request for this long is no longer waiting.</summary>
    private const float JoinTicketExpiredSeconds = 20;
    private const float JoinRequestSeconds = 5;
    private const float PingSeconds = 3;

    /// <summary>Long enough for three pings, so that a late one costs nobody their place.</summary>
    private const float InactivitySeconds = 10;

    private readonly ReactiveProperty<bool> _isInitialized = new();
    private readonly ReactiveProperty<WorldMatchMember?> _me = new();
    private readonly Subject<Unit> _onSilentArrival = new();
    private readonly CompositeDisposable _subscriptions = [];
    private readonly CompositeDisposable _visitorSubscriptions = [];

    /// <summary>Guests who have left, whom the live still counts as its guests. Without this they would stay as visitors until their silence is noticed.</summary>
    private readonly HashSet<int> _leavingGuests = [];

    // Oldest first.
    private readonly List<WorldMatchJoinTicket> _tickets = [];
    private readonly WorldMessagePipe<Protobuf.JoinWorldMatchRequest> _joinPipe = messageManager.CreateProtobufPipe<Protobuf.JoinWorldMatchRequest>(
        WorldMessageSendType.Owner,
        WorldMessageType.JoinWorldMatchRequest
    );
    private bool _isOwner;
    private bool _allowVisitor;
    private int _maxVisitorCount;

    /// <summary>Empty until <see cref="Setup"/>, which replaces it.</summary>
    public WorldMatch Match { get; private set; } = new();

    public ReadOnlyReactiveProperty<bool> IsInitialized => _isInitialized;

    /// <summary>Null while the user only watches.</summary>
    public WorldMatchMember? Me => _me.Value;

    public ReadOnlyReactiveProperty<WorldMatchMember?> MeAsReactiveProperty => _me;

    /// <summary>Emits on the owner's device when somebody arrives without becoming a new member: no room is left, or they have returned.</summary>
    public Observable<Unit> OnSilentArrival => _onSilentArrival;

    private IEnumerable<WorldMatchMember> Visitors => Match.EnumerateAllMembers().Where(static member => member.Role == WorldMatchMemberRole.Visitor);

    public void Setup(bool isOwner)
    {
        _isOwner = isOwner;
        Match = new WorldMatch(isOwner ? user.PumloId : null);
        persistentMessageManager.Register(WorldPersistentMessageType.WorldMatch, Match);
        Match
            .OnUpdated.Prepend(Unit.Default)
            .Subscribe(_ => _me.Value = Match.TryGetMemberByPumloId(user.PumloId, out var me) ? me : null)
            .AddTo(_subscriptions);
        if (isOwner)
            liveService.CollabUsersChanged.AsUnitObservable().Prepend(Unit.Default).Subscribe(_ => UpdateCollabUsers()).AddTo(_subscriptions);
        _isInitialized.Value = true;
    }

    /// <summary>Whether the device's camera follows this player: the user's own, or for viewers the owner's.</summary>
    public bool IsMainPlayer(WorldPlayer? player) =>
        player != null && (player.IsMyAvatar || (Me is null && player.Member?.Role == WorldMatchMemberRole.Owner));

    public void UpdateVisitorSetting(bool allowVisitor, int maxVisitorCount)
    {
        _allowVisitor = allowVisitor;
        _maxVisitorCount = maxVisitorCount;
        if (_isOwner)
            RemoveVisitors(Visitors.OrderBy(static visitor => visitor.MemberId).Skip(allowVisitor ? maxVisitorCount : 0).Reverse());
        _visitorSubscriptions.Clear();
        if (!allowVisitor)
            return;
        if (_isOwner)
            StartReceiveJoinRequest();
        else
            Every(PingSeconds).Subscribe(_ => Ping()).AddTo(_visitorSubscriptions);
    }

    /// <summary>Repeats the request until the user is a member.</summary>
    public async Task<WorldMatchMember> JoinRequestAsync(CancellationToken token)
    {
        token.ThrowIfCancellationRequested();
        if (Me is { } member)
            return member;
        using var requests = Every(JoinRequestSeconds).Prepend(Unit.Default).Subscribe(_ => SendJoinRequest());
        return await _me.WhereNotNull().FirstAsync(token);
    }

    /// <summary>Joins, and joins again whenever the user was dropped.</summary>
    public async Task RunAutoJoinLoopAsync(CancellationToken token)
    {
        // A user who returns soon enough is still a member, but the owner must know that they are back.
        if (Me is not null)
            SendJoinRequest();
        while (true)
        {
            await JoinRequestAsync(token);
            await App.Frame.Delay(JoinRequestSeconds, token);
        }
    }

    /// <summary>Tells the owner that the user leaves, as long as there is a connection.</summary>
    public void Leave()
    {
        if (Me is { Role: not WorldMatchMemberRole.Owner } me)
            messageManager.SendMessage(me.MemberId, WorldMessageSendType.Owner, WorldMessageType.Leave, []);
    }

    public void Dispose()
    {
        _visitorSubscriptions.Dispose();
        _subscriptions.Dispose();
    }

    private static Observable<Unit> Every(float seconds) => Observable.Interval(TimeSpan.FromSeconds(seconds));

    private void SendJoinRequest() =>
        _joinPipe.SendMessage(WorldMatchMember.InvalidMemberId, new Protobuf.JoinWorldMatchRequest { PumloId = user.PumloId });

    private void UpdateCollabUsers()
    {
        Match.UpdateCollabUsers(liveService.CollabUsers.Select(static guest => guest.PumloId), _allowVisitor, _maxVisitorCount);
        _leavingGuests.RemoveWhere(Match.RemoveVisitor);
    }

    private void RemoveVisitors(IEnumerable<WorldMatchMember> visitors) =>
        visitors.ToList().ForEach(visitor => Match.RemoveVisitor(visitor.MemberId));

    private void Ping()
    {
        if (Me is { } me)
            messageManager.SendMessage(me.MemberId, WorldMessageSendType.Owner, WorldMessageType.Ping);
    }

    private void StartReceiveJoinRequest()
    {
        var active = new HashSet<int>();
        _joinPipe
            .OnReceiveMessage()
            .Where(static request => request.Message.PumloId != "")
            .Subscribe(request => OnReceiveJoinRequest(request.Message.PumloId))
            .AddTo(_visitorSubscriptions);
        messageManager
            .OnReceiveMessage(WorldMessageType.Leave)
            .Where(message => !Match.RemoveVisitor(message.SenderId))
            .Subscribe(message => _leavingGuests.Add(message.SenderId))
            .AddTo(_visitorSubscriptions);
        messageManager.OnReceiveAnyMessage.Subscribe(message => active.Add(message.SenderId)).AddTo(_visitorSubscriptions);
        Match.OnAddMember.Subscribe(member => active.Add(member.MemberId)).AddTo(_visitorSubscriptions);
        // A device that was disconnected itself can't tell who has fallen silent.
        var wasCutOff = false;
        Every(1).Subscribe(_ => wasCutOff |= !messageManager.IsConnected).AddTo(_visitorSubscriptions);
        Every(InactivitySeconds)
            .Subscribe(_ =>
            {
                if (!wasCutOff)
                    RemoveVisitors(Visitors.Where(visitor => !active.Contains(visitor.MemberId)));
                wasCutOff = false;
                active.Clear();
            })
            .AddTo(_visitorSubscriptions);
    }

    /// <summary>Each request admits at most one user: the one who has waited longest.</summary>
    private void OnReceiveJoinRequest(string pumloId)
    {
        if (Match.TryGetMemberByPumloId(pumloId, out var returned))
        {
            _leavingGuests.Remove(returned.MemberId);
            _onSilentArrival.OnNext(default);
            return;
        }
        var ticket = new WorldMatchJoinTicket(pumloId, App.Time.Real);
        var index = _tickets.FindIndex(waiting => waiting.PumloId == pumloId);
        if (index >= 0)
            _tickets[index] = ticket;
        else
            _tickets.Add(ticket);
        _tickets.RemoveAll(waiting => ticket.LastReceivedAt - waiting.LastReceivedAt > JoinTicketExpiredSeconds);
        if (Match.CalcVisitorCount() >= _maxVisitorCount)
        {
            if (index < 0)
                _onSilentArrival.OnNext(default);
            return;
        }
        var oldest = _tickets[0];
        _tickets.RemoveAt(0);
        Match.AddVisitor(oldest.PumloId);
    }

    private readonly record struct WorldMatchJoinTicket(string PumloId, double LastReceivedAt);
}
