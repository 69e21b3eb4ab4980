/*
 * Keeps one shop as records built from the server's messages, and answers from them what the
 * closet may offer, at what price and in which order. Data comes in through the From methods and
 * leaves through the To methods or as a purchase request. Both lookups by item go through
 * OffersOf, which decides what counts as an offer, while SortForCloset reads the commodities
 * directly.
 */
using Google.Protobuf.WellKnownTypes;

namespace Tesmira.Features;

/// <summary>One shop for one body. What is paid with avatar points is not offered for trying on.</summary>
public sealed record AvatarShop(
    long ShopId,
    long ShopGroupId,
    string Original,
    string ShopTitle,
    Timestamp? StartAt,
    Timestamp? EndAt,
    IReadOnlyList<AvatarShopCommodity> ShopCommodities
)
{
    /// <summary>
    /// The commodities keep the server's order, on which the price shown for an item and the
    /// closet's sorting depend.
    /// </summary>
    public static AvatarShop From(Api.Shop shop) =>
        new(
            shop.ShopId,
            shop.ShopGroupId,
            shop.Original,
            shop.ShopTitle,
            shop.StartAt,
            shop.EndAt,
            [.. shop.Commodities.Select(AvatarShopCommodity.From)]
        );

    public static Api.Shop To(AvatarShop shop) =>
        new()
        {
            ShopId = shop.ShopId,
            ShopGroupId = shop.ShopGroupId,
            Original = shop.Original,
            ShopTitle = shop.ShopTitle,
            StartAt = shop.StartAt,
            EndAt = shop.EndAt,
            Commodities = { shop.ShopCommodities.Select(AvatarShopCommodity.To) },
        };

    /// <summary>Whether the closet offers this item for trying on, and its copy with the price and the colours that are sold.</summary>
    public bool UpdateAvailableForTryOn(PartsSet partsSet, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out PartsSet? copied)
    {
        var offers = OffersOf(partsSet.Id).ToList();
        // A blank item is offered even without an offer in the shop; another one needs at least
        // one, or copied is null and the result false.
        copied = partsSet.IsBlank || offers.Count > 0 ? partsSet.Clone() : null;
        // offers[0] exists here, since a copy that isn't blank was made because of an offer. A
        // blank copy keeps its own price and colours.
        if (copied is { IsBlank: false } && offers[0].Commodity is var first)
        {
            copied.Rarity = 0;
            copied.ConsumeType = first.ConsumeType;
            copied.ConsumeAmountDiscounted = first.Discount is not null;
            // With a ConsumeAmount of 100 and a DiscountedAmount of 80 the copy costs 80; without
            // a discount it costs 100.
            copied.ConsumeAmount = first.Discount?.DiscountedAmount ?? first.ConsumeAmount;
            copied.ConsumeDiscountPercent = first.Discount?.DiscountPercent ?? 0;
            // The price comes from the first offer, but the colours from all of them.
            copied.UpdateAvailableColors(offers.Select(static offer => GachaPartsSet.IndexOf(offer.ColorId)));
        }
        return copied is not null;
    }

    /// <param name="colorId">In the form "0001" or, if the user owns it, "1".</param>
    public AvatarShopCommodity? FindCommodityByPartsSetAndColor(int partsSetId, string? colorId) =>
        OffersOf(partsSetId).FirstOrDefault(offer => GachaPartsSet.IndexOf(offer.ColorId) == GachaPartsSet.IndexOf(colorId ?? "")).Commodity;

    /// <summary>
    /// Yields a pair for each matching colour, so a commodity with two colours of the item appears
    /// twice. When a search matches none, FirstOrDefault gives an empty pair, whose null Commodity
    /// becomes the result.
    /// </summary>
    private IEnumerable<(AvatarShopCommodity Commodity, string ColorId)> OffersOf(int partsSetId) =>
        from commodity in ShopCommodities
        where commodity.ConsumeType != Api.ShopConsumeType.AvatarPoint
        from set in commodity.PartsSets
        where set.PartsSetId == partsSetId && GachaPartsSet.IndexOf(set.ColorId) >= 0
        select (commodity, set.ColorId);
}

/// <param name="ConsumeAmount">The price without the discount.</param>
public sealed record AvatarShopCommodity(
    long ItemId,
    string ItemName,
    Timestamp? StartAt,
    Timestamp? EndAt,
    string ColorThumbnailUrl,
    Api.ShopConsumeType ConsumeType,
    long ConsumeAmount,
    Api.ShopDiscount? Discount,
    IReadOnlyList<AvatarShopPartsSet> PartsSets
)
{
    /// <summary>
    /// Starts with the server's HasItem and is set later on the same instance. It counts in the
    /// record's equality and hash code, so commodities make poor dictionary keys.
    /// </summary>
    public bool IsPurchased { get; set; }

    private IEnumerable<Api.ShopPartsSet> PartsSetMessages =>
        PartsSets.Select(static set => new Api.ShopPartsSet { Id = set.PartsSetId, ColorId = set.ColorId });

    public static AvatarShopCommodity From(Api.ShopCommodity sold) =>
        new(
            sold.ItemId,
            sold.ItemName,
            sold.StartAt,
            sold.EndAt,
            sold.ColorThumbnailUrl,
            sold.ConsumeType,
            sold.ConsumeAmount,
            sold.Discount,
            [.. sold.PartsSets.Select(static set => new AvatarShopPartsSet((int)set.Id, set.ColorId))]
        )
        {
            IsPurchased = sold.HasItem,
        };

    public static Api.ShopCommodity To(AvatarShopCommodity sold) =>
        new()
        {
            ItemId = sold.ItemId,
            ItemName = sold.ItemName,
            StartAt = sold.StartAt,
            EndAt = sold.EndAt,
            ColorThumbnailUrl = sold.ColorThumbnailUrl,
            ConsumeType = sold.ConsumeType,
            ConsumeAmount = sold.ConsumeAmount,
            Discount = sold.Discount,
            PartsSets = { sold.PartsSetMessages },
        };

    public static Api.ShopPurchaseRequest ToPurchaseRequest(long shopId, IEnumerable<AvatarShopCommodity> commodities) =>
        new()
        {
            Orders =
            {
                commodities.Select(sold => new Api.ShopOrder
                {
                    ShopId = shopId,
                    ItemId = sold.ItemId,
                    ConsumeType = sold.ConsumeType,
                    ConsumeAmount = sold.ConsumeAmount,
                    Discount = sold.Discount,
                    PartsSets = { sold.PartsSetMessages },
                }),
            },
        };
}

public sealed record AvatarShopPartsSet(int PartsSetId, string ColorId) : IPartsSetIdAndColor;

public static class AvatarShopUtil
{
    /// <summary>Larger than the length of any list, so that the groups' priorities don't overlap.</summary>
    private const int PriorityGroupSize = 1_000_000;

    /// <summary>"Nothing" first, then what is discounted, then the rest in the shop's order, then what it does not name.</summary>
    public static void SortForCloset(List<PartsSet> partsSets, AvatarShop shop)
    {
        // TryAdd keeps the first commodity that names an item, even if a later one is discounted.
        // A commodity at index 2 gives 2, or 2 - 1,000,000 = -999,998 with a discount.
        var priorities = new Dictionary<int, int>();
        foreach (var (index, commodity) in shop.ShopCommodities.Index())
        foreach (var set in commodity.PartsSets)
            priorities.TryAdd(set.PartsSetId, commodity.Discount is null ? index : index - PriorityGroupSize);
        // Blank items get -1,000,001, just below the lowest discounted value of -1,000,000. An
        // item at position 5 that the shop doesn't name gets 1,000,005. The values are written
        // into the caller's objects.
        foreach (var (index, set) in partsSets.Index())
            set.SortPriority = set.IsBlank ? -PriorityGroupSize - 1 : priorities.GetValueOrDefault(set.Id, index + PriorityGroupSize);
        // List.Sort is not stable, so the id settles ties, such as two items of one commodity.
        partsSets.Sort(static (a, b) => (a.SortPriority, a.Id).CompareTo((b.SortPriority, b.Id)));
    }
}
