/*
 * Loads closet icons as sprites, each from an asset path built out of its thumbnail name.
 */
namespace Tesmira.Features;

/// <summary>Icons of the closet's items.</summary>
public static class ClosetResources
{
    extension(MyResources)
    {
        public static Task<Sprite?> LoadClosetIconAsync(string thumbnail, AssetBundleMemoryUnLoader unLoader, CancellationToken cancellationToken) =>
            MyResources.LoadAssetBundleAsync<Sprite>(MyResources.GetClosetIconAssetBundlePath(thumbnail), unLoader, cancellationToken);

        // Puts no separator after Root and appends ".png" itself, so pass the thumbnail without
        // extension.
        public static string GetClosetIconAssetBundlePath(string thumbnail) => $"{MyResources.Root}Images/ClosetIcon/{thumbnail}.png";
    }
}
