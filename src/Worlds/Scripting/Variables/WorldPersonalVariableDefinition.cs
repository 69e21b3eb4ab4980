/*
 * Keeps a separate boxed value for each member of the match and replicates each through a sync
 * component of its own. Once the match is initialized, members present and joining get an entry a
 * frame later, and leaving members lose theirs. Reads and writes go to the entry's box, whose
 * changes are passed on with the member id. WorldPersonalVariableSync binds one box to the
 * sending, receiving and versioning of WorldVariableSyncBase.
 */
namespace Tesmira.Worlds;

/// <summary>A variable with a value for each member, from a frame after joining until leaving. The streams emit member ids.</summary>
public abstract class WorldPersonalVariableDefinition : Component
{
    private protected readonly Subject<int> _onCreated = new();
    private protected readonly Subject<int> _onValueChanged = new();
    private protected readonly Subject<int> _onRemoved = new();

    [Authored]
    public string Memo { get; set; } = "";

    public Observable<int> OnCreated => _onCreated;

    /// <summary>Also emits once for each value that is created.</summary>
    public Observable<int> OnValueChanged => _onValueChanged;

    public Observable<int> OnRemoved => _onRemoved;
}

public abstract class WorldPersonalVariableDefinition<T> : WorldPersonalVariableDefinition
{
    private readonly Dictionary<int, (WorldBoxedValue<T> Box, SceneObject Sync)> _entries = [];

    /// <summary>Unique among the scene's personal variables.</summary>
    [Authored]
    private readonly string _variableName;

    [Authored]
    private readonly T? _defaultValue;

    [Authored]
    private readonly bool _usePersistentMessage;

    /// <summary>
    /// If false, a change made on a device other than the member's own isn't sent, and the member's
    /// next data overwrites it.
    /// </summary>
    [Authored]
    private readonly bool _allowReceiverEdit = true;

    [Authored]
    private readonly bool _allowAnonymous;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    [Inject]
    private readonly Container _container;

    public bool TryGetValue(int memberId, out T? value)
    {
        var exists = _entries.TryGetValue(memberId, out var entry);
        value = exists ? entry.Box.Value : default;
        return exists;
    }

    public bool TrySetValue(int memberId, T? newValue, out bool modified)
    {
        var exists = _entries.TryGetValue(memberId, out var entry);
        modified = exists && entry.Box.SetValue(newValue);
        return exists;
    }

    protected override void OnCreate() =>
        _matchManager.IsInitialized.Where(static isInitialized => isInitialized).Take(1).Subscribe(_ => Setup(_matchManager.Match)).AddTo(this);

    private void Setup(WorldMatch match)
    {
        // The members already present are copied into an array and put first, so they get values
        // like those who join later.
        match.OnAddMember.Prepend([.. match.EnumerateAllMembers()]).Subscribe(member => CreateAsync(member.MemberId).Forget()).AddTo(this);
        match.OnRemoveMember.Subscribe(member => Remove(member.MemberId)).AddTo(this);
    }

    private async Task CreateAsync(int memberId)
    {
        // Waits for the member's avatar, which observers look up.
        await App.Frame.Next(Lifetime);
        // During the wait the member may have left, when Remove found no entry to clean up, or
        // another call may have made the entry already.
        if (!_matchManager.Match.TryGetMember(memberId, out _) || _entries.ContainsKey(memberId))
            return;
        var box = new WorldBoxedValue<T> { Value = _defaultValue };
        // The holder stays inactive until the sync has its value, tag and flags, as Setup must
        // come before activation.
        var holder = new SceneObject(_variableName, Owner) { Active = false };
        var sync = _container.Add<WorldPersonalVariableSync>(holder);
        sync.Setup(box, memberId, _variableName);
        sync.AllowReceiverEdit = _allowReceiverEdit;
        sync.IsPersistent = _usePersistentMessage;
        sync.AllowAnonymous = _allowAnonymous;
        holder.Active = true;
        holder.Name = sync.FullSyncTag;
        // Stored before the events below, so that a handler that calls TryGetValue finds the
        // value.
        _entries[memberId] = (box, holder);
        box.OnValueChanged.Subscribe(_ => _onValueChanged.OnNext(memberId)).AddTo(holder);
        _onCreated.OnNext(memberId);
        // The default was put into the box before the subscription above, so it has to be
        // announced here.
        _onValueChanged.OnNext(memberId);
    }

    private void Remove(int memberId)
    {
        if (!_entries.TryGetValue(memberId, out var entry))
            return;
        // Emitted while the entry still exists, so that handlers can read the last value.
        _onRemoved.OnNext(memberId);
        _entries.Remove(memberId);
        entry.Sync.DestroyNow();
    }
}

public sealed class WorldPersonalBoolVariableDefinition : WorldPersonalVariableDefinition<bool>;

public sealed class WorldPersonalIntVariableDefinition : WorldPersonalVariableDefinition<int>;

/// <summary>Replicates one member's value; that member sends it.</summary>
public sealed class WorldPersonalVariableSync : WorldVariableSyncBase
{
    /// <summary>
    /// Null until Setup. OnInitialized returns early on null and doesn't subscribe, so with a later
    /// Setup local changes would not be sent.
    /// </summary>
    private IWorldBoxedValue? _value;
    private Observable<Unit> _onValueChanged = Observable.Empty<Unit>();

    protected override string SyncTypeTag => "wpvar";
    protected override IWorldBoxedValue? Value => _value;
    protected override Observable<Unit> OnValueChanged => _onValueChanged;

    /// <summary>Call it before its object is activated.</summary>
    public void Setup<T>(WorldBoxedValue<T> value, int componentOwnerId, string variableName)
    {
        // Tells the values of one variable apart by member: member 7 and "coins" give "7/coins".
        SyncInstanceTag = $"{componentOwnerId}/{variableName}";
        _value = value;
        _onValueChanged = value.OnValueChanged;
        ComponentOwnerMemberId = componentOwnerId;
    }
}
