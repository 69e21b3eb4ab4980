using WorldAvatar = Tesmira.Worlds.SimpleWorldAvatarContext;

namespace Tesmira.Worlds;

/// <summary>The particle effects of furniture that appears or disappears, and of avatars that appear.</summary>
public sealed class RoomEffectController : Component
{
    [Authored]
    private readonly ParticleSystem _itemAppearEffect;

    [Authored]
    private readonly ParticleSystem _removeItemEffect;

    /// <summary>Each deactivates itself when it has played.</summary>
    [Authored("PlayerAppearEffect")]
    private readonly List<ParticleSystem> _playerAppearEffects = [];

    [Inject]
    private readonly WorldAvatarManager _avatarManager;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    /// <param name="scale">The furniture's size in cells.</param>
    public void PlayAppearEffect(Vector3 position, Vector3 scale)
    {
        _itemAppearEffect.ShapeScale = scale;
        Restart(_itemAppearEffect, position);
    }

    public void PlayRemoveItemEffect(Vector3 position) => Restart(_removeItemEffect, position);

    /// <summary>
    /// Plays the effect around each avatar that arrives from now on. Waits for the avatar's second active frame: it is positioned in the first, and
    /// another member's avatar is inactive until their device has sent its position.
    /// </summary>
    public void FollowArrivals(CancellationToken cancel)
    {
        _avatarManager
            .OnAvatarAdded.SelectMany(static avatar => avatar.Root.Each(Stage.Update).Skip(1).Take(1).Select(avatar.Root, static (_, root) => root))
            .Subscribe(root => PlayAvatarAppearEffect(root.Position with { Y = 0 }))
            .RegisterTo(cancel);
        _matchManager
            .Match.OnRoleChangedMember.Where(static member => member.Role == WorldMatchMemberRole.CollabUser)
            .Select(member => _avatarManager.FindAvatar(member.MemberId))
            .WhereNotNull()
            .Subscribe(guest => Welcome(guest, cancel))
            .RegisterTo(cancel);
    }

    /// <summary>A visitor who comes on stage has been there already, so they and the owner wave.</summary>
    private void Welcome(WorldAvatar guest, CancellationToken cancel)
    {
        PlayAvatarAppearEffect(guest.Root.Position with { Y = 0 });
        var owner = _avatarManager.EnumerateAvatars().FirstOrDefault(static avatar => avatar.Member.Role == WorldMatchMemberRole.Owner);
        // On stage a guest has a character of their own, which has to load.
        guest
            .AvatarModerator.OnAvatarConstructed.Take(1)
            .Subscribe(_ =>
            {
                foreach (var avatar in new[] { guest, owner }.OfType<WorldAvatar>())
                    OpeningEmote.PlayOnAsync(avatar.AvatarModerator, Gestures.Hello, cancel).Forget();
            })
            .RegisterTo(cancel);
    }

    private void PlayAvatarAppearEffect(Vector3 position) =>
        Restart(_playerAppearEffects.Find(static effect => !effect.Owner.Active) ?? _playerAppearEffects[0], position);

    private static void Restart(ParticleSystem effect, Vector3 position)
    {
        effect.Owner.Active = false;
        effect.Owner.Position = position;
        effect.Owner.Active = true;
    }
}
