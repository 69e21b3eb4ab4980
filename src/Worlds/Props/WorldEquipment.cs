namespace Tesmira.Worlds;

/// <summary>The gifts or the props on avatars: for each user one accessory and one emote.</summary>
internal sealed class WorldEquipment
{
    private readonly Dictionary<(string PumloId, WorldPropType Type), Worn> _worn = [];

    /// <summary>The avatar's first active object whose name has this ending.</summary>
    public static SceneObject? FindLocator(AvatarModerator avatar, string ending) =>
        avatar.CharacterView?.Transform.FindDeep(name => name.EndsWith(ending, StringComparison.Ordinal));

    /// <summary>False if the thing was lost with the avatar's former body, for example after a change of look.</summary>
    public bool IsEquipped(string pumloId, WorldPropType type, int id, SceneObject locator) =>
        _worn.TryGetValue((pumloId, type), out var worn) && worn.Id == id && worn.Thing != null && worn.Thing.Parent == locator;

    /// <param name="motion">Ends when the thing is taken off.</param>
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
        var thing = template.Create(locator);
        _worn[(avatar.Member.PumloId, type)] = new(id, thing, avatar.AvatarModerator, motion);
        if (motion != null && avatar.AvatarModerator.Controller.Animation is { } animation)
        {
            animation.EndHighPriorityGestureEmoteAnimations(motion.TargetLayer);
            animation.StartGiftAnimation(motion);
        }
        return thing;
    }

    public void Remove(string pumloId, WorldPropType type)
    {
        if (!_worn.Remove((pumloId, type), out var worn))
            return;
        if (worn.Thing != null)
            worn.Thing.Destroy();
        if (worn.Avatar != null)
            worn.Avatar.Controller.Animation?.EndGiftAnimation(worn.Motion);
    }

    public void RemoveAll()
    {
        foreach (var (pumloId, type) in _worn.Keys.ToArray())
            Remove(pumloId, type);
    }

    private sealed record Worn(int Id, SceneObject Thing, AvatarModerator Avatar, AnimationParameter? Motion);
}
