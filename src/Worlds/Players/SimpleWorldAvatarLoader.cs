namespace Tesmira.Worlds;

public enum WorldAvatarLoadMode
{
    Original,
    Vrm,

    /// <summary>VRM for visitors only.</summary>
    Auto,
}

/// <summary>Makes a member's avatar: the world's player template, with a moderator inside that follows the member's motion.</summary>
public sealed class SimpleWorldAvatarLoader(
    IAppPumloIdHolder user,
    AvatarModerator.Factory avatarModeratorFactory,
    AvatarManagerService avatarManagerService,
    LocalMotionSyncService localMotionSyncService,
    SarnetAvatarSource.Factory sarnetAvatarSourceFactory,
    WorldGameContextHolder contextHolder
)
{
    private readonly ReactiveProperty<WorldAvatarLoadMode> _loadMode = new(WorldAvatarLoadMode.Auto);
    private ObjectTemplate _rootPrefab = null!;

    /// <summary>A change reloads every avatar.</summary>
    public WorldAvatarLoadMode LoadMode
    {
        get => _loadMode.Value;
        set => _loadMode.Value = value;
    }

    public void SetRootPrefab(ObjectTemplate template) => _rootPrefab = template;

    public SimpleWorldAvatarContext CreateContext(WorldMatchMember member)
    {
        var root = contextHolder.GameContext.InstantiatePrefab(_rootPrefab);
        var factory = root.Get<Installer>() is null ? avatarModeratorFactory : Container.Of(root).Resolve<AvatarModerator.Factory>();
        var moderator = factory.Create();
        moderator.Owner.SetParent(root, Keep.Local);
        // Its colliders are for gifts, which must never move people. Nothing pushes a kinematic body.
        moderator.Owner.Add<RigidBody>().Kinematic = true;

        var isMine = member.PumloId == user.PumloId;
        var localSource = isMine ? avatarManagerService.LocalAvatarSource : null;
        localSource?.ResetRotation();
        var source = new WorldAvatarSourceSyncComponent(member.MemberId, "a", localSource, localMotionSyncService, sarnetAvatarSourceFactory);
        moderator.SetSource(source.AvatarSource);
        var background = new WorldAvatarBackgroundHolder();
        moderator.SetAvatarBackground(background);

        var player = root.Require<WorldPlayer>();
        player.SetupWorldPlayer(member, isMine);
        player.RegisterFeature(background);
        return new SimpleWorldAvatarContext(_loadMode, member, player, moderator, [source]);
    }
}

/// <summary>Keeps the background and the floor that an avatar wears, instead of showing them.</summary>
public sealed class WorldAvatarBackgroundHolder : IAvatarBackground
{
    private readonly ReactiveProperty<IReadOnlyList<Part>?> _backgroundParts = new();

    public ReadOnlyReactiveProperty<IReadOnlyList<Part>?> BackgroundParts => _backgroundParts;

    public Task ReloadAsync(AvatarType avatarType, IEnumerable<Part> parts, CancellationToken cancellationToken)
    {
        _backgroundParts.Value = [.. parts];
        return Task.CompletedTask;
    }
}
