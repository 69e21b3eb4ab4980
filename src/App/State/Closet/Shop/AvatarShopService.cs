using Google.Protobuf;

namespace Tesmira.Features;

/// <summary>The shop that the closet shows. The cart is what is worn, for sale and not yet owned; the host takes the money.</summary>
public sealed class AvatarShopService(
    AppDataHolder appDataHolder,
    ErrorHandler errorHandler,
    ClosetService closetService,
    LiveClosetService liveClosetService,
    AvatarShopRepository repository,
    INativeInterfaceOutput host,
    PartsMasterService partsMasterService,
    UserAvatarService userAvatarService
)
{
    /// <summary>The colour id under which emotes, and items whose colour the user mixes, are sold.</summary>
    private const string DefaultColorId = "0001";

    private readonly ReactiveProperty<IReadOnlyList<AvatarShopCommodity>> _itemsInCart = new([]);
    private readonly ReactiveProperty<AvatarShop?> _currentShop = new();
    private readonly SerialDisposable _followingCloset = new();

    /// <summary>The ids of the commodities that are tried on when the shop opens.</summary>
    private IReadOnlyList<long> _triedOnFirst = [];

    public ReadOnlyReactiveProperty<IReadOnlyList<AvatarShopCommodity>> ItemsInCart => _itemsInCart;
    public long ShopGroupId { get; set; }

    /// <param name="page">The loading page of the window that opens with the shop.</param>
    /// <param name="cancellationToken">Ends with the window.</param>
    /// <returns>The shop; null until it has loaded.</returns>
    public Observable<AvatarShop?> Init(OpeningPage page, CancellationToken cancellationToken)
    {
        _currentShop.Value = null;
        _itemsInCart.Value = [];
        if (AvatarShopLaunchOption.MatchType(appDataHolder.LaunchOption))
        {
            (ShopGroupId, var chosen) = AvatarShopLaunchOption.GetParams(appDataHolder.LaunchOption);
            _triedOnFirst = App.UnsavedWork.TakeUp<FilledCart>()?.CommodityIds ?? [chosen];
        }
        _followingCloset.Disposable = closetService
            .SelectedPartsSets.CombineLatest(closetService.SelectedTextures, static (sets, textures) => (sets, textures))
            .Subscribe(worn => UpdateItemsInCart(worn.sets, worn.textures));
        host.SendEvent(NativeEventOutput.MakeStateRequestUpdateEvent());
        OpenAsync().Forget();
        return _currentShop;

        async Task OpenAsync() => await page.LoadAsync(FetchShopAsync, errorHandler, cancellationToken);
    }

    public async Task<APIResponse<AvatarShop>> FetchShopAsync(CancellationToken cancellationToken)
    {
        var original = await closetService.SelectedOriginal.FirstAsync(static body => body != Original.Undefined, cancellationToken);
        var response = await repository.GetShopAsync(ShopGroupId, $"{original}", cancellationToken);
        if (response is { Ok: true, Result: var shop })
        {
            ApplyPurchased(shop);
            _currentShop.Value = shop;
        }
        return response;
    }

    public void ApplyPurchased(AvatarShop shop)
    {
        foreach (var item in userAvatarService.UserItems)
            shop.FindCommodityByPartsSetAndColor(item.PartsSetId, item.ColorId)?.IsPurchased = true;
    }

    public void UpdateItemsInCart(IReadOnlyList<PartsSet> selectedPartsSets, IReadOnlyList<SelectedTexture> selectedTextures)
    {
        if (_currentShop.Value is not { } shop)
            return;
        var byColor =
            from texture in selectedTextures
            where selectedPartsSets.Any(set => set.Id == texture.PartsSetId)
            select shop.FindCommodityByPartsSetAndColor(texture.PartsSetId, texture.Texture.TextureName);
        var colorless =
            from set in selectedPartsSets
            where set.CategoryEnum == PartsSetCategory.AvatarEmote || ClosetCategoryUtil.IsAvailableHsvSlider(set.CategoryEnum)
            select shop.FindCommodityByPartsSetAndColor(set.Id, DefaultColorId);
        _itemsInCart.OnNext([
            .. byColor
                .Concat(colorless)
                .OfType<AvatarShopCommodity>()
                .Where(static commodity => !commodity.IsPurchased)
                .DistinctBy(static commodity => commodity.ItemId),
        ]);
    }

    /// <summary>The shop opens with it again after a call. Before the shop has loaded, that is what will be tried on.</summary>
    public object PutCartAside() =>
        new FilledCart(_currentShop.Value is null ? _triedOnFirst : [.. _itemsInCart.Value.Select(static commodity => commodity.ItemId)]);

    public List<IPartsSetIdAndColor> GetAutoTryOnList() => [.. PartsSetsOf(_triedOnFirst)];

    public AvatarShopPartsSet? GetPreferredPartsSet(AvatarShopCommodity? commodity, string original) =>
        commodity?.PartsSets.FirstOrDefault(set =>
            original != ""
            && partsMasterService.FindPartsSetByIdUnsafe(set.PartsSetId)?.OriginalType is { } body
            && (body == Original.All || $"{body}" == original)
        );

    /// <summary>Hands the cart to the host, which asks the user and answers with an event.</summary>
    public void Purchase()
    {
        if (_currentShop.Value is { } shop)
            host.SendEvent(
                NativeEventOutput.MakeAvatarShopRequestPurchaseConfirm(
                    Convert.ToBase64String(AvatarShop.To(shop with { ShopCommodities = _itemsInCart.Value }).ToByteArray())
                )
            );
    }

    /// <summary>Takes off what was only tried on, and saves the look with what was bought.</summary>
    public async Task WearPurchasedAsync(IReadOnlyList<long> commodityIds, CancellationToken cancellationToken)
    {
        if (commodityIds.Count == 0)
            return;
        _triedOnFirst = [];
        foreach (var commodity in _currentShop.Value?.ShopCommodities.Where(commodity => commodityIds.Contains(commodity.ItemId)) ?? [])
            commodity.IsPurchased = true;
        await liveClosetService.WearAcquiredAsync(PartsSetsOf(commodityIds), cancellationToken);

        // The host answers with the user's coins.
        host.SendEvent(NativeEventOutput.MakeStateRequestUpdateEvent());
        await userAvatarService.RefreshAsync(cancellationToken);
        await NetworkUtil.SilentRetryAsync(FetchShopAsync, errorHandler, cancellationToken);
        closetService.ReNotifySelectedPartsSetsAndTextures();
    }

    /// <summary>Checks for purchases whose response was lost, so that they aren't offered again.</summary>
    public async Task FindPurchasedAsync(CancellationToken cancellationToken)
    {
        await userAvatarService.RefreshAsync(cancellationToken);
        if (_currentShop.Value is not { } shop)
            return;
        ApplyPurchased(shop);
        closetService.ReNotifySelectedPartsSetsAndTextures();
    }

    /// <param name="newCommodityIds">What is still in the host's cart.</param>
    public void TakeOffDroppedFromCartAsync(IReadOnlyList<long> newCommodityIds)
    {
        foreach (var set in PartsSetsOf(_itemsInCart.Value.Select(static commodity => commodity.ItemId).Except(newCommodityIds)))
            closetService.TakeOffBySamePartSetSelection(set.PartsSetId);
    }

    private List<AvatarShopPartsSet> PartsSetsOf(IEnumerable<long> commodityIds) =>
        _currentShop.Value is { } shop
            ?
            [
                .. commodityIds
                    .Select(id => GetPreferredPartsSet(shop.ShopCommodities.FirstOrDefault(commodity => commodity.ItemId == id), shop.Original))
                    .OfType<AvatarShopPartsSet>(),
            ]
            : [];

    private sealed record FilledCart(IReadOnlyList<long> CommodityIds);
}
