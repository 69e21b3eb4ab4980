/*
 * Loads the prefabs of backgrounds and floors and their textures in other colours, looking in the
 * slot's folder before the folder above it. Names of variants and the choice between .tga and .png
 * come from AvatarResources, so a change to those rules affects avatar parts and backgrounds
 * alike.
 */
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>Backgrounds and floors. Older ones lie outside of their slot's folder.</summary>
public static class BackgroundResources
{
    private const string Prefabs = MyResources.Root + "Prefabs/Background/";
    private const string Textures = MyResources.Root + "Textures/Background/";

    extension(MyResources)
    {
        public static async Task<ObjectTemplate?> LoadBackground(
            string partsId,
            string slot,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        )
        {
            // The flag is kept apart from the template: a prefab that is found but comes back as
            // null is not looked for again in the upper folder.
            var (found, template) = await MyResources.TryLoadAssetBundleAsync<ObjectTemplate>(
                $"{Prefabs}{slot}/{partsId}.prefab",
                unLoader,
                cancellationToken
            );
            // Only Slot.Background has the second place to look; other slots end with the result
            // of the first attempt.
            return found || slot != Slot.Background
                ? template
                : await MyResources.LoadAssetBundleAsync<ObjectTemplate>($"{Prefabs}{partsId}.prefab", unLoader, cancellationToken);
        }

        /// <summary>The variant of a texture for a colour such as "0003", or null.</summary>
        public static async Task<Texture?> LoadBackgroundTextureAsync(
            string presetTextureName,
            string indexString,
            string slot,
            AssetBundleMemoryUnLoader unLoader,
            CancellationToken cancellationToken
        ) =>
            AvatarResources.VariantName(presetTextureName, indexString) is { } name
            && AvatarResources.FindImage([$"{Textures}{slot}/{name}", Textures + name]) is { } path
                ? await MyResources.LoadAssetBundleAsync<Texture>(path, unLoader, cancellationToken)
                : null;
    }
}
