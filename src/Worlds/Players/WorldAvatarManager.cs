/*
 * Keeps one avatar context per member, keyed by member id, in step with the match. Setup registers
 * the manager with the avatar service and sends present members, newcomers and role changes alike
 * through Load, which creates an avatar or reloads the one it knows. Unload takes a leaver's
 * avatar out again. The lookups read the same dictionary, so they give null for a member whose
 * avatar hasn't been created yet.
 */
namespace Tesmira.Worlds;

/// <summary>One avatar for each member. While the world runs, they take the place of those on the live's stage.</summary>
public sealed class WorldAvatarManager(
    AvatarManagerService avatarManagerService,
    WorldMatchManager matchManager,
    SimpleWorldAvatarLoader loader,
    WorldSyncComponentManager syncComponentManager
) : IAvatarManager
{
    private readonly Dictionary<int, SimpleWorldAvatarContext> _avatars = [];
    /// <summary>
    /// Emits at the end of Load, when the avatar can be found here and has been given its member. A
    /// reload emits nothing.
    /// </summary>
    private readonly Subject<SimpleWorldAvatarContext> _onAvatarAdded = new();
    private readonly Subject<SimpleWorldAvatarContext> _onBeforeAvatarRemoved = new();
    private readonly ReactiveProperty<bool> _isInitialized = new();
    private readonly CompositeDisposable _subscriptions = [];

    public ReadOnlyReactiveProperty<bool> IsInitialized => _isInitialized;
    public Observable<SimpleWorldAvatarContext> OnAvatarAdded => _onAvatarAdded;

    /// <summary>Emits the avatars that are there now, and then each new one.</summary>
    public Observable<SimpleWorldAvatarContext> PresentAndAddedAvatars => _onAvatarAdded.Prepend([.. _avatars.Values]);

    /// <summary>Emits when an avatar is being removed: it can no longer be found here, but its objects still exist.</summary>
    public Observable<SimpleWorldAvatarContext> OnBeforeAvatarRemoved => _onBeforeAvatarRemoved;

    public bool DisableDefaultAvatarSystem => true;
    public bool IsActive => true;
    public bool ShouldHideLocalAvatar => true;
    public bool IsSelfAvatarShown => matchManager.Me is not null;
    public bool IsOtherAvatarShown => true;
    public bool ShouldHideBackground => true;
    public Observable<string> OnUpdated => matchManager.Match.OnUpdated.Select(static _ => "MatchUpdated");

    Observable<AvatarModerator> IAvatarManager.OnAvatarAdded => _onAvatarAdded.Select(static avatar => avatar.AvatarModerator);

    public void Setup()
    {
        var match = matchManager.Match;
        avatarManagerService.Register(this).AddTo(_subscriptions);
        // Present members come first, as a snapshot, so that nobody who joined before Setup is
        // left out. A role change of a known member only reloads their avatar.
        match.OnAddMember.Merge(match.OnRoleChangedMember).Prepend([.. match.EnumerateAllMembers()]).Subscribe(Load).AddTo(_subscriptions);
        match.OnRemoveMember.Subscribe(Unload).AddTo(_subscriptions);
        // Set last, after the members already present have gone through Load.
        _isInitialized.Value = true;
    }

    public IReadOnlyCollection<SimpleWorldAvatarContext> EnumerateAvatars() => _avatars.Values;

    /// <summary>
    /// False for every avatar while there is no own member, because an id never equals null.
    /// </summary>
    public bool IsMyAvatar(SimpleWorldAvatarContext avatar) => avatar.Member.MemberId == matchManager.Me?.MemberId;

    public SimpleWorldAvatarContext? FindMyAvatar() => matchManager.Me is { } me ? FindAvatar(me.MemberId) : null;

    public SimpleWorldAvatarContext? FindAvatar(int memberId) => _avatars.GetValueOrDefault(memberId);

    public AvatarModerator? FindAvatar(string pumloId) =>
        matchManager.Match.TryGetMemberByPumloId(pumloId, out var member) ? FindAvatar(member.MemberId)?.AvatarModerator : null;

    public IEnumerable<AvatarModerator> GetAvatars() => _avatars.Values.Select(static avatar => avatar.AvatarModerator);

    public void Dispose()
    {
        // Ends the subscriptions first, so that no member event changes the dictionary while its
        // avatars are disposed.
        _subscriptions.Dispose();
        foreach (var avatar in _avatars.Values)
            avatar.Dispose();
        _avatars.Clear();
    }

    private void Load(WorldMatchMember member)
    {
        if (FindAvatar(member.MemberId) is { } known)
        {
            known.Reload(member);
            return;
        }
        var avatar = loader.CreateContext(member);
        // Stored before the steps below, so that whatever they trigger can already find the
        // avatar.
        _avatars[member.MemberId] = avatar;
        // Each registration is bound to the avatar's root object and ends with it, which is why
        // Unload doesn't unregister anything.
        foreach (var component in avatar.SyncComponents)
            syncComponentManager.Register(component).AddTo(avatar.Root);
        avatar.Reload(member);
        _onAvatarAdded.OnNext(avatar);
    }

    private void Unload(WorldMatchMember member)
    {
        // A member without an avatar is ignored, so a repeated removal emits nothing.
        if (!_avatars.Remove(member.MemberId, out var avatar))
            return;
        _onBeforeAvatarRemoved.OnNext(avatar);
        avatar.Dispose();
    }
}
