/*
 * Ties a member to their player object and avatar moderator. The constructor only wires
 * subscriptions; Reload picks the avatar's format and starts loading it, when called or when the
 * shared load mode changes. Dispose destroys Root, to which those subscriptions and the turns of
 * TurnTo are bound.
 */
namespace Tesmira.Worlds;

/// <summary>One member's avatar. Whatever belongs to it is bound to its <see cref="Root"/>.</summary>
public sealed class SimpleWorldAvatarContext : IDisposable
{
    private const float TurnSeconds = 0.25f;

    private readonly ReadOnlyReactiveProperty<WorldAvatarLoadMode> _loadMode;

    public SimpleWorldAvatarContext(
        ReadOnlyReactiveProperty<WorldAvatarLoadMode> loadMode,
        WorldMatchMember member,
        WorldPlayer player,
        AvatarModerator moderator,
        IReadOnlyList<IWorldSyncComponent> syncComponents
    )
    {
        _loadMode = loadMode;
        Member = member;
        Root = player.Owner;
        WorldPlayer = player;
        AvatarModerator = moderator;
        SyncComponents = syncComponents;
        // Subscribing replays the current mode, and skipping that keeps construction from loading,
        // so the first load needs a call to Reload.
        loadMode.Skip(1).Subscribe(_ => Reload(Member)).AddTo(Root);
        // The world moves it, not the tracked face.
        moderator.Controller.Initialized.Subscribe(_ => moderator.Controller.FreezeAvatarPosition = true).AddTo(Root);
    }

    public WorldMatchMember Member { get; private set; }
    public SceneObject Root { get; }
    public WorldPlayer WorldPlayer { get; }
    public AvatarModerator AvatarModerator { get; }
    public IReadOnlyList<IWorldSyncComponent> SyncComponents { get; }
    public bool StandsStill => WorldPlayer.StandsStill;

    public ReadOnlyReactiveProperty<bool> IsLoading => AvatarModerator.IsLoading;

    public void Reload(WorldMatchMember member)
    {
        // Stored because a later mode change reloads with this member, whose role may decide the
        // format.
        Member = member;
        WorldPlayer.Member = member;
        // Under Auto the role decides: a Visitor gets VRM, an Owner the original. Under Vrm or
        // Original it has no say.
        var isVrm = (_loadMode.CurrentValue, member.Role) is (WorldAvatarLoadMode.Vrm, _) or (WorldAvatarLoadMode.Auto, WorldMatchMemberRole.Visitor);
        AvatarModerator.ChangeLoadMode(isVrm ? AvatarLoadMode.Vrm : AvatarLoadMode.Original);
        AvatarModerator.ReloadAvatarDirect(member.PumloId);
        Root.Name = $"{member.PumloId}-{member.MemberId}-{member.Role}-{(isVrm ? "VRM" : "ORIGINAL")}";
    }

    public float YawTo(SceneObject friend) => Rotations.Look(friend.Position - Root.Position, Vector3.UnitY).ToAngles().Y;

    public void TurnTo(float yaw)
    {
        var start = Root.Angles;
        var turn = Rotations.Difference(start.Y, yaw);
        // Each step adds to the yaw captured at the start, so steps don't accumulate, and X and Z
        // return to their starting values.
        Tween.Value(0, turn, TurnSeconds, angle => Root.Angles = start with { Y = start.Y + angle }).BoundTo(Root);
    }

    public void Dispose()
    {
        if (Root == null)
            return;
        // The moderator's object sits below Root, so it must be released before Root goes.
        AvatarModerator.Release();
        // Destroyed at once: the next member may get the same id, and with it the same names for the avatar's components.
        Root.DestroyNow();
    }
}
