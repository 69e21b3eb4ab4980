/*
 * Builds sample shops, a purchase, level rewards and a season pass. Shops and Purchase both go
 * through Shop, which fills each shop by way of Product, and the suffix marks the texts that
 * belong to the state after buying. The reward samples all end in Reward. Amounts and prices are
 * computed from the entry number, so entries can be told apart on the screen.
 */
namespace Tesmira.Fishing;

// The shop and the season pass.
internal static partial class Samples
{
    public static ShopListResponse Shops()
    {
        // The priorities run against the ids: shops 1, 2 and 3 get 2, 1 and 0. This lets a screen
        // show whether it sorts by priority or by id.
        var shops = Range(1, 3, id => Shop(id, priority: 3 - id, ""));
        // The campaign takes its times from the finished shop, so the shop has to be built first
        // and both periods match.
        var first = shops[0];
        first.IsCampaign = true;
        first.ShopCampaignInfo = new()
        {
            ShopCampaignId = 1,
            CampaignNameLangKey = "campaign_name_lang_key shop_id=1",
            CampaignDescriptionLangKey = "campaign_description_lang_key shop_id=1",
            CampaignType = 1,
            StartTime = first.StartTime,
            EndTime = first.EndTime,
        };
        return new() { ShopList = shops };
    }

    /// <summary>
    /// Range includes both ends, so 0 to 3 gives four shops here, against three in Shops, all with
    /// priority 1.
    /// </summary>
    public static ShopBuyResponse Purchase() =>
        new()
        {
            Result = new()
            {
                Success = true,
                ShopId = 1,
                BuyItemInfo = new()
                {
                    ShopItemId = 1,
                    ItemCategory = "MEDAL",
                    ItemId = 1,
                    NameLangKey = "name_lang_key -buy",
                    ImageUrl = "",
                    BuyAmount = 3,
                    BeforeAmount = 2,
                    AfterAmount = 1,
                },
            },
            ShopList = Range(0, 3, id => Shop(id, priority: 1, " -buy")),
        };

    public static LevelRewardListResponse LevelRewards() => new() { LevelRewardList = Range(1, 100, Level) };

    public static SeasonPassBuyResponse SeasonPass()
    {
        // The received rewards are five, of 10, 20, 30, 40 and 50 medals; the feature list holds
        // just the first of them.
        return new()
        {
            Success = true,
            ReceivedRewardList = Range(0, 4, Medals),
            FeatureRewardList = Range(0, 1, Medals),
        };

        static RewardData Medals(int n) => Reward("MEDAL", 1, 10 * (n + 1), $"dummy_reward_item_name_lang_key_{n}");
    }

    private static LevelRewardList Level(int n)
    {
        // Grows with the square of the level: level 5 needs 250,000 and level 100 needs
        // 100,000,000.
        var amount = 10_000L * n * n;
        // Levels up to 49 count as received and up to 24 as received in the special row, so all
        // combinations but special alone occur. Every fifth level has one normal reward instead of
        // two. Multiples of 50 are tested before odd and even: level 50 gives ship skin 2 and
        // level 100 gives skin 3, while other levels alternate between status points and medals.
        return new()
        {
            Level = n,
            NeedExp = amount,
            IsReceived = n < 50,
            IsSpReceived = n < 25,
            RewardList = n % 5 == 0 ? [Reward("MEDAL", n, amount)] : [Reward("MEDAL", n, amount), Reward("STATUS_POINT", n, n)],
            SpRewardList = [n % 50 == 0 ? Reward("SHIP_SKIN", n / 50 + 1, amount) : Reward(n % 2 == 1 ? "STATUS_POINT" : "MEDAL", n, amount)],
        };
    }

    private static RewardData Reward(string category, int id, long amount, string name = "") =>
        new()
        {
            ItemCategory = category,
            ItemId = id,
            Amount = amount,
            ItemNameLangKey = name,
        };

    private static ShopList Shop(int id, int priority, string suffix)
    {
        var japan = TimeSpan.FromHours(9);
        // Takes the time that the local clock shows and labels it UTC+9 without converting it, so
        // a local 10:00 becomes 10:00+09:00. DateTime drops the local kind; with it, the
        // constructor would throw on a machine with another offset.
        var opening = new DateTimeOffset(Now.ToLocalTime().DateTime, japan);
        // The shop closes at midnight a year after the opening date, so an opening at 10:00 lasts
        // ten hours less than a full year.
        return new()
        {
            ShopId = id,
            NameLangKey = $"[name_lang_key shop_id={id}{suffix}]",
            DescriptionLangKey = $"[description_lang_key shop_id={id}{suffix}]",
            Priority = priority,
            StartTime = opening.ToUnixTimeSeconds(),
            EndTime = new DateTimeOffset(opening.Date.AddYears(1), japan).ToUnixTimeSeconds(),
            ShopItemList = Range(1, 3, n => Product(n, $"name_lang_key shop_id={id} shop_item_id={n}", suffix)),
        };
    }

    private static ShopItemList Product(int n, string name, string suffix)
    {
        // For n = 3 the product costs 900 and its campaign offer, with the id 103, costs 450: half
        // the price under an id 100 higher.
        var product = Offer<ShopItemList>(n, name + suffix, price: 100 * n * n);
        product.IsCampaign = true;
        product.ShopCampaignItemInfo = new()
        {
            CampaignType = 1,
            CampaignNum = 5,
            BuyCount = n,
            ShopCampaignItem = Offer<ShopCampaignItem>(100 + n, $"{name} -Campaign{suffix}", price: 50 * n * n),
        };
        return product;

        // One initializer serves the product and its campaign offer, which works because
        // ShopItemList meets the constraint of being a ShopCampaignItem.
        T Offer<T>(int id, string key, long price)
            where T : ShopCampaignItem, new() =>
            new()
            {
                // The amount uses the outer n and not the id, so product 3 and its offer 103 both
                // contain 900.
                ShopItemId = id,
                ItemCategory = "MEDAL",
                ItemId = 1,
                NameLangKey = key,
                ImageUrl = "",
                Amount = 100 * n * n,
                PaymentType = "TESMIRA_COIN",
                Price = price,
            };
    }
}
