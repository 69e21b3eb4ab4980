/*
 * Holds the replies for the shop, for a purchase and for the coin exchange rate. A ShopList is one
 * shop with its products, and each product may carry a campaign that holds a substitute item with
 * a price of its own. Product and substitute share the fields of ShopCampaignItem. A purchase
 * reply has both its result and a list of shops.
 */
namespace Tesmira.Fishing;

public sealed class ShopListResponse : IResponse
{
    public List<ShopList>? ShopList { get; set; }
}

/// <summary>One shop. Its times are Unix seconds.</summary>
public sealed class ShopList
{
    public int ShopId { get; set; }
    public string? NameLangKey { get; set; }
    public string? DescriptionLangKey { get; set; }
    public int Priority { get; set; }
    public long StartTime { get; set; }
    public long EndTime { get; set; }
    /// <summary>
    /// In milliseconds, unlike the times above: 90 seconds are 90000 here.
    /// </summary>
    public long RemainTimeMillisec { get; set; }
    public bool IsCampaign { get; set; }
    public ShopCampaignInfo? ShopCampaignInfo { get; set; }
    public List<ShopItemList>? ShopItemList { get; set; }
}

public sealed class ShopCampaignInfo
{
    public int ShopCampaignId { get; set; }
    public string? CampaignNameLangKey { get; set; }
    public string? CampaignDescriptionLangKey { get; set; }
    /// <summary>
    /// The number of an APIResponseCampaignType: 1 is Dairy and 2 is Season.
    /// </summary>
    public int CampaignType { get; set; }
    public long StartTime { get; set; }
    public long EndTime { get; set; }
    public long RemainTimeMillisec { get; set; }
}

/// <summary>Goods and their price.</summary>
public class ShopCampaignItem
{
    public int ShopItemId { get; set; }
    public string? ItemCategory { get; set; }
    public int ItemId { get; set; }
    public string? NameLangKey { get; set; }
    public string? ImageUrl { get; set; }
    public long Amount { get; set; }
    /// <summary>
    /// Text, where the campaign type is a number; APIResponsePaymentType.TesmiraCoin has the server
    /// name "TESMIRA_COIN".
    /// </summary>
    public string? PaymentType { get; set; }
    public long Price { get; set; }
}

/// <summary>One product.</summary>
public sealed class ShopItemList : ShopCampaignItem
{
    public int Priority { get; set; }

    /// <summary>The campaign's item is on sale in place of this one.</summary>
    public bool IsCampaign { get; set; }
    /// <summary>
    /// Nullable whatever IsCampaign says, so check it before reading the substitute item.
    /// </summary>
    public ShopCampaignItemInfo? ShopCampaignItemInfo { get; set; }
}

public sealed class ShopCampaignItemInfo
{
    public int CampaignType { get; set; }

    /// <summary>How many purchases the campaign allows.</summary>
    public int CampaignNum { get; set; }
    public int BuyCount { get; set; }
    /// <summary>
    /// A complete item with its own id, amount and price; read these together from here rather than
    /// mixing them with the outer product's. It is of the base type, so it can't declare a further
    /// campaign.
    /// </summary>
    public ShopCampaignItem? ShopCampaignItem { get; set; }
}

public sealed class ShopBuyResponse : IResponse
{
    public ShopBuyResult? Result { get; set; }
    public List<ShopList>? ShopList { get; set; }
}

public sealed class ShopBuyResult
{
    /// <summary>
    /// Sits inside the result and isn't inherited from SuccessResponse, so a caller has to get past
    /// a null Result before reading it.
    /// </summary>
    public bool Success { get; set; }
    public int ShopId { get; set; }
    public BuyItemInfo? BuyItemInfo { get; set; }
    public string? ErrorMessageLangKey { get; set; }
}

public sealed class BuyItemInfo
{
    public int ShopItemId { get; set; }
    public string? ItemCategory { get; set; }
    public int ItemId { get; set; }
    public string? NameLangKey { get; set; }
    public string? ImageUrl { get; set; }
    /// <summary>
    /// The three amounts are stored independently; nothing here makes the last the sum of the
    /// others.
    /// </summary>
    public long BuyAmount { get; set; }
    public long BeforeAmount { get; set; }
    public long AfterAmount { get; set; }
}

public sealed class ExchangeCoinRateResponse : IResponse
{
    public int ExchangeCoinRate { get; set; }
    public long EndTime { get; set; }
    public bool IsCampaign { get; set; }
}
