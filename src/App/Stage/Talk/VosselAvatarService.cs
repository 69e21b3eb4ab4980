namespace Tesmira.Features;

/// <summary>Keeps an avatar for each member of a talk. They stand so far apart that no member's camera sees another, nor another's sky.</summary>
public sealed class VosselAvatarService(AppDataHolder appDataHolder, VosselAvatar.Factory avatarFactory, ElasticMotionSyncService motionSyncService)
{
    public const float AvatarDistance = 15;

    /// <summary>Skies are too wide to stand side by side, so each also stands farther back, beyond the range of the other cameras.</summary>
    private const float AvatarDepth = 200;

    private readonly ReactiveProperty<IReadOnlyList<VosselAvatar>> _avatars = new([]);
    private readonly VosselAvatarLayout _layout = new();
    private IAvatarSource? _localAvatarSource;

    /// <summary>The host's first, then those of the guests.</summary>
    public ReadOnlyReactiveProperty<IReadOnlyList<VosselAvatar>> Avatars => _avatars;

    public void Setup(IAvatarSource localAvatarSource)
    {
        _localAvatarSource = localAvatarSource;
        Clear();
    }

    public void UpdateStatus(Vossel vossel) => Keep(string.IsNullOrEmpty(vossel.VosselId) ? [] : [.. vossel.MemberIds]);

    public void Clear() => Keep([]);

    /// <summary>Adds avatars for new members and removes those of members who left. The others are neither loaded again nor moved.</summary>
    private void Keep(string[] members)
    {
        var before = _avatars.Value;
        if (before.Select(static avatar => avatar.PumloId).SequenceEqual(members))
            return;
        _avatars.Value = [.. members.Select(id => before.FirstOrDefault(avatar => avatar.PumloId == id) ?? Create(id))];
        foreach (var gone in before.Where(avatar => !members.Contains(avatar.PumloId)))
        {
            _layout.FreePosition(gone.PumloId);
            gone.Owner.Destroy();
        }
    }

    private VosselAvatar Create(string pumloId)
    {
        var avatar = avatarFactory.Create();
        if (pumloId == appDataHolder.PumloId)
            avatar.Setup(pumloId, _localAvatarSource, new LocalCameraSource(App.Scene.MainCamera!.Owner));
        else
            avatar.Setup(pumloId, avatar.Avatar.Owner.Get<RemoteAvatarSource>()?.AvatarSource, new RemoteCameraSource(pumloId, motionSyncService));
        avatar.LoadAvatar();
        var slot = _layout.AllocPosition(pumloId) + 1;
        avatar.SetPosition(-slot * AvatarDistance, 0, -slot * AvatarDepth);
        return avatar;
    }
}
