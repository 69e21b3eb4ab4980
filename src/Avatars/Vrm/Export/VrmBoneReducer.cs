namespace Tesmira.Avatars;

/// <summary>Leaves each skinned mesh the bones of the body and the first of each chain. Other weights go to the nearest kept bone above.</summary>
internal static class VrmBoneReducer
{
    public static void ReduceBone(AvatarCopy avatar, AvatarVrmSpringBones springs)
    {
        HashSet<string> kept = [.. Bone.Names, .. Bone.BreastNames, .. springs.Chains.Select(chain => chain.RootBone.Name)];
        foreach (var renderer in avatar.Skinned)
        {
            renderer.Rebind([.. renderer.Bones.Select(bone => GetTargetBone(bone!) ?? bone!)]);

            SceneObject? GetTargetBone(SceneObject? bone) =>
                bone == null || kept.Contains(bone.Name) || bone == renderer.RootBone ? bone : GetTargetBone(bone.Parent);
        }
    }
}
