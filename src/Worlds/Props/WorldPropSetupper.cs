/*
 * Places a freshly equipped prop in layers: it picks the body type's variant, resets it, applies
 * the master's placement, adds the body type's adjustment, then places the child parts. The order
 * matters, since the adjustment adds to what the master's placement has set.
 */
namespace Tesmira.Worlds;

/// <summary>Fits a prop to the avatar that has taken it.</summary>
public static class WorldPropSetupper
{
    public static void SetupProp(SceneObject propRoot, WorldPropMaster master, AvatarModerator avatar)
    {
        var bodyType = avatar.Original == Original.M001 ? WorldPropAvatarBodyType.TypeM : WorldPropAvatarBodyType.TypeF;
        var own = master.BodyTypeOptions.Find(option => option.TargetBodyType == bodyType);
        var other = master.BodyTypeOptions.Find(option => option.TargetBodyType != bodyType);
        var target = propRoot;
        // Unless both variants are found, the root itself is placed and neither is switched.
        if (FindVariant(propRoot, own) is { } shown && FindVariant(propRoot, other) is { } hidden)
        {
            hidden.Active = false;
            shown.Active = true;
            target = shown;
        }

        target.LocalPosition = Vector3.Zero;
        target.LocalRotation = Quaternion.Identity;
        Adjust(target, master.TransformOption, master.ApplyRootMotion);
        // Only the offset grows with the avatar: a position of 0.1 plus 0.02 at scale 1.5 gives
        // 0.13.
        own?.AdjustTransformOption.AddTo(target, avatar.Controller.GetRootLocalScale());
        foreach (var group in master.ChildGroups)
        foreach (var child in group.Children.Where(static child => child.Path != ""))
            if (target.FindPath($"{group.Path}/{child.Path}") is { } part)
            {
                // Paths start at the chosen variant, so parts of the hidden one stay untouched.
                Adjust(part, child.TransformOption, child.ApplyRootMotion);
                part.Active = true;
            }
    }

    private static SceneObject? FindVariant(SceneObject propRoot, WorldPropMasterBodyTypeOption? option) =>
        option is { GameObjectPath: not "" } ? propRoot.FindPath(option.GameObjectPath) : null;

    private static void Adjust(SceneObject part, WorldPropMasterTransformOption placement, bool? applyRootMotion)
    {
        placement.ApplyTo(part);
        if (applyRootMotion is { } isOn)
            part.Get<Animator>()?.RootMotion = isOn;
    }
}
