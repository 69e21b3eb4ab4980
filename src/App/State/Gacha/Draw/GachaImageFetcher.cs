/*
 * Puts pictures of prizes, bonuses and guarantees into UI images, either from built-in resources
 * or by download. UpdateRewardImage passes a bonus on to UpdateBonusImage, which downloads only
 * for avatar items, through FetchThumbnailToImageAsync. That method repeats FetchThumbnailAsync
 * until a texture arrives, then ties the texture's lifetime to the element with SetOwnedTexture.
 * Built-in resources skip that step, so they are not destroyed with the element.
 */
namespace Tesmira.Features;

/// <summary>Fetches the images of prizes and bonuses.</summary>
public sealed class GachaImageFetcher(IHttpClient httpClient, IConfiguration configuration)
{
    /// <summary>Shows a downloaded texture, which is destroyed together with the element.</summary>
    public static void SetOwnedTexture(Texture texture, TextureImage image)
    {
        image.Texture = texture;
        // The subscription captures this texture rather than reading the image later, so it is
        // destroyed even if the image shows something else by then.
        image.Owner.Destroyed.Subscribe(_ => texture.Destroy());
    }

    /// <summary>Null if it can't be loaded.</summary>
    public async Task<Texture?> FetchThumbnailAsync(PartsSet partsSet, string? colorId, CancellationToken cancellationToken) =>
        ThumbnailUrlOf(partsSet, colorId) is { Length: > 0 } url
            ? (await httpClient.GetTextureAsync(url, cancellationToken: cancellationToken)).Result
            : null;

    /// <summary>Retries until it has loaded, since a list of prizes stays visible. Null for an item without an image.</summary>
    public async Task<Texture?> FetchThumbnailToImageAsync(
        TextureImage image,
        PartsSet? partsSet,
        string? colorId,
        CancellationToken cancellationToken
    )
    {
        cancellationToken.ThrowIfCancellationRequested();
        // Clears what the element showed before, which would otherwise stay visible during the
        // download.
        image.Texture = MyResources.LoadResourcesTexture2D("Closet/BlankSquare");
        // Must come before the retry: an empty URL yields null on each attempt, so the loop would
        // run until cancelled.
        if (partsSet is null || ThumbnailUrlOf(partsSet, colorId) == "")
            return null;
        var texture = await NetworkUtil.RepeatUntilAsync(
            static texture => texture is not null,
            () => FetchThumbnailAsync(partsSet, colorId, cancellationToken),
            cancellationToken
        );
        // The element may have gone, or the token been cancelled, during the download. The texture
        // then has no owner to destroy it, so it is destroyed below.
        if (image != null && !cancellationToken.IsCancellationRequested)
        {
            SetOwnedTexture(texture!, image);
            return texture;
        }
        texture!.Destroy();
        return null;
    }

    public void UpdateBonusImage(TextureImage image, GachaBonusItem item)
    {
        var cancellationToken = image.AcquireExclusiveToken();
        var resource = item.Type switch
        {
            GachaBonusItem.TypeTicket => "Gacha/BonusGachaTicket",
            GachaBonusItem.TypeAvatarPoint => "Gacha/BonusAvatarPoint",
            GachaBonusItem.TypeCoin => "Gacha/BonusCoin",
            GachaBonusItem.TypePoint => "Gacha/BonusPoint",
            GachaBonusItem.TypeLivePoint => "Gacha/BonusLivePoint",
            _ => null,
        };
        // A type that matches neither branch leaves the image as it was.
        if (resource is not null)
            image.Texture = MyResources.LoadResourcesTexture2D(resource);
        else if (item.Type == GachaBonusItem.TypeAvatarItem)
            FetchThumbnailToImageAsync(image, item.PartsSetForThumbnail, item.ColorIdForThumbnail, cancellationToken).Forget();
    }

    public void UpdateRewardImage(TextureImage image, GachaReward reward)
    {
        if (reward.BonusItem is { } bonus)
            UpdateBonusImage(image, bonus);
        else if (reward.GachaRarityGuaranteeItem is { } guarantee)
        {
            // The token itself is not needed, as nothing is downloaded here; the call is made only
            // for its effect on the image.
            image.AcquireExclusiveToken();
            image.Texture = GachaRarityGuaranteeResourceGet.GetIconImage(guarantee);
        }
    }

    private string ThumbnailUrlOf(PartsSet partsSet, string? colorId) =>
        partsSet.IsCreator
            ? GachaPartsSet.GetCreatorThumbnailUrl(partsSet, colorId, configuration.StorageOriginServerUrl)
            : GachaPartsSet.GetThumbnailUrl(partsSet, colorId);
}
