/*
 * Turns the names of avatar images into asset paths and loads them from asset bundles. Parameter
 * bundles are found by product through LoadBundleAsync, while textures and poses are found by
 * their own name, whose prefix FolderOf maps to a folder. The caller's unloader and cancellation
 * token are handed on to each load.
 */
namespace Tesmira.Features;

/// <summary>Textures and poses of stamps and other images of the avatar. The prefix of a name tells its folder.</summary>
public static class AvatarImageResources
{
    /// <summary>
    /// Prefixes that mean the same folder for textures and poses alike. Those valid for one kind
    /// only, such as "AS" or "PS", are passed in by the loading method.
    /// </summary>
    private static readonly (string Prefix, string Folder)[] Shared = [("MiniAvatar", "MiniAvatar"), ("ReactionStamp", "ReactionStamp")];

    extension(MyResources)
    {
        public static Task<AvatarImageParameterBundle?> LoadAvatarStampParameterBundleAsync(
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancel
        ) => LoadBundleAsync("AvatarStamp", unLoader, cancel);

        public static Task<AvatarImageParameterBundle?> LoadReactionStampParameterBundleAsync(
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancel
        ) => LoadBundleAsync("ReactionStamp", unLoader, cancel);

        public static Task<AvatarImageParameterBundle?> LoadMiniAvatarParameterBundleAsync(
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancel
        ) => LoadBundleAsync("MiniAvatar", unLoader, cancel);
    }

    extension(IMyResourceLoader resourceLoader)
    {
        // "AS0001_Words_ja" leads to Textures/AvatarImage/AvatarStamp/AS0001_Words_ja.png below
        // the root.
        public Task<Texture?> LoadAvatarImageTexture(string name, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            resourceLoader.LoadAssetBundleAsync<Texture>(
                $"{MyResources.Root}Textures/AvatarImage/{FolderOf(name, ("AS", "AvatarStamp"))}/{name}.png",
                unLoader,
                cancellationToken
            );

        public Task<DevPoseParameter?> LoadAvatarImagePoseAsync(string name, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken)
        {
            // Poses are stored by body, which is estimated from the name alone, so a pose's name
            // must reveal its body as well as its kind.
            var body = OriginalUtil.EstimateAll([name]);
            var kind = FolderOf(name, ("PS", "AvatarStamp"), ("AP", "AvatarPrint"));
            return resourceLoader.LoadAssetBundleAsync<DevPoseParameter>(
                $"{MyResources.Root}Parameters/Pose/{body}/AvatarImage/{kind}/{name}.asset",
                unLoader,
                cancellationToken
            );
        }
    }

    private static Task<AvatarImageParameterBundle?> LoadBundleAsync(string product, AssetBundleMemoryUnLoader unLoader, CancellationToken cancel) =>
        MyResources.LoadAssetBundleAsync<AvatarImageParameterBundle>(
            $"{MyResources.Root}Parameters/AvatarImage/{product}ParameterBundle.asset",
            unLoader,
            cancel
        );

    /// <summary>
    /// The caller's prefixes are tried before the shared ones; the first match wins, and case
    /// matters. Without a match the default tuple has a null folder, which becomes an empty one in
    /// the path.
    /// </summary>
    private static string FolderOf(string name, params (string Prefix, string Folder)[] folders) =>
        folders.Concat(Shared).FirstOrDefault(kind => name.StartsWith(kind.Prefix, StringComparison.Ordinal)).Folder ?? "";
}
