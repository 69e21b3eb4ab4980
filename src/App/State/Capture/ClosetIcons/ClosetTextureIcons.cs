/*
 * Makes an item's icon from its textures instead of photographing it. CreateAsync picks a path by
 * category, and that path loads the texture in the requested colour, joins a pair side by side if
 * there are two, and returns null if it finds nothing. Items made by creators get backgrounds and
 * tattoos through VariantAsync, from image URLs instead of asset bundles. Scaling to icon size
 * comes last, in CreateAsync.
 */
using static Tesmira.Avatars.AvatarCreatorVariantParam;

namespace Tesmira.Features;

/// <summary>Icons that are cut from an item's own textures: backgrounds, floors, lenses and tattoos.</summary>
public sealed class ClosetTextureIcons(IConfiguration configuration, NetworkImageFileCacheService images)
{
    private const string ColorContactMaskPath = "Tesmira/Images/ClosetIconPhoto/ColorContactMask";
    private const float MaskShrinkRatio = 0.96f;
    /// <summary>
    /// Counted in pixels of the lens images, since the pair is joined before TrimAndResize scales
    /// it.
    /// </summary>
    private const int PixelsBetweenEyes = 4;
    private const float BothDecalTextureBetweenWidthRatio = 0.05f;
    /// <summary>
    /// Applied after the resize, so the corners don't depend on the size of the source texture.
    /// </summary>
    private const float RoundedCornerRadius = 5;

    /// <exception cref="InvalidDataException">The item has no texture.</exception>
    public async Task<ClosetIconImage> CreateAsync(PartsSet item, string colorId, float scaleRatio, CancellationToken cancel)
    {
        // Lives until the method returns, so the loaded textures are still held while the icon is
        // cut and scaled.
        using var unLoader = new AssetBundleMemoryUnLoader();
        // The scale ratio affects lenses and tattoos only; a background or floor always fills the
        // whole icon square.
        var icon = item.CategoryEnum switch
        {
            PartsSetCategory.ColorContact => (await LensesAsync(item, colorId, unLoader, cancel))?.TrimAndResize(scaleRatio),
            PartsSetCategory.DecalTattoo => (await TattoosAsync(item, colorId, unLoader, cancel))?.ResizeToIconForDecal(scaleRatio),
            _ => (await BackgroundOrFloorAsync(item, colorId, unLoader, cancel))
                ?.Resize(ClosetIconImage.IconSize, ClosetIconImage.IconSize)
                .RoundCorners(RoundedCornerRadius),
        };
        return icon ?? throw new InvalidDataException($"{item} has no texture for an icon.");
    }

    /// <summary>
    /// Any texture that isn't an ImageTexture counts as missing, just like null.
    /// </summary>
    private static ClosetIconImage? ImageOf(Texture? texture) => texture is ImageTexture image ? ClosetIconImage.Of(image) : null;

    private static async Task<ClosetIconImage?> LensesAsync(
        PartsSet item,
        string colorId,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancel
    )
    {
        if (await MyResources.LoadColorContactAsync(item.OriginalType, item.Parts[0].Name, unLoader, cancel) is not { } contact)
            return null;
        var mask = ImageOf(App.Assets.Load<ImageTexture>(ColorContactMaskPath))!;
        var first = await LensAsync(contact.Tex);
        var second = await LensAsync(contact.Tex2);
        // One lens is enough when it serves both eyes or the second eye has none. A missing first
        // lens gives null even if the second exists.
        if (first is null || second is null || contact.Type == ColorContactType.Both || contact.Type2 == ColorContactType.None)
            return first;
        // Left and right are sides of the icon: the right eye's lens goes to the left, as on a
        // face seen from the front.
        var (left, right) = contact.Type == ColorContactType.Right ? (first, second) : (second, first);
        return ClosetIconImage.CombineBeside(left.Trim(), right.Trim(), PixelsBetweenEyes);

        // Prefers the texture of the same name in the requested colour and falls back to the
        // lens's own.
        async Task<ClosetIconImage?> LensAsync(Texture? lens) =>
            lens == null
                ? null
                : ImageOf(await MyResources.LoadTextureAsync(item.OriginalType, Slot.ColorContact, lens.Name, colorId, unLoader, cancel) ?? lens)
                    ?.ApplyMask(mask, MaskShrinkRatio);
    }

    private async Task<ClosetIconImage?> TattoosAsync(PartsSet item, string colorId, AssetBundleMemoryUnLoader unLoader, CancellationToken cancel)
    {
        // Works on a copy because the steps below write to the decal. Creator items need the decal
        // too, for the positions that decide the order of a pair.
        if ((await MyResources.LoadDecalAsync(item.OriginalType, item.Parts[0].Name, unLoader, cancel))?.Copy() is not { } decal)
            return null;
        decal.OriginalName = item.OriginalType;
        decal.TextureName = colorId;
        // Must finish before the decal's textures and positions are read below. Creator items take
        // their pictures from URLs instead.
        if (!item.IsCreator)
            await FaceDecalParameter.FixDecalParameterAsync([decal], unLoader, cancel);

        // Our own tattoos are drawn at their position on the face, small in a large texture.
        var first = item.IsCreator ? await VariantAsync(item, colorId, TypeTexture1, cancel) : ImageOf(decal.Tex)?.Trim();
        // If both halves use the same texture, a second picture would only repeat the first, so it
        // is left out.
        var second =
            item.IsCreator ? await VariantAsync(item, colorId, TypeTexture2, cancel)
            : decal.Uv2Enabled && decal.Tex2 != decal.Tex ? ImageOf(decal.Tex2)?.Trim()
            : null;
        if (first is null || second is null)
            return first;
        // The first picture goes left only if its Z is greater; on a tie it goes right. The gap
        // follows the joint width and is cut to whole pixels: 100 and 90 wide give 9.5, so 9.
        var (left, right) = decal.Uv1Left.Z > decal.Uv2Right.Z ? (first, second) : (second, first);
        return ClosetIconImage.CombineBeside(left, right, (int)((first.Width + second.Width) * BothDecalTextureBetweenWidthRatio));
    }

    private async Task<ClosetIconImage?> BackgroundOrFloorAsync(
        PartsSet item,
        string colorId,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancel
    )
    {
        if (item.IsCreator)
            return await VariantAsync(item, colorId, TypeMainTex, cancel);
        var part = item.Parts[0];
        // The sprite case must come first, because a SpriteRenderer is a Renderer too. One without
        // a sprite falls through to its first material's main texture; no renderer or no material
        // gives null.
        var texture = (await MyResources.LoadBackground(part.Name, part.Slot, unLoader, cancel))?.Root.GetBelow<Renderer>(inactiveToo: true) switch
        {
            SpriteRenderer { Sprite: { } sprite } => sprite.Texture,
            { SharedMaterials: [var material, ..] } => material.GetTexture(CharacterView.MainTex),
            _ => null,
        };
        return texture == null
            ? null
            : ImageOf(await MyResources.LoadBackgroundTextureAsync(texture.Name, colorId, part.Slot, unLoader, cancel) ?? texture);
    }

    private async Task<ClosetIconImage?> VariantAsync(PartsSet item, string colorId, string type, CancellationToken cancel)
    {
        // A missing parameter and an empty URL both mean that the item has no such picture, which
        // a tattoo with one half relies on.
        if (item.GetParam(type)?.GetImageUrl(ClosetUtil.ParseTextureName(colorId), configuration) is not { Length: > 0 } url)
            return null;
        var texture = await images.GetTextureAsync(url, cancel);
        // A dummy from the cache service counts as no image. The pixels must be taken before the
        // texture is destroyed on the next line.
        var image = NetworkImageFileCacheService.IsDummy(texture) ? null : ImageOf(texture);
        texture.Destroy();
        return image;
    }
}
