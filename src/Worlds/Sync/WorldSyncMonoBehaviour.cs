using System.Diagnostics.CodeAnalysis;

namespace Tesmira.Worlds;

/// <summary>
/// A component of a world's scene that is the same on every device. One member owns it and sends its data; a subclass says how its state
/// becomes bytes and back.
/// </summary>
public abstract class WorldSyncMonoBehaviour : Component
{
    private readonly Subject<WorldMessageEventArgs> _onReceiveEvent = new();

    /// <summary>Tells apart the components of one class in a scene.</summary>
    [Authored]
    public string SyncInstanceTag
    {
        get;
        set => field = FullSyncTag == "" ? value : throw new InvalidOperationException("Can not change SyncInstanceTag after Awake");
    } = "";

    public string FullSyncTag { get; private set; } = "";

    [Inject]
    public WorldSyncMonoBehaviourManager SyncMonoBehaviourManager { get; private set; }

    public int ComponentOwnerMemberId
    {
        get;
        set
        {
            if (field == value)
                return;

            field = value;
            OnComponentOwnerChanged(value);
        }
    }

    public bool IsSender { get; internal set; }

    /// <summary>Its data is kept in the world's persistent state, and it always belongs to the world's owner.</summary>
    public virtual bool UsePersistentMessage => false;

    public virtual bool AllowDispatchEventFromAnonymousUser => false;

    public abstract bool IsDirty { get; }

    /// <summary>Whether it shows a change that the sender may never have received. The persistent data is then applied again.</summary>
    public virtual bool IsUnconfirmed => false;

    public bool CanRequestSnapshot => IsSender;
    public bool CanRequestOwnership => MatchManager.Me is { } me && me.MemberId != ComponentOwnerMemberId;
    public bool CanRequestReleaseOwnership => IsSender && !SyncMonoBehaviourManager.IsMatchOwner;
    public bool CanDispatchEvent => AllowDispatchEventFromAnonymousUser || MatchManager.Me is not null;

    public Observable<WorldMessageEventArgs> OnReceiveEventAsObservable => _onReceiveEvent;

    [Inject]
    protected WorldMatchManager MatchManager { get; private set; }

    protected abstract string SyncTypeTag { get; }

    /// <summary>Called once, when the world is ready.</summary>
    /// <param name="latestData">What the world has stored of it, or null.</param>
    public virtual void OnInitialized(byte[]? latestData) { }

    public abstract byte[] GetData();

    public abstract void SetData(byte[] data);

    /// <summary>Called every frame once it is set up, also while its object is inactive.</summary>
    public virtual void SyncUpdate() { }

    public abstract void ClearIsDirty();

    /// <summary>This and the next two run on the device of the world's owner.</summary>
    public virtual void OnRequestSnapshot() => Snapshot();

    public virtual void OnRequestOwnership(int senderId) => ChangeComponentOwner(senderId);

    public virtual void OnRequestReleaseOwnership() => ReleaseOwnership();

    public void OnReceiveEvent(int senderId, byte[] data) => _onReceiveEvent.OnNext(new(senderId, data));

    /// <summary>Stores its data for members who join later. This and the next two work on the device of the world's owner only.</summary>
    public void Snapshot() => SyncMonoBehaviourManager.Snapshot(this);

    public bool ChangeComponentOwner(int newComponentOwnerMemberId) => SyncMonoBehaviourManager.ChangeComponentOwner(this, newComponentOwnerMemberId);

    public bool ReleaseOwnership() => SyncMonoBehaviourManager.ReleaseOwnership(this);

    public void RequestSnapshot() => SyncMonoBehaviourManager.RequestSnapshot(this);

    public void RequestOwnership() => SyncMonoBehaviourManager.RequestOwnership(this);

    public void RequestReleaseOwnership() => SyncMonoBehaviourManager.RequestReleaseOwnership(this);

    /// <summary>Sends an event to this component on every device, including this one.</summary>
    public void DispatchEvent(byte[]? data) => SyncMonoBehaviourManager.DispatchEvent(this, data);

    /// <summary>Returns its full tag, even before the component is created.</summary>
    public string MakeFullSyncTag() => $"wm{SyncTypeTag}{SyncInstanceTag}";

    public bool TryGetMatchMember(int memberId, [NotNullWhen(true)] out WorldMatchMember? member) =>
        MatchManager.Match.TryGetMember(memberId, out member);

    protected virtual void OnComponentOwnerChanged(int componentOwnerMemberId) { }

    protected override void OnCreate()
    {
        FullSyncTag = MakeFullSyncTag();
        SyncMonoBehaviourManager.Register(this);
        Disposable.Create(() => SyncMonoBehaviourManager.Unregister(this)).AddTo(this);
    }
}
