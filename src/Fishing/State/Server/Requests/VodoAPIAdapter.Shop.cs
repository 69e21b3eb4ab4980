/*
 * Sends purchases and the lists of shops, rates and level rewards through RequestWithErrorHandle.
 * Nothing is looked up or computed here: the price, category and amount of a purchase come from
 * the caller.
 */
namespace Tesmira.Fishing;

// The shop and the season pass.
public sealed partial class VodoAPIAdapter
{
    public Task<ShopListResponse> GetShopList(CancellationToken token) => RequestWithErrorHandle(new ShopListApi { Request = new() }, token);

    /// <summary>
    /// The values go into the request by position and several share a type, so swapping two of
    /// them, such as price and amount, would still compile.
    /// </summary>
    public Task<ShopBuyResponse> PostShopBuy(
        int shopId,
        int shopItemId,
        string paymentType,
        long price,
        string itemCategory,
        int itemId,
        long amount,
        CancellationToken token
    ) => RequestWithErrorHandle(new ShopBuyApi { Request = new(shopId, shopItemId, paymentType, price, itemCategory, itemId, amount) }, token);

    public Task<ExchangeCoinRateResponse> GetExchangeCoinRate(CancellationToken token) =>
        RequestWithErrorHandle(new ExchangeCoinRateApi { Request = new() }, token);

    public Task<LevelRewardListResponse> GetLevelRewardList(CancellationToken token) =>
        RequestWithErrorHandle(new LevelRewardListApi { Request = new() }, token);

    public Task<SeasonPassBuyResponse> PostSeasonPassBuy(int seasonPassId, CancellationToken token) =>
        RequestWithErrorHandle(new SeasonPassBuyApi { Request = new(seasonPassId) }, token);
}
