/*
 * Keeps the scene's components by full sync tag, and gives each an owner, a sender flag and a
 * channel for its data. Components may register early; SetupSync connects them when the match is
 * ready. Persistent ones are stored in _stateMap by the world owner's device and applied from it
 * on the others, while the rest go through WorldSyncComponentManager, with Entry as the adapter.
 * The owners of both kinds travel in _stateMap. Requests and custom events are raw messages, which
 * MaySend checks at both ends; a granted request comes back as a change of the map.
 */
namespace Tesmira.Worlds;

/// <summary>Manages the synchronised components of the scene: who owns each, and how its data and events are sent.</summary>
public sealed class WorldSyncMonoBehaviourManager : IDisposable
{
    /// <summary>
    /// How often the world owner's device looks for changes to store.
    /// </summary>
    private static readonly TimeSpan PersistentMessageSendInterval = TimeSpan.FromMilliseconds(100);

    /// <summary>
    /// Has just the first component of each tag; Find compares references, so a second one with the
    /// same tag is treated as unregistered.
    /// </summary>
    private readonly Dictionary<string, Entry> _entries = [];
    /// <summary>
    /// Written on the world owner's device and read on the others, where an update triggers Apply.
    /// </summary>
    private readonly WorldSyncMonoBehaviourStateMap _stateMap = new();
    private readonly CompositeDisposable _subscriptions = [];
    private readonly WorldSyncComponentManager _syncComponentManager;
    private readonly WorldMatchManager _matchManager;
    private readonly WorldMessageManagerBase _messageManager;
    /// <summary>
    /// Until it is set, Register only collects components, and SetupSync sets them up together.
    /// </summary>
    private bool _isInitialized;

    public WorldSyncMonoBehaviourManager(
        WorldPersistentMessageManager persistentMessageManager,
        WorldMessageManagerBase messageManager,
        WorldSyncComponentManager syncComponentManager,
        WorldMatchManager matchManager
    )
    {
        _messageManager = messageManager;
        _syncComponentManager = syncComponentManager;
        _matchManager = matchManager;
        // The match is one of the persistent messages, so these are ready once it is.
        matchManager
            .IsInitialized.Where(static isReady => isReady)
            .Take(1)
            .Subscribe(_ => SetupSync(persistentMessageManager))
            .AddTo(_subscriptions);
    }

    private enum RawEventType
    {
        /// <summary>
        /// These numbers are sent in messages. They start at 1, so a message without a type reads
        /// as 0, which MaySend refuses.
        /// </summary>
        Snapshot = 1,
        Ownership,
        ReleaseOwnership,
        CustomEvent,
    }

    /// <summary>
    /// Worked out once in SetupSync; it is false before that.
    /// </summary>
    public bool IsMatchOwner { get; private set; }

    /// <summary>A tag stays with its first component.</summary>
    public void Register(WorldSyncMonoBehaviour component)
    {
        var entry = new Entry(component);
        if (!_entries.TryAdd(component.FullSyncTag, entry))
            App.Log.Warning($"The sync tag '{component.FullSyncTag}' is taken; '{component.Name}' needs a syncInstanceTag of its own.", component);
        else if (_isInitialized)
            SetupEntry(entry);
    }

    public void Unregister(WorldSyncMonoBehaviour component)
    {
        // A component that lost its tag to another must not remove the other's entry when it goes.
        if (Find(component) is not { } entry)
            return;
        _entries.Remove(component.FullSyncTag);
        // Null if the component goes before the match is ready.
        entry.Subscription?.Dispose();
        // Only persistent state is removed. The stored owner of another component stays, and
        // SetupEntry uses it if the tag is registered again.
        if (IsMatchOwner && component.UsePersistentMessage)
            _stateMap.RemoveState(component.FullSyncTag);
    }

    public void Snapshot(WorldSyncMonoBehaviour component)
    {
        // GetData runs before the version is raised, so a failure uses up no number. The first
        // stored version is 1, since the map reads version 0 as having no data.
        if (IsMatchOwner && Find(component) is { } entry)
            _stateMap.SetState(component.FullSyncTag, new(component.ComponentOwnerMemberId, component.GetData(), ++entry.DataVersion));
    }

    public bool ChangeComponentOwner(WorldSyncMonoBehaviour component, int newOwnerMemberId)
    {
        // Persistent components stay with the world's owner, so they are refused here, as is a
        // change to the present owner.
        if (!IsMatchOwner || newOwnerMemberId == component.ComponentOwnerMemberId || component.UsePersistentMessage || Find(component) is null)
            return false;
        // Changes this device directly, because it does not run Apply; the map then tells the
        // others. The data and its version stay as they were, so only the owner changes there. If
        // the new owner is not in the match, the next Store takes the component back.
        UpdateComponentOwner(component, newOwnerMemberId);
        _stateMap.UpdateStateOwnerMemberId(component.FullSyncTag, newOwnerMemberId);
        return true;
    }

    public bool ReleaseOwnership(WorldSyncMonoBehaviour component) =>
        _matchManager.Match.Owner is { } owner && ChangeComponentOwner(component, owner.MemberId);

    public void RequestSnapshot(WorldSyncMonoBehaviour component) => DispatchRawEvent(RawEventType.Snapshot, component);

    public void RequestOwnership(WorldSyncMonoBehaviour component) => DispatchRawEvent(RawEventType.Ownership, component);

    public void RequestReleaseOwnership(WorldSyncMonoBehaviour component) => DispatchRawEvent(RawEventType.ReleaseOwnership, component);

    public void DispatchEvent(WorldSyncMonoBehaviour component, byte[]? data) => DispatchRawEvent(RawEventType.CustomEvent, component, data);

    public void Dispose()
    {
        foreach (var entry in _entries.Values)
            entry.Subscription?.Dispose();
        // With the table empty, components that are destroyed later find no entry in Unregister
        // and leave their stored state alone.
        _entries.Clear();
        _subscriptions.Dispose();
    }

    /// <summary>Checked before a request is sent, and again on the device that receives it.</summary>
    private static bool MaySend(int senderId, RawEventType type, WorldSyncMonoBehaviour component) =>
        type switch
        {
            RawEventType.Snapshot or RawEventType.ReleaseOwnership => senderId == component.ComponentOwnerMemberId,
            RawEventType.Ownership => senderId != WorldMatchMember.SystemMemberId,
            RawEventType.CustomEvent => senderId != WorldMatchMember.SystemMemberId || component.AllowDispatchEventFromAnonymousUser,
            _ => false,
        };

    private Entry? Find(WorldSyncMonoBehaviour component) =>
        _entries.TryGetValue(component.FullSyncTag, out var entry) && ReferenceEquals(entry.Component, component) ? entry : null;

    private void SetupSync(WorldPersistentMessageManager persistentMessageManager)
    {
        // Comes before SetupEntry, which reads owners, versions and data from the map.
        persistentMessageManager.Register(WorldPersistentMessageType.WorldSyncMonoBehaviourStateMap, _stateMap);
        // SetupEntry needs an owner to fall back on, so nothing is set up without one.
        if (_matchManager.Match.Owner is not { } owner)
            return;
        IsMatchOwner = _matchManager.Me?.MemberId == owner.MemberId;
        // The world owner's device looks for changes on a timer; the others wait until the map
        // changes.
        var occasions = IsMatchOwner ? Observable.Interval(PersistentMessageSendInterval) : _stateMap.OnUpdated;
        Action<Entry> step = IsMatchOwner ? Store : Apply;
        occasions.Subscribe(_ => ForEach(step)).AddTo(_subscriptions);
        if (!IsMatchOwner)
            persistentMessageManager.OnPhaseReceived.Subscribe(_ => ForEach(Confirm)).AddTo(_subscriptions);
        _messageManager.OnReceiveMessage(WorldMessageType.WorldSyncMonoBehaviourRawEvent).Subscribe(OnReceiveRawEvent).AddTo(_subscriptions);
        // Set before the walk: a component that is registered during it is missing from the copy
        // that ForEach makes, and Register sets it up instead.
        _isInitialized = true;
        ForEach(SetupEntry);
    }

    /// <summary>A component that fails does not hold up the others.</summary>
    private void ForEach(Action<Entry> step)
    {
        // Walks a copy, because a step may register or unregister components, and changing the
        // dictionary would break the walk.
        foreach (var entry in _entries.Values.ToArray())
            try
            {
                step(entry);
            }
            catch (Exception error)
            {
                App.Log.Warning($"'{entry.Component.FullSyncTag}' cannot be kept in step: {error}");
            }
    }

    private void SetupEntry(Entry entry)
    {
        var component = entry.Component;
        // A persistent component needs only its call per frame, as its data goes through the map;
        // the others get both from the sync manager.
        entry.Subscription = component.UsePersistentMessage
            ? App.Frame.Each(Stage.Update).Subscribe(_ => component.SyncUpdate())
            : _syncComponentManager.Register(entry);
        // A stored owner comes first, then one that the component already has, and last the
        // world's owner.
        var owner =
            _stateMap.TryGetState(component.FullSyncTag, out var state) ? state.OwnerMemberId
            : component.ComponentOwnerMemberId != WorldMatchMember.InvalidMemberId ? component.ComponentOwnerMemberId
            : _matchManager.Match.Owner!.MemberId;
        // An owner who returns continues the count: from 0, a new version could equal the one that the others already have.
        if (IsMatchOwner)
            entry.DataVersion = state.DataVersion;
        // Comes before OnInitialized, which can then rely on the owner and IsSender.
        UpdateComponentOwner(component, owner);
        // Without stored state the data is null. Elsewhere than on the world owner's device
        // DataVersion is still 0, so the first Apply passes stored persistent data to SetData as
        // well.
        component.OnInitialized(state.Data);
    }

    private void UpdateComponentOwner(WorldSyncMonoBehaviour component, int ownerMemberId)
    {
        // Set before the owner, whose setter calls OnComponentOwnerChanged at once; that method
        // would otherwise see the old flag. Without an own member it is false.
        component.IsSender = _matchManager.Me?.MemberId == ownerMemberId;
        component.ComponentOwnerMemberId = ownerMemberId;
    }

    private void Store(Entry entry)
    {
        // Takes back components whose owner has left.
        if (!_matchManager.Match.TryGetMember(entry.Component.ComponentOwnerMemberId, out _))
            ReleaseOwnership(entry.Component);
        // Version 0 means nothing has been stored yet, so the first pass stores even a component
        // that has not changed.
        if (entry.Component is not { UsePersistentMessage: true, IsSender: true } component || (!component.IsDirty && entry.DataVersion > 0))
            return;
        // If reading the data fails, the component stays dirty and the next pass tries again.
        Snapshot(component);
        component.ClearIsDirty();
    }

    private void Apply(Entry entry)
    {
        var component = entry.Component;
        if (!_stateMap.TryGetState(component.FullSyncTag, out var state))
            return;
        // Applies to both kinds, since the map is how a change of owner reaches this device.
        UpdateComponentOwner(component, state.OwnerMemberId);
        // Any other version counts, not just a higher one. Data of components that are not
        // persistent is left to their own channel.
        if (component is { UsePersistentMessage: true, IsSender: false } && entry.DataVersion != state.DataVersion)
            component.SetData(state.Data!);
        // Noted only after SetData has succeeded, so data that failed is tried again at the next
        // update.
        entry.DataVersion = state.DataVersion;
    }

    /// <summary>Reverts an edit that never reached the owner: otherwise this device's next ones would be refused for good.</summary>
    private void Confirm(Entry entry)
    {
        // Ignores the version: the stored one is usually known here already, and Apply would skip
        // it.
        if (
            entry.Component is { UsePersistentMessage: true, IsSender: false, IsUnconfirmed: true } component
            && _stateMap.TryGetState(component.FullSyncTag, out var state)
            && state.Data is { } data
        )
            component.SetData(data);
    }

    private void DispatchRawEvent(RawEventType type, WorldSyncMonoBehaviour component, byte[]? data = null)
    {
        // A device without a member sends as the system member, for which MaySend allows custom
        // events only if the component accepts anonymous ones.
        var senderId = _matchManager.Me?.MemberId ?? WorldMatchMember.SystemMemberId;
        if (!MaySend(senderId, type, component))
            return;
        // Null data arrives as an empty array, so receivers cannot tell the two apart.
        var message = new Protobuf.WorldSyncMonoBehaviourRawMessage
        {
            EventType = (int)type,
            FullSyncTag = component.FullSyncTag,
            Data = ByteString.CopyFrom(data ?? []),
        };
        // Custom events go to everyone, requests only to the world's owner, who alone can grant
        // them.
        var sendType = type == RawEventType.CustomEvent ? WorldMessageSendType.All : WorldMessageSendType.Owner;
        _messageManager.SendMessage(senderId, sendType, WorldMessageType.WorldSyncMonoBehaviourRawEvent, message.ToByteArray());
    }

    private void OnReceiveRawEvent(WorldMessageEventArgs received)
    {
        if (
            WorldWire.TryParse(Protobuf.WorldSyncMonoBehaviourRawMessage.Parser, received.Message) is not { } message
            || !_entries.TryGetValue(message.FullSyncTag, out var entry)
        )
            return;
        // The cast accepts any number. MaySend refuses unknown ones, so the last branch below gets
        // custom events only.
        var type = (RawEventType)message.EventType;
        var component = entry.Component;
        // Judged by the owner known here, which may have changed since the request was sent.
        if (!MaySend(received.SenderId, type, component))
            return;
        if (type == RawEventType.Snapshot)
            component.OnRequestSnapshot();
        else if (type == RawEventType.Ownership)
            component.OnRequestOwnership(received.SenderId);
        else if (type == RawEventType.ReleaseOwnership)
            component.OnRequestReleaseOwnership();
        else
            component.OnReceiveEvent(received.SenderId, message.Data.ToByteArray());
    }

    /// <summary>A registered component, as an adapter for the channel that sends data that isn't persistent.</summary>
    private sealed class Entry(WorldSyncMonoBehaviour component) : IWorldSyncComponent
    {
        public WorldSyncMonoBehaviour Component => component;
        /// <summary>
        /// Null until SetupEntry. Disposing it ends the calls per frame and, for data that is not
        /// persistent, the registration with the sync manager.
        /// </summary>
        public IDisposable? Subscription { get; set; }

        /// <summary>The last version that this device has stored or applied.</summary>
        public int DataVersion { get; set; }

        /// <summary>
        /// The same for all entries, so in the sync manager the tag alone tells them apart, and a
        /// change of owner needs no new registration. The real sender is in SenderMemberId.
        /// </summary>
        public int MemberId => WorldMatchMember.SystemMemberId;
        public int SenderMemberId => component.ComponentOwnerMemberId;
        public string Tag => component.FullSyncTag;
        public bool IsDirty => component.IsDirty;

        public bool IsSender
        {
            get => component.IsSender;
            // Ignored, because UpdateComponentOwner alone derives the flag from the owner;
            // ChangeIsSender therefore has no effect on these entries.
            set { }
        }

        public byte[] GetData() => component.GetData();

        public void SetData(byte[] data) => component.SetData(data);

        public void Update() => component.SyncUpdate();

        public void ClearIsDirty() => component.ClearIsDirty();

        /// <summary>
        /// Empty, because the component belongs to the scene: leaving the sync manager must not
        /// destroy it.
        /// </summary>
        public void Dispose() { }
    }
}
