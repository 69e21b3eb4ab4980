/*
 * Looks below the avatar's transform for a locator for each authored mount and attaches the piece
 * there, provided the target's character is active in the scene.
 */
namespace Tesmira.Features;

/// <summary>Puts pieces on locators of the avatar. A piece whose locator is missing stays on the gift.</summary>
public sealed class MountGift : GiftBehaviour
{
    [Authored]
    private readonly List<MountObject> _mountObjects = [];

    public IReadOnlyList<MountObject> GetMountObjects() => _mountObjects;

    protected override bool SetUp()
    {
        if (Gift.Target == null || Gift.Target.CharacterView is not { Transform.ActiveInScene: true } character)
            return false;
        foreach (var mount in _mountObjects)
            if (character.Transform.FindDeep(name => name.EndsWith(mount.MobileType, StringComparison.Ordinal)) is { } locator)
                GiftCollisionHelper.Attach(mount.Piece, locator);
        return true;
    }

    public sealed class MountObject
    {
        /// <summary>
        /// The end of the locator's name, in matching case: "Head" would find "J_Head", but not
        /// "J_head" or "Head_J".
        /// </summary>
        [Authored]
        public string MobileType { get; set; } = "";

        [Authored]
        public SceneObject Piece { get; set; }
    }
}
