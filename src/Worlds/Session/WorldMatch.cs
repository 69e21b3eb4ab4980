/*
 * Keeps a world's member list and reports each change as an event. On the owner's device
 * UpdateCollabUsers, AddVisitor and RemoveVisitor edit it, with new ids from Allocate. ToBytes
 * turns the whole list into a message, and Replace applies such a message elsewhere by working out
 * who left, joined or changed role.
 */
using System.Diagnostics.CodeAnalysis;
using Role = Tesmira.Worlds.WorldMatchMemberRole;

namespace Tesmira.Worlds;

/// <summary>The members of a world. The owner's device changes the list and never assigns an id twice; all others copy it.</summary>
public sealed class WorldMatch : IWorldPersistentMessage
{
    private readonly WorldDictionary<int, WorldMatchMember> _members = [];
    private readonly Subject<WorldMatchMember> _onAdded = new();
    private readonly Subject<WorldMatchMember> _onRemoved = new();
    private readonly Subject<WorldMatchMember> _onRoleChanged = new();

    public WorldMatch(string? ownerId = null)
    {
        if (ownerId is null)
            return;
        Owner = Allocate(ownerId, Role.Owner);
        _members[Owner.MemberId] = Owner;
    }

    /// <summary>
    /// The owner created by the constructor takes 1, so the next member gets 2. The counter travels
    /// with the list, so that whoever restores it goes on counting without reusing an id.
    /// </summary>
    public int NextMatchMemberId { get; private set; } = 1;
    public WorldMatchMember? Owner { get; private set; }
    public int MembersCount => _members.Count;

    public Observable<WorldMatchMember> OnAddMember => _onAdded;
    public Observable<WorldMatchMember> OnRemoveMember => _onRemoved;
    public Observable<WorldMatchMember> OnRoleChangedMember => _onRoleChanged;
    public Observable<Unit> OnUpdated => Observable.Merge(_onAdded, _onRemoved, _onRoleChanged).AsUnitObservable();

    public IEnumerable<WorldMatchMember> EnumerateAllMembers() => _members.Values;

    public int CalcVisitorCount() => _members.Values.Count(static member => member.Role == Role.Visitor);

    public bool TryGetMember(int memberId, [NotNullWhen(true)] out WorldMatchMember? member) => _members.TryGetValue(memberId, out member);

    public bool TryGetMemberByPumloId(string pumloId, [NotNullWhen(true)] out WorldMatchMember? member)
    {
        member = _members.Values.FirstOrDefault(known => known.PumloId == pumloId);
        return member is not null;
    }

    /// <summary>A former guest stays as a visitor, if there is room for one.</summary>
    public void UpdateCollabUsers(IEnumerable<string> collabUserIds, bool allowVisitor, int maxVisitorCount)
    {
        // Every present guest is first put down as a visitor; the loop below then overwrites those
        // who are still guests.
        var next = _members
            .Values.Where(static member => member.Role == Role.CollabUser)
            .ToDictionary(static guest => guest.PumloId, static guest => guest.ChangeRole(Role.Visitor));
        // A visitor who becomes a guest keeps their id, and only unknown users get a new one. The
        // owner is left out, or they would be turned into a guest.
        foreach (var pumloId in collabUserIds.Distinct().Where(id => id != Owner?.PumloId))
            next[pumloId] = TryGetMemberByPumloId(pumloId, out var known) ? known.ChangeRole(Role.CollabUser) : Allocate(pumloId, Role.CollabUser);
        var (added, _, changed) = _members.Merge(next.Values.Select(static member => (member.MemberId, member)));
        added.ForEach(_onAdded.OnNext);

        // Only guests demoted in this call can be dropped, not earlier visitors. With a limit of 3
        // and 4 visitors after the merge, one former guest goes; a negative excess takes none, and
        // without visitors all of them go.
        var excess = allowVisitor ? CalcVisitorCount() - maxVisitorCount : int.MaxValue;
        foreach (var (_, former) in changed.Where(static pair => pair.New.Role == Role.Visitor).Take(excess))
            _members.Remove(former.MemberId);
        // Raised after the removals, so that a demoted guest without a place is reported once, as
        // removed and with their old role.
        foreach (var (before, now) in changed)
            if (_members.ContainsKey(now.MemberId))
                _onRoleChanged.OnNext(now);
            else
                _onRemoved.OnNext(before);
    }

    /// <summary>
    /// Doesn't check for room: the caller must compare CalcVisitorCount with its limit first.
    /// </summary>
    public bool AddVisitor(string? pumloId)
    {
        if (string.IsNullOrEmpty(pumloId) || TryGetMemberByPumloId(pumloId, out _))
            return false;
        var visitor = Allocate(pumloId, Role.Visitor);
        _members[visitor.MemberId] = visitor;
        _onAdded.OnNext(visitor);
        return true;
    }

    /// <summary>
    /// False for an unknown id or another role. WorldMatchManager relies on this to remember a
    /// guest who leaves while the live still lists them.
    /// </summary>
    public bool RemoveVisitor(int memberId)
    {
        if (!TryGetMember(memberId, out var member) || member.Role != Role.Visitor)
            return false;
        _members.Remove(memberId);
        _onRemoved.OnNext(member);
        return true;
    }

    /// <summary>
    /// Roles travel as their numeric values and Replace casts them back, so renumbering the enum
    /// changes the format.
    /// </summary>
    public byte[] ToBytes() =>
        new Protobuf.WorldMatch
        {
            NextMatchMemberId = NextMatchMemberId,
            Members =
            {
                _members.Values.Select(static member => new Protobuf.WorldMatchMember
                {
                    MemberId = member.MemberId,
                    PumloId = member.PumloId,
                    Role = (int)member.Role,
                }),
            },
        }.ToByteArray();

    public void Replace(byte[] bytes)
    {
        var received = Protobuf.WorldMatch.Parser.ParseFrom(bytes);
        NextMatchMemberId = received.NextMatchMemberId;
        var members = received.Members.Select(static member => new WorldMatchMember(member.PumloId, member.MemberId, (Role)member.Role)).ToList();
        // After the owner has restarted the world, ids count from 1 again. If an id has another user now, one member has left and another has joined.
        var removed = _members
            .Values.Where(known => !members.Exists(member => (member.MemberId, member.PumloId) == (known.MemberId, known.PumloId)))
            .ToList();
        // Removed before the list is replaced: if id 2 passes from user a to user b, b then counts
        // as added rather than as a changed member.
        removed.ForEach(member => _members.Remove(member.MemberId));
        var (added, _, changed) = _members.Replace(members.Select(static member => (member.MemberId, member)));
        // An owner who was already known isn't among the added, so the earlier one is kept.
        Owner = added.Find(static member => member.Role == Role.Owner) ?? Owner;
        // Events wait until the list and Owner are final. Removals come first, so that subscribers
        // can let go of an id before its new user arrives.
        removed.ForEach(_onRemoved.OnNext);
        added.ForEach(_onAdded.OnNext);
        changed.ForEach(pair => _onRoleChanged.OnNext(pair.New));
    }

    /// <summary>
    /// Uses up an id but doesn't store the member; the caller does.
    /// </summary>
    private WorldMatchMember Allocate(string pumloId, Role role) => new(pumloId, NextMatchMemberId++, role);
}
