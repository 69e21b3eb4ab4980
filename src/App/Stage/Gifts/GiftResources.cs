/*
 * Extends MyResources with loading and checking of gift prefabs and of the avatar animations that
 * belong to them. The members share two path builders, so a check and a load of the same id look
 * at the same asset. An animation is checked before it is loaded, since the loader retries and a
 * missing one is normal.
 */
namespace Tesmira.Features;

/// <summary>Gifts and the avatar's movements with them, by gift id.</summary>
public static class GiftResources
{
    extension(MyResources)
    {
        public static Task<ObjectTemplate?> LoadGift(int id, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadWithEndlessRetryAsync<ObjectTemplate>(PathOf(id), unLoader, cancellationToken);

        public static bool CheckGift(int id) => MyResources.CheckAssetBundle(PathOf(id));

        /// <summary>Null for the many gifts that do not animate the avatar.</summary>
        public static async Task<AnimationParameter?> LoadGiftAnimationAsync(
            int id,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.CheckAssetBundle(MotionPathOf(id))
                ? await MyResources.LoadWithEndlessRetryAsync<AnimationParameter>(MotionPathOf(id), unLoader, cancellationToken)
                : null;
    }

    /// <summary>
    /// Pads the id to seven digits: 42 becomes GiftAnimation0000042.asset.
    /// </summary>
    private static string MotionPathOf(int id) => $"{MyResources.Root}Parameters/GiftAnimation/GiftAnimation{id:0000000}.asset";

    private static string PathOf(int id) => $"{MyResources.Root}Prefabs/Gift/Gift{id:0000000}.prefab";
}
