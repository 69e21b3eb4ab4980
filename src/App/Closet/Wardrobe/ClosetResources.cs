/*
 * Adds a static loader to MyResources that builds the icon's path from a thumbnail name given
 * without its extension: <c>hat</c> becomes <c>Images/ClosetIcon/hat.png</c> below Root.
 */
namespace Tesmira.Features;

/// <summary>Pictures of what is in the wardrobe.</summary>
public static class ClosetResources
{
    extension(MyResources)
    {
        public static Task<Sprite?> LoadClosetIconAsync(string thumbnail, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadAssetBundleAsync<Sprite>($"{MyResources.Root}Images/ClosetIcon/{thumbnail}.png", unLoader, cancellationToken);
    }
}
