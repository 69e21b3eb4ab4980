/*
 * Adds the loaders of room prefabs to MyResources: each builds a path below MyResources.Root and
 * passes it, with the caller's unloader and token, to LoadAssetBundleAsync, whose result may be
 * null.
 */
namespace Tesmira.Features;

/// <summary>What rooms need from the bundles.</summary>
public static class RoomResources
{
    /// <summary>
    /// The block names no receiver, so its methods are called on the type, as in
    /// MyResources.LoadRoomSplashImageAsync(...).
    /// </summary>
    extension(MyResources)
    {
        // The name is the prefab's, without its extension: "chair" loads
        // Prefabs/Room/RoomItem/Furniture/chair.prefab below the root.
        public static Task<ObjectTemplate?> LoadRoomFurnitureAsync(
            string name,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            MyResources.LoadAssetBundleAsync<ObjectTemplate>(
                $"{MyResources.Root}Prefabs/Room/RoomItem/Furniture/{name}.prefab",
                unLoader,
                cancellationToken
            );

        public static Task<ObjectTemplate?> LoadRoomSplashImageAsync(AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadAssetBundleAsync<ObjectTemplate>(
                $"{MyResources.Root}Prefabs/RoomLive/RoomSplashImage.prefab",
                unLoader,
                cancellationToken
            );

        public static Task<ObjectTemplate?> LoadRoomSplashImage2Async(AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadAssetBundleAsync<ObjectTemplate>(
                $"{MyResources.Root}Prefabs/RoomLive/RoomSplashImage2.prefab",
                unLoader,
                cancellationToken
            );
    }
}
