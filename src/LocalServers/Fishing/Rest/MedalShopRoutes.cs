/*
 * Lists the shops, sells their products for medals or coins, and sells the season pass. Shops and
 * Buy both build their offers with OfferOf, so the price shown and the price accepted come from
 * one place. Buy compares the whole order with the current offer, checks the room left for the
 * goods, takes the payment and then hands the goods over. Buy and BuyPass must run inside
 * anglers.Change, as they alter the angler. Sale purchases are counted per day or per season, and
 * the count decides whether a product is still on sale.
 */
namespace Tesmira.LocalServers;

/// <summary>The shops and the season pass. Prices are the tables'; paying and receiving are one change.</summary>
internal sealed class MedalShopRoutes(FishingCalls calls, StoredAnglers anglers, FishingTables tables, Wallet wallet) : IFeature
{
    /// <summary>Added to a product's id while it is on sale.</summary>
    private const int SaleIdOffset = 100;

    public void Map(Routes routes)
    {
        var api = calls.On(routes);
        api.Get("shop/list", call => new { shop_list = Shops(anglers.Read(call.User.Id)) });
        // The members are set in order, so the shop list is built after the purchase and in the
        // same change: it already shows the new purchase count and whether the sale goes on.
        api.PostIdempotent<Order>(
            "shop/buy",
            (call, order) => anglers.Change(call.User.Id, angler => new { result = Buy(angler, order), shop_list = Shops(angler) })
        );
        api.Get(
            "exchange/coin_rate/get",
            call => new
            {
                exchange_coin_rate = tables.Rules.CoinRate,
                end_time = anglers.Read(call.User.Id).SeasonEnd.ToUnixTimeSeconds(),
                is_campaign = false,
            }
        );
        api.Get("level/reward/list", call => LevelRewards(anglers.Read(call.User.Id)));
        api.PostIdempotent<PassRequest>(
            "season/pass/buy",
            (call, pass) => anglers.Change(call.User.Id, angler => BuyPass(angler, pass.SeasonPassId))
        );
    }

    /// <summary>
    /// All shops run for the length of the season, so they share its times. "is_campaign" asks
    /// whether this angler can still buy something at a sale price, whereas the campaign info stays
    /// as long as a product has a sale at all, even one that is used up. The lists are made at
    /// once, so they are finished before a surrounding change ends.
    /// </summary>
    private object Shops(Angler angler)
    {
        var start_time = angler.SeasonStart.ToUnixTimeSeconds();
        var end_time = angler.SeasonEnd.ToUnixTimeSeconds();
        var remain_time_millisec = (long)(angler.SeasonEnd - angler.Now).TotalMilliseconds;
        var campaign = new
        {
            shop_campaign_id = angler.Season.Id,
            campaign_name_lang_key = "shop_campaign_name",
            campaign_description_lang_key = "shop_campaign_description",
            campaign_type = SalePeriod.Season,
            start_time,
            end_time,
            remain_time_millisec,
        };
        return tables
            .Products.GroupBy(product => product.Shop)
            .Select(shop => new
            {
                shop_id = shop.Key,
                name_lang_key = $"shop_name_{shop.Key}",
                description_lang_key = $"shop_description_{shop.Key}",
                priority = -shop.Key,
                start_time,
                end_time,
                remain_time_millisec,
                is_campaign = shop.Any(product => IsOnSale(angler, product)),
                shop_campaign_info = shop.Any(product => product.Sale != SalePeriod.None) ? campaign : null,
                shop_item_list = shop.Select(product => ListingOf(angler, product)).ToList(),
            })
            .ToList();
    }

    /// <summary>
    /// Shows the regular offer and nests the sale offer in it. Product 7 is listed as 7 with 107
    /// inside, and the nested offer stays when the limit is reached; IsCampaign and the purchase
    /// count tell the difference.
    /// </summary>
    private static Offer ListingOf(Angler angler, ProductRow product) =>
        OfferOf(product, isSale: false) with
        {
            IsCampaign = IsOnSale(angler, product),
            ShopCampaignItemInfo =
                product.Sale == SalePeriod.None
                    ? null
                    : new
                    {
                        campaign_type = product.Sale,
                        campaign_num = product.SaleLimit,
                        buy_count = SalePurchases(angler, product).GetValueOrDefault(product.Id),
                        shop_campaign_item = OfferOf(product, isSale: true),
                    },
        };

    private object Buy(Angler angler, Order order)
    {
        // The remainder takes off the sale offset, so 7 and 107 both find product 7. This needs
        // product ids below 100. Which of the two ids is valid now is settled by the comparison
        // below.
        if (tables.Products.Find(order.ShopItemId % SaleIdOffset) is not { } product)
            return Failure("shop_error_changed");
        // Decided once, before the purchase is counted, because the count can end the sale.
        var isSale = IsOnSale(angler, product);
        var offer = OfferOf(product, isSale);
        // Records compare by value, so all seven fields must match the current offer. If the sale
        // was used up since the list was loaded, the offer is 7 at the regular price and an order
        // for 107 is refused instead of being charged another price.
        if (order != new Order(product.Shop, offer.ShopItemId, offer.PaymentType, offer.Price, offer.ItemCategory, offer.ItemId, offer.Amount))
            return Failure("shop_error_changed");
        // Checked before the payment, so nobody pays for goods that don't fit. With 95 held and a
        // limit of 99, an amount of 4 passes and 5 is refused.
        var before = Holding(angler, product.Goods);
        if (before + offer.Amount > (product.Goods.Category == Reward.Item ? tables.Items.Get(offer.ItemId).Most : tables.Rules.MostMedals))
            return Failure("shop_error_full");
        // The last check, because it takes the price when it succeeds.
        if (!TryPay(angler, offer.PaymentType, offer.Price))
            return Failure("shop_error_short");
        angler.Give(product.Goods, "SHOP");
        // Purchases at the regular price don't count towards the sale limit. A product without an
        // entry counts as 0, so its first sale purchase stores 1.
        if (isSale)
            SalePurchases(angler, product)[product.Id] = SalePurchases(angler, product).GetValueOrDefault(product.Id) + 1;
        return new
        {
            success = true,
            shop_id = product.Shop,
            buy_item_info = new
            {
                shop_item_id = offer.ShopItemId,
                item_category = offer.ItemCategory,
                item_id = offer.ItemId,
                name_lang_key = offer.NameLangKey,
                image_url = "",
                buy_amount = offer.Amount,
                before_amount = before,
                after_amount = Holding(angler, product.Goods),
            },
        };

        // A refused order gets a normal reply with a text key, not an error, so the shop list
        // still goes out with it.
        object Failure(string key) =>
            new
            {
                success = false,
                shop_id = order.ShopId,
                error_message_lang_key = key,
            };
    }

    /// <summary>
    /// Takes the full price or nothing. Any payment other than medals comes from the wallet, where
    /// a balance equal to the price is enough.
    /// </summary>
    private bool TryPay(Angler angler, string payment, long price)
    {
        if (payment == Reward.Medal ? !angler.CanPay(price) : wallet.Balance(angler.Id) < price)
            return false;
        if (payment == Reward.Medal)
            angler.Medals -= price;
        else
            wallet.Pay(angler.Id, price, "fishing");
        return true;
    }

    /// <summary>Succeeds without a payment if the user owns the pass already.</summary>
    private object BuyPass(Angler angler, int pass)
    {
        // The pass must be this season's. For an owner the || stops before TryPay, so nothing is
        // charged.
        var success = pass == angler.Season.Id && (angler.Season.HasPass || TryPay(angler, Wallet.Coin, tables.Rules.PassPrice));
        // TryPay leaves HasPass alone, so it is still false here after a fresh payment and
        // TakePass runs. An owner gets success with empty reward lists.
        var rewards = success && !angler.Season.HasPass ? angler.TakePass() : [];
        return new
        {
            success,
            received_reward_list = rewards.Select(entry => entry.Reward.ToReply()),
            feature_reward_list = rewards.Where(entry => entry.IsFeatured).Select(entry => entry.Reward.ToReply()),
        };
    }

    /// <summary>
    /// The experience needed for a level stands in the row of the level before: level 5 shows the
    /// value of row 4, and level 1 shows 0 if there is no row 0. Pass rewards count as received
    /// when the level is reached and the pass is owned. The unlocked location is the first spot
    /// with that level, or 0 if there is none.
    /// </summary>
    private object LevelRewards(Angler angler) =>
        new
        {
            is_bought_season_pass = angler.Season.HasPass,
            season_pass = new
            {
                season_pass_id = angler.Season.Id,
                season_id = angler.Season.Id,
                name_lang_key = "season_pass_name",
                type = "PREMIUM",
                price = tables.Rules.PassPrice,
                sell_start_time = angler.SeasonStart.ToUnixTimeSeconds(),
                sell_end_time = angler.SeasonEnd.ToUnixTimeSeconds(),
            },
            level_reward_list = tables.Levels.Select(level => new
            {
                level = level.Id,
                need_exp = tables.Levels.Find(level.Id - 1)?.Exp ?? 0,
                is_received = level.Id <= angler.Season.Level,
                reward_list = level.FreeRewards.Select(reward => reward.ToReply()),
                is_feature = level.Featured ? 1 : 0,
                is_sp_received = level.Id <= angler.Season.Level && angler.Season.HasPass,
                sp_reward_list = level.PassRewards.Select(reward => reward.ToReply()),
                is_sp_feature = level.Featured ? 1 : 0,
                unlock_location_id = tables.Spots.FirstOrDefault(spot => spot.Level == level.Id)?.Id ?? 0,
            }),
        };

    /// <summary>
    /// Buy writes its count into the dictionary returned here. Sales by the day are counted in the
    /// angler's day, the others in the season.
    /// </summary>
    private static Dictionary<int, int> SalePurchases(Angler angler, ProductRow product) =>
        product.Sale == SalePeriod.Day ? angler.Today.SalePurchases : angler.Season.SalePurchases;

    /// <summary>
    /// With a limit of 3, the sale holds after 0, 1 or 2 purchases and ends with the third.
    /// </summary>
    private static bool IsOnSale(Angler angler, ProductRow product) =>
        product.Sale != SalePeriod.None && SalePurchases(angler, product).GetValueOrDefault(product.Id) < product.SaleLimit;

    /// <summary>
    /// Goods of any category other than items are counted as medals.
    /// </summary>
    private static long Holding(Angler angler, Reward goods) => goods.Category == Reward.Item ? angler.StockOf(goods.Id).Held : angler.Medals;

    /// <summary>
    /// A sale changes just the id and the price; goods, amount and means of payment stay the same.
    /// </summary>
    private static Offer OfferOf(ProductRow product, bool isSale) =>
        new(
            product.Id + (isSale ? SaleIdOffset : 0),
            product.Goods.Category,
            product.Goods.Id,
            product.NameKey,
            product.Goods.Amount,
            product.Payment,
            isSale ? product.SalePrice : product.Price
        );

    /// <summary>
    /// ListingOf alone sets the campaign fields. The nested sale offer and the offer that Buy
    /// checks keep the defaults.
    /// </summary>
    private sealed record Offer(
        int ShopItemId,
        string ItemCategory,
        int ItemId,
        string NameLangKey,
        long Amount,
        string PaymentType,
        long Price,
        string ImageUrl = "",
        bool IsCampaign = false,
        object? ShopCampaignItemInfo = null
    );

    /// <summary>
    /// Buy relies on the value equality of this record, so a field added here must also be filled
    /// from the offer there.
    /// </summary>
    private sealed record Order(int ShopId, int ShopItemId, string PaymentType, long Price, string ItemCategory, int ItemId, long Amount);

    private sealed record PassRequest(int SeasonPassId);
}
