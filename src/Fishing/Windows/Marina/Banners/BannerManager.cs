namespace Tesmira.Fishing;

public enum BannerActionPattern
{
    None,
    PurchaseTesmiraCoinOnWebView,
    OpenMedalPurchaseView,
    OpenInvitationTargetSelectView,
    OpenRankingListView,
    OpenWebView,
}

/// <param name="BindData">The URL that <see cref="BannerActionPattern.OpenWebView"/> opens.</param>
public sealed record Banner(
    BannerDisplayPlace DisplayPlace,
    string ImageFileName,
    BannerActionPattern ActionPatternOnInteract,
    string? BindData,
    int Priority
);

/// <param name="Banners">The highest priority first; null if there are none.</param>
public sealed record BannerEntity(Banner[]? Banners)
{
    public static BannerEntity Of(BannerDisplayPlace place, BannerListResponse response)
    {
        Banner[] banners =
        [
            .. from entry in response.BannerList ?? []
            where entry is not null
            orderby entry.Priority descending
            select new Banner(place, entry.ImageUrl ?? "", (BannerActionPattern)entry.Action, null, entry.Priority),
        ];
        return new(banners.Length > 0 ? banners : null);
    }
}

public sealed record BannerBindData(BannerDisplayPlace DisplayPlace, BannerEntity? BannerEntity);

/// <summary>Fetches the server's banners and their images, and runs the action of a tapped one.</summary>
public sealed class BannerManager(
    IConfiguration configuration,
    INativeInterfaceOutput nativeInterfaceOutput,
    DownloadImageManager downloadImageManager,
    PlayerManager playerManager,
    VodoAPIAdapter apiAdapter,
    VodoTesmiraCoinManager coinManager,
    SynchronizedViewManager viewManager
)
{
    /// <summary>Null for a viewer, who is shown the owner's banners.</summary>
    public async Task<BannerEntity?> GetList(BannerDisplayPlace displayPlace, CancellationToken cancellationToken) =>
        playerManager.IsAudience || !Enum.IsDefined(displayPlace)
            ? null
            : BannerEntity.Of(displayPlace, await apiAdapter.Quietly.GetBannerList(displayPlace, cancellationToken));

    /// <summary>
    /// The banners whose images have loaded. Null if there are none, or the list takes too long: no advertisement keeps anybody from playing.
    /// </summary>
    public async Task<BannerEntity?> GetDisplayableList(BannerDisplayPlace displayPlace, CancellationToken cancellationToken)
    {
        // The list and each image have timeouts of their own. With a shared one, a single slow image would use it up for all.
        if (await GetList(displayPlace, cancellationToken).NullOnTimeout(cancellationToken) is not { Banners.Length: > 0 } entity)
            return null;
        var sprites = await GetSprites(entity.Banners.Select(static banner => banner.ImageFileName), cancellationToken);
        Banner[] displayable = [.. entity.Banners.Where((_, index) => sprites[index] != null)];
        return displayable.Length > 0 ? new(displayable) : null;
    }

    /// <summary>The image in the game's language; null if it can't be loaded. It is freed when the token is cancelled.</summary>
    public async Task<Sprite?> GetSprite(string? bannerImageFileName, CancellationToken token)
    {
        if (string.IsNullOrEmpty(bannerImageFileName))
            return null;
        var url = $"{configuration.StorageOriginServerUrl}fishing_image/{GameLocalizer.GetLanguageString()}/{bannerImageFileName}";
        var sprite = await downloadImageManager.DownloadSprite(url);
        if (sprite != null)
            token.Register(() => sprite.Texture.Destroy());
        token.ThrowIfCancellationRequested();
        return sprite;
    }

    /// <summary>Null for those that take too long: the screen behind may be dark until all have loaded.</summary>
    public Task<Sprite?[]> GetSprites(IEnumerable<string> fileNames, CancellationToken token) =>
        Task.WhenAll(fileNames.Select(name => GetSprite(name, token).NullOnTimeout(token)));

    /// <returns>Whether it has opened a screen of the game or the coin shop.</returns>
    public bool ActionRunOnInteract(Banner banner)
    {
        switch (banner.ActionPatternOnInteract)
        {
            case BannerActionPattern.PurchaseTesmiraCoinOnWebView:
                coinManager.ShowPurchaseView(coinNotEnough: false);
                return true;
            case BannerActionPattern.OpenMedalPurchaseView:
                return Open("MedalPurchaseView", ModalHeadersButtonType.Back, isShared: false);
            case BannerActionPattern.OpenInvitationTargetSelectView:
                return Open("InvitationTargetSelectView", ModalHeadersButtonType.Back, isShared: false);
            case BannerActionPattern.OpenRankingListView:
                return Open("RankingListView", ModalHeadersButtonType.Close, isShared: true);
            case BannerActionPattern.OpenWebView:
                nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeWebViewOpenEvent(banner.BindData!));
                return false;
            default:
                return false;
        }
    }

    private bool Open(string viewName, ModalHeadersButtonType buttonOnOpenStack, bool isShared)
    {
        var stack = viewManager.GetView<ModalsManagePresenter>();
        if (stack != null)
            stack.RegistProcessResumeAndPush(new(viewName, ButtonType: buttonOnOpenStack));
        else
            viewManager.OpenModal(new ModalOpenRequest(viewName), isShared);
        return true;
    }
}
