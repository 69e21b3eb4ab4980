/*
 * Thins out the object tree after collecting what renderers, skinning and colliders refer to. It
 * needs a normalized copy, because children are moved up by adding positions alone.
 */
namespace Tesmira.Avatars;

/// <summary>Removes the objects that neither render, deform a mesh, swing nor collide. Their children move up to the parent.</summary>
internal static class VrmGameObjectReducer
{
    public static void ReduceGameObject(AvatarCopy avatar, AvatarVrmSpringBones springs, ExportOption exportOption)
    {
        HashSet<SceneObject?> used =
        [
            avatar.Root,
            springs.Secondary,
            .. avatar.Renderers.Select(renderer => renderer.Owner),
            .. avatar.Skinned.SelectMany(renderer => renderer.Bones),
            .. springs.ColliderGroups.Select(group => group.Node),
        ];
        // With Reduction, a chain A-B-C-D rooted at A has C and D cut off but not B. A "Pivot"
        // child goes with everything below it.
        var cutOff = springs
            .Chains.SelectMany(chain => chain.RootBone.Children)
            .SelectMany(child =>
                child.Name.Contains("Pivot") ? child.SelfAndBelow() : child.SelfAndBelow().Where(part => exportOption.Reduction && part != child)
            )
            .ToHashSet();
        // Being used outweighs being cut off, which in turn outweighs IsKept. The array is needed
        // because the loop changes the tree.
        foreach (var part in avatar.Root.SelfAndBelow().Where(part => !used.Contains(part) && (cutOff.Contains(part) || !IsKept(part))).ToArray())
        {
            foreach (var child in part.Children.ToArray())
            {
                child.SetParent(part.Parent, Keep.Local);
                // A child at height 0.2 under a part at height 1 ends at 1.2, its old place.
                child.LocalPosition += part.LocalPosition;
            }
            part.DestroyNow();
        }

        bool IsKept(SceneObject part) =>
            springs.Swings(part)
            || Bone.Names.Contains(part.Name)
            || part.Name.Contains("Breast")
            || (exportOption.KeepAcc && part.Name.StartsWith("ACC_"));
    }
}
