namespace Tesmira.Worlds;

/// <summary>The gifts or the props on avatars: for each user one accessory and one emote.</summary>
internal sealed class WorldEquipment
{
    private readonly Dictionary<(string PumloId, WorldPropType Type), Worn> _worn = [];

    /// <summary>The avatar's first active object whose name has this ending.</summary>
    public static SceneObject? FindLocator(AvatarModerator avatar, string ending) =>
        avatar.CharacterView?.Transform.FindDeep(name => name.EndsWith(ending, StringComparison.Ordinal));

    /// <summary>False if the item was lost with the avatar's former body, for example after a change of look.</summary>
    public bool IsEquipped(string pumloId, WorldPropType type, int id, SceneObject locator) =>
        _worn.TryGetValue((pumloId, type), out var worn) && worn.Id == id && worn.Item != null && worn.Item.Parent == locator;

    /// <param name="motion">Ends when the item is taken off.</param>
    public SceneObject Equip(
        SimpleWorldAvatarContext avatar,
        WorldPropType type,
        int id,
        ObjectTemplate template,
        SceneObject locator,
        AnimationParameter? motion
    )
    {
        Remove(avatar.Member.PumloId, type);
        var item = template.Create(locator);
        _worn[(avatar.Member.PumloId, type)] = new(id, item, avatar.AvatarModerator, motion);
        if (motion != null && avatar.AvatarModerator.Controller.Animation is { } animation)
        {
            animation.EndHighPriorityGestureEmoteAnimations(motion.TargetLayer);
            animation.StartGiftAnimation(motion);
        }
        return item;
    }

    public void Remove(string pumloId, WorldPropType type)
    {
        if (!_worn.Remove((pumloId, type), out var worn))
            return;
        if (worn.Item != null)
            worn.Item.Destroy();
        if (worn.Avatar != null)
            worn.Avatar.Controller.Animation?.EndGiftAnimation(worn.Motion);
    }

    public void RemoveAll()
    {
        foreach (var (pumloId, type) in _worn.Keys.ToArray())
            Remove(pumloId, type);
    }

    private sealed record Worn(int Id, SceneObject Item, AvatarModerator Avatar, AnimationParameter? Motion);
}
