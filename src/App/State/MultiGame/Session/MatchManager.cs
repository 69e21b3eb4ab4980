/*
 * Turns the relay's match updates into a current match and into events for its end and for members
 * who connect or drop out. Setup must run first, since without its subscription no update arrives.
 * Begin only sends a request, so the match appears once the relay answers with an update. Each
 * update passes through Update, which replaces the stored match, and the query methods read
 * whatever is stored at that moment.
 */
namespace Tesmira.Features;

/// <summary>A device's view of the match that the relay keeps: who owns it, who plays, and who is connected.</summary>
public sealed class MatchManager(MultiGameClientService client) : IDisposable
{
    private readonly ReactiveProperty<Match?> _match = new();
    private readonly Subject<Unit> _onMatchEnd = new();
    private readonly Subject<IReadOnlyList<MatchMember>> _onMemberConnected = new();
    private readonly Subject<IReadOnlyList<MatchMember>> _onMemberDisconnected = new();
    private IDisposable? _subscription;

    public ReadOnlyReactiveProperty<Match?> Match => _match;
    public Observable<Unit> OnMatchEnd => _onMatchEnd;
    public Observable<IReadOnlyList<MatchMember>> OnMemberConnected => _onMemberConnected;
    public Observable<IReadOnlyList<MatchMember>> OnMemberDisconnected => _onMemberDisconnected;

    /// <summary>
    /// A second call keeps the existing subscription, so one message is never handled twice. After
    /// Dispose the field is null and Setup subscribes again.
    /// </summary>
    public void Setup() =>
        _subscription ??= client
            .OnReceiveMessage.Where(static message => MultiGameUtil.IsSystemMatchUpdate(message))
            .Select(static message => message.System?.MatchUpdate)
            .WhereNotNull()
            .Subscribe(Update);

    public void Begin(string ownerPumloId, IReadOnlyList<string> memberPumloIds) => client.SendSystemMatchRequest(ownerPumloId, memberPumloIds);

    /// <summary>Ends the match for this device. For all devices it ends only if the live's owner does this.</summary>
    public void End()
    {
        if (_match.Value is not { } match)
            return;
        // The id is read before the value is cleared. OnMatchEnd isn't emitted here, but only when
        // an update with the end status arrives.
        client.SendSystemMatchEnd(match.Id);
        _match.Value = null;
    }

    public void Dispose()
    {
        _subscription?.Dispose();
        _subscription = null;
    }

    public MatchMember? GetOwner() => _match.Value?.Owner;

    public bool IsOwner(string pumloId) => GetOwner() is { } owner && owner.PumloId == pumloId;

    /// <summary>
    /// Looks at Members alone, so an owner counts only if listed there too; GetMemberFromAll
    /// searches both.
    /// </summary>
    public bool IsMember(string pumloId) => _match.Value?.Members?.Any(member => member.PumloId == pumloId) ?? false;

    public bool HasMember(string pumloId) => IsMember(pumloId);

    public MatchMember? GetMemberFromAll(string? pumloId) =>
        string.IsNullOrEmpty(pumloId) ? null : AllMembers(_match.Value).Find(member => member.PumloId == pumloId);

    public List<MatchMember> GetConnectedMembers() => AllMembers(_match.Value).FindAll(static member => member.IsConnected);

    public bool GetConnectionStatus(string? pumloId) => GetMemberFromAll(pumloId)?.IsConnected ?? false;

    private static List<MatchMember> AllMembers(Match? match) =>
        match?.Owner is { } owner ? [owner, .. match.Members ?? []] : [.. match?.Members ?? []];

    private void Update(Match match)
    {
        var before = AllMembers(_match.Value);
        var now = AllMembers(match);
        _match.Value = match;
        // Records compare by value, so this finds members whose entry was the same but
        // disconnected before. A member who is new in this update isn't reported, nor is anyone in
        // the first one.
        var connected = now.FindAll(member => member.IsConnected && before.Contains(member with { IsConnected = false }));
        if (connected.Count > 0)
            _onMemberConnected.OnNext(connected);
        // The mirror case: a member who has left the list altogether isn't reported as
        // disconnected.
        List<MatchMember> disconnected =
        [
            .. before.Where(static member => member.IsConnected).Select(static member => member with { IsConnected = false }).Where(now.Contains),
        ];
        if (disconnected.Count > 0)
            _onMemberDisconnected.OnNext(disconnected);
        if (match.Status != SystemMatchUpdateStatus.MatchEnd)
            return;
        // Emitted before the match is cleared, so that a handler can still read the final match.
        _onMatchEnd.OnNext(default);
        _match.Value = null;
    }
}
