namespace Tesmira.Fishing;

/// <summary>Something to buy. While it is on sale, the sale's offer replaces its own.</summary>
/// <param name="UnitFormat">The text key that names its amount.</param>
public sealed record EntityProductItem(int ShopId, ShopCampaignInfo? RawCampaignInfo, ShopItemList? RawProductItemInfo, string UnitFormat)
{
    /// <summary>Unix seconds added to this give the time in Japan, in which the shop shows its dates.</summary>
    private static readonly DateTime EpochInJapan = new(1970, 1, 1, 9, 0, 0);

    private readonly DateTime _receivedAt = GameClock.Now;

    public bool IsCampaign => RawProductItemInfo is { IsCampaign: true };
    public int CurrentShopItemID => Current?.ShopItemId ?? -1;
    public string? CurrentItemCategory => Current?.ItemCategory;
    public int CurrentItemID => Current?.ItemId ?? -1;
    public string CurrentNameLangKey => Current?.NameLangKey ?? "";
    public string CurrentImageURL => Current?.ImageUrl ?? "";
    public long CurrentAmount => Current?.Amount ?? 1;
    public string CurrentPaymentType => Current?.PaymentType ?? "";
    public long CurrentPrice => Current?.Price ?? -1;
    public APIResponseItemCategory Category => ServerNames.GetItemCategory(CurrentItemCategory);
    public bool IsPaidInCoins => CurrentPaymentType == APIResponsePaymentType.TesmiraCoin.ServerName();
    public ShopCampaignItemInfo? Sale => IsCampaign ? RawProductItemInfo!.ShopCampaignItemInfo : null;
    public int RemainPurchasableCount => Sale is { } sale ? sale.CampaignNum - sale.BuyCount : -1;
    public DateTime GetStartTimeOnServer => RawCampaignInfo is { } campaign ? EpochInJapan.AddSeconds(campaign.StartTime) : GameClock.Now;
    public DateTime GetEndTimeOnServer => RawCampaignInfo is { } campaign ? EpochInJapan.AddSeconds(campaign.EndTime) : GameClock.Now;

    /// <summary>A daily sale ends at midnight in Japan, however long its campaign goes on.</summary>
    public TimeSpan GetRemainToEndTimeOnServer
    {
        get
        {
            var campaign = TimeSpan.FromMilliseconds(RawCampaignInfo?.RemainTimeMillisec ?? 0);
            if (Sale?.CampaignType != (int)APIResponseCampaignType.Dairy)
                return campaign;
            var day = TimeSpan.FromDays(1) - (GetEndTimeOnServer - campaign).TimeOfDay;
            return day < campaign ? day : campaign;
        }
    }

    /// <summary>On this device's clock, counted from the arrival of the list.</summary>
    public DateTime SaleEnd => _receivedAt + GetRemainToEndTimeOnServer;

    public bool HasSaleEnded => IsCampaign && GameClock.Now >= SaleEnd;

    private ShopCampaignItem? Current => IsCampaign ? Sale?.ShopCampaignItem : RawProductItemInfo;

    /// <summary>In the server's order; null when it does not list the shop.</summary>
    public static List<EntityProductItem>? FromShop(List<ShopList>? shops, int shopId) =>
        shops?.Find(shop => shop.ShopId == shopId) is { } found
            ?
            [
                .. from item in (found.ShopItemList ?? []).OfType<ShopItemList>().Distinct()
                select new EntityProductItem(shopId, found.ShopCampaignInfo, item, "common_label_fishing_medals_count"),
            ]
            : null;

    public static EntityProductItem FromSeasonPass(SeasonPassProductionData pass) =>
        new(
            -1,
            new() { StartTime = pass.SellStartTime, EndTime = pass.SellEndTime },
            new()
            {
                NameLangKey = pass.NameLangKey,
                ItemCategory = APIResponseItemCategory.SeasonPass.ServerName(),
                PaymentType = APIResponsePaymentType.TesmiraCoin.ServerName(),
                Amount = 1,
                Price = pass.Price,
            },
            "common_ui_unit_season_pass"
        );
}
