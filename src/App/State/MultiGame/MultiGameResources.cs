/*
 * Builds the bundle paths for games, their animations and world props, and loads them through
 * MyResources, as if the methods were its own static members. A launcher and a prop's animation
 * are optional: they are looked up first and give null if absent. Props and their animations use
 * the retrying loader, the others the plain one.
 */
namespace Tesmira.Features;

/// <summary>What games and worlds bring in their bundles.</summary>
public static class MultiGameResources
{
    extension(MyResources)
    {
        public static Task<T?> LoadMultiGameAssetAsync<T>(
            string serviceName,
            string name,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        )
            where T : EngineObject => MyResources.LoadAssetBundleAsync<T>(PathOf(serviceName, name), unLoader, cancellationToken);

        // The service name is both the folder and the prefix of the prefab: "abc" gives
        // MultiGames/abc/abc_Initializer.prefab. Unlike the launcher, it is requested without a
        // check.
        public static Task<ObjectTemplate?> LoadMultiGameInitializerAsync(
            string serviceName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.LoadAssetBundleAsync<ObjectTemplate>(
                $"{MyResources.Root}MultiGames/{serviceName}/{serviceName}_Initializer.prefab",
                unLoader,
                cancellationToken
            );

        /// <summary>Null for a game that brings an initializer instead.</summary>
        public static async Task<ObjectTemplate?> LoadMultiGameLauncherAsync(
            string serviceName,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.CheckAssetBundle(PathOf(serviceName, "GameLauncher.prefab"))
                ? await MyResources.LoadMultiGameAssetAsync<ObjectTemplate>(serviceName, "GameLauncher.prefab", unLoader, cancellationToken)
                : null;

        // The id is padded to seven digits, so 42 loads MultiGameAnimation0000042.asset; a longer
        // id is written in full.
        public static Task<AnimationParameter?> LoadMultiGameAnimationAsync(
            int id,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.LoadAssetBundleAsync<AnimationParameter>(
                $"{MyResources.Root}Parameters/Animation/MultiGameAnimation{id:0000000}.asset",
                unLoader,
                cancellationToken
            );

        // No check comes first, as it does for the prop's animation, so the id should belong to an
        // existing prefab.
        public static Task<ObjectTemplate?> LoadWorldPropAsync(int id, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadWithEndlessRetryAsync<ObjectTemplate>(
                $"{MyResources.Root}Prefabs/WorldProp/WorldProp{id:0000000}.prefab",
                unLoader,
                cancellationToken
            );

        /// <summary>Most props have none.</summary>
        public static async Task<AnimationParameter?> LoadWorldPropAnimationAsync(
            int id,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.CheckAssetBundle(PropMotionPathOf(id))
                ? await MyResources.LoadWithEndlessRetryAsync<AnimationParameter>(PropMotionPathOf(id), unLoader, cancellationToken)
                : null;
    }

    /// <summary>
    /// The name must include its extension, as "GameLauncher.prefab" does.
    /// </summary>
    internal static string PathOf(string serviceName, string name) => $"{MyResources.Root}MultiGames/{serviceName}/{name}";

    /// <summary>
    /// Shared by the check and the load, so that both look at the same path: 42 gives
    /// WorldPropAnimation0000042.asset.
    /// </summary>
    private static string PropMotionPathOf(int id) => $"{MyResources.Root}Parameters/WorldPropAnimation/WorldPropAnimation{id:0000000}.asset";
}
