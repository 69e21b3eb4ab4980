namespace Tesmira.Worlds;

/// <summary>Keeps an object on a bone of a member's avatar. The member is chosen by role and, within it, by order of joining.</summary>
public sealed class WorldAvatarBoneAnchor : Component
{
    [Authored]
    private readonly WorldMatchMemberRole _role = WorldMatchMemberRole.Owner;

    [Authored]
    private readonly int _index;

    [Authored]
    private readonly string _targetBoneName = Bone.Head;

    /// <summary>If there is no such member, the object goes to the owner instead of back to its original place.</summary>
    [Authored]
    private readonly bool _fallbackTrackingHost;

    [Inject]
    private readonly WorldAvatarManager _avatarManager;

    private WorldPose _home;
    private SimpleWorldAvatarContext? _host;
    private SimpleWorldAvatarContext? _target;

    [Authored]
    public SceneObject Anchor { get; private set; }

    protected override int LateOrder => 30;

    protected override void OnStart()
    {
        _home = WorldPose.Of(Anchor);
        _host = Find(WorldMatchMemberRole.Owner, 0);
        _avatarManager
            .OnAvatarAdded.Merge(_avatarManager.OnBeforeAvatarRemoved)
            .AsUnitObservable()
            .Merge(_avatarManager.OnUpdated.AsUnitObservable())
            .Prepend(Unit.Default)
            .Subscribe(_ => _target = Find(_role, _index))
            .AddTo(this);
    }

    protected override void OnLate() => (BoneOf(_target) ?? (_fallbackTrackingHost ? BoneOf(_host) : null) ?? _home).ApplyTo(Anchor);

    private SimpleWorldAvatarContext? Find(WorldMatchMemberRole role, int index) =>
        _avatarManager
            .EnumerateAvatars()
            .Where(avatar => avatar.Member.Role == role)
            .OrderBy(static avatar => avatar.Member.MemberId)
            .ElementAtOrDefault(index);

    private WorldPose? BoneOf(SimpleWorldAvatarContext? avatar) =>
        avatar?.AvatarModerator.CharacterView.GetTransform(_targetBoneName) is { } bone ? WorldPose.Of(bone) : null;
}
