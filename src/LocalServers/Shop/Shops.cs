/*
 * Loads both tables once, when it is constructed, and turns each goods row into one commodity per
 * color. Open lists the shops whose period includes the present, with the prices and what the user
 * owns. Buy takes orders that carry the ids and prices of such a listing and checks them against
 * the same arrays, so the ids that Open hands out and the way Buy reads them must change together.
 */
namespace Tesmira.LocalServers;

/// <summary>The shops of the tables "shops" and "shop-goods", and buying from them.</summary>
internal sealed class Shops(
    ServerOptions options,
    Catalogue catalogue,
    Database database,
    Wallet wallet,
    OwnedItems items,
    Texts texts,
    ServerAddress address,
    TimeProvider clock
)
{
    private readonly ShopRow[] _shops = MasterTable.Read<ShopRow>(options, "shops");
    /// <summary>
    /// Row 12 with the colors "1 3" becomes the commodities 1201 and 1203. Ids stay distinct only
    /// while colors are below 100. Colors must be numbers with single spaces between them, or
    /// parsing throws here.
    /// </summary>
    private readonly Commodity[] _goods =
    [
        .. from row in MasterTable.Read<GoodsRow>(options, "shop-goods")
        from color in row.Colors.Split(' ').Select(int.Parse)
        select new Commodity(row.Id * 100 + color, row, ColoredItem.Of(catalogue, row.Code, color)),
    ];

    public IEnumerable<Api.Shop> Open(User user, string body) =>
        from shop in _shops
        where shop.Period.IsOpen(clock)
        select new Api.Shop
        {
            // Buy gets the shop back as this id divided by 10, so only the last digit may depend
            // on the body.
            ShopId = GachaCatalogue.IdFor(shop.Id, body),
            ShopGroupId = shop.Id,
            Original = body,
            ShopTitle = texts.Choose(user, shop.Name),
            StartAt = shop.Period.Start,
            EndAt = shop.Period.End,
            Commodities = { _goods.Where(commodity => commodity.Row.Shop == shop.Id).Select(commodity => Describe(user, commodity)) },
        };

    /// <summary>Buys all or nothing. What the user owns is not paid again, so an order can be retried.</summary>
    public void Buy(string user, IEnumerable<Api.ShopOrder> orders) =>
        database.Write(_ =>
        {
            var total = 0;
            // Without duplicates there are never more orders than goods, so this write doesn't block others for long.
            foreach (var order in orders.DistinctBy(order => order.ItemId))
            {
                var shop = Array.Find(_shops, shop => shop.Id == order.ShopId / 10 && shop.Period.IsOpen(clock));
                // If no open shop matches, shop?.Id is null and equals no commodity's shop, so a
                // closed shop and an item of another shop are both refused here.
                var commodity = Array.Find(_goods, commodity => commodity.Id == order.ItemId && commodity.Row.Shop == shop?.Id) ?? throw NotSold();
                // Comes before the price check, so that a retry also passes when the price has
                // changed since the first attempt. The shop must still be open, though.
                if (items.Has(user, commodity.ColoredItem))
                    continue;
                // The price that the user saw is the discounted one if the order has a discount,
                // otherwise the full one. Any difference from today's price is refused, even a
                // lower price.
                if ((order.Discount?.DiscountedAmount ?? order.ConsumeAmount) != commodity.Price)
                    throw new RefusedException(
                        ErrorCode.PriceChanged,
                        "The price has changed.",
                        "gacha_purchase_confirm__alert__title__discount_update"
                    );
                items.Give(user, commodity.ColoredItem);
                total += commodity.Price;
            }
            // One payment covers the whole order; the total is 0 if the user owned everything.
            wallet.Pay(user, total, "shop");
        });

    /// <summary>Takes the shop's items from the user, for developers who want to buy again.</summary>
    public void TakeBack(string user, long shop) =>
        database.Write(_ =>
        {
            // Covers every color, whether or not the shop is open, and pays no coins back.
            foreach (var commodity in _goods.Where(commodity => commodity.Row.Shop == shop))
                items.Take(user, commodity.ColoredItem);
        });

    public static RefusedException NotSold() => new(ErrorCode.GachaNotOpen, "This is not on sale.", "shop_not_sold");

    /// <summary>
    /// Without a discount, ConsumeAmount equals Price, so Buy accepts either form when the order
    /// returns it.
    /// </summary>
    private Api.ShopCommodity Describe(User user, Commodity commodity) =>
        new()
        {
            ItemId = commodity.Id,
            ItemName = texts.Choose(user, commodity.Row.Name),
            ColorThumbnailUrl = commodity.ColoredItem.ThumbnailUrl(address),
            ConsumeType = Api.ShopConsumeType.Coin,
            ConsumeAmount = commodity.Row.Coins,
            HasItem = items.Has(user.Id, commodity.ColoredItem),
            Discount = commodity.Row.Off > 0 ? new() { DiscountedAmount = commodity.Price, DiscountPercent = commodity.Row.Off } : null,
            PartsSets =
            {
                commodity.ColoredItem.PartsSets.Select(set => new Api.ShopPartsSet { Id = (long)set.Id, ColorId = commodity.ColoredItem.ColorId }),
            },
        };

    private sealed record ShopRow(int Id, string Name, DateOnly Start, DateOnly End)
    {
        public Period Period => new(Start, End);
    }

    private sealed record GoodsRow(int Id, int Shop, string Code, string Name, int Coins, int Off, string Colors);

    private sealed record Commodity(int Id, GoodsRow Row, ColoredItem ColoredItem)
    {
        /// <summary>
        /// Multiplies before dividing, since whole numbers would lose the fraction; the result is
        /// rounded down. 250 coins with 15 off give 21250 / 100 = 212.
        /// </summary>
        public int Price => Row.Coins * (100 - Row.Off) / 100;
    }
}
