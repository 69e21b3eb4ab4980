/*
 * Defines the calls for the shop, the coin exchange rate, level rewards and the season pass. Lists
 * and rates are read through GetRequest, while both purchases go through IdempotentRequest. Each
 * API class binds one request to one response and supplies its own mock reply.
 */
namespace Tesmira.Fishing;

public sealed record ShopListRequest() : GetRequest("shop/list");

public sealed class ShopListApi : FishingApi<ShopListRequest, ShopListResponse>
{
    public override ShopListResponse GetMockResponse() => Samples.Shops();
}

/// <summary>
/// Its request record stands at the end of this group and carries the price, item and amount
/// besides the ids, so a caller must fill it from the offer it displayed.
/// </summary>
public sealed class ShopBuyApi : FishingApi<ShopBuyRequest, ShopBuyResponse>
{
    public override ShopBuyResponse GetMockResponse() => Samples.Purchase();
}

public sealed record ExchangeCoinRateRequest() : GetRequest("exchange/coin_rate/get");

public sealed class ExchangeCoinRateApi : FishingApi<ExchangeCoinRateRequest, ExchangeCoinRateResponse>
{
    public override ExchangeCoinRateResponse GetMockResponse() => new() { ExchangeCoinRate = 100 };
}

public sealed record LevelRewardListRequest() : GetRequest("level/reward/list");

public sealed class LevelRewardListApi : FishingApi<LevelRewardListRequest, LevelRewardListResponse>
{
    public override LevelRewardListResponse GetMockResponse() => Samples.LevelRewards();
}

public sealed record SeasonPassBuyRequest(int SeasonPassId) : IdempotentRequest("season/pass/buy");

public sealed class SeasonPassBuyApi : FishingApi<SeasonPassBuyRequest, SeasonPassBuyResponse>
{
    public override SeasonPassBuyResponse GetMockResponse() => Samples.SeasonPass();
}

/// <summary>Names the offer as the user saw it; the server refuses when its own differs.</summary>
public sealed record ShopBuyRequest(int ShopId, int ShopItemId, string PaymentType, long Price, string ItemCategory, int ItemId, long Amount)
    : IdempotentRequest("shop/buy");
