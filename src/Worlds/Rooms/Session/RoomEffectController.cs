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
        // A visitor who joins in has been there already.
        _matchManager
            .Match.OnRoleChangedMember.Where(static member => member.Role == WorldMatchMemberRole.CollabUser)
            .Select(member => _avatarManager.FindAvatar(member.MemberId))
            .WhereNotNull()
            .Subscribe(avatar => PlayAvatarAppearEffect(avatar.Root.Position with { Y = 0 }))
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
