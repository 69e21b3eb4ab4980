/*
 * Checks which medal offer the quick purchase picks, when a sale ends, and that SeasonPassManager
 * forgets the previous season. The shop tests build their offers with Product from a short text,
 * and start an app first. The season test feeds SeasonPassManager with responses made by its local
 * functions and needs no app.
 */
namespace Tesmira.Fishing;

public class ShopAndPassTests
{
    /// <param name="offers">Each as "price/sale price/medals".</param>
    [Theory]
    [InlineData("100/-/1000 120/90/1500 80/-/700", 1500)]
    [InlineData("100/-/1000 120/110/1500 80/-/700", 1000)]
    [InlineData("120/110/1500 80/-/700", 700)]
    [InlineData("120/90/1500 130/90/1600", 1600)]
    [InlineData("100/-/1000 100/101/1200", 1200)]
    public void The_quick_offer_prefers_a_sale_within_the_budget(string offers, long medals)
    {
        // With a budget of 100, a sale at 90 beats a regular offer at 100, but one at 110 does not
        // count and the largest affordable regular offer wins. Of two sales at 90 the one with
        // more medals is taken. In the last row the sale price of 101 is too high, yet the offer
        // still wins with its 1200 medals, its regular price being 100.
        using var app = TestApp.Start();
        var forMedals = Product("1/-/9999");
        // Costs 1 and gives 9999, so it would win at once if offers paid for in medals were not
        // left out.
        forMedals.RawProductItemInfo!.PaymentType = "MEDAL";

        Assert.Equal(
            medals,
            MedalQuickPurchasePresenter.PickUpProductItem([forMedals, .. offers.Split(' ').Select(Product)], budget: 100)!.CurrentAmount
        );
    }

    [Fact]
    public void The_time_of_a_sale_runs_from_the_arrival_of_its_list()
    {
        using var app = TestApp.Start();
        var sale = Product("100/50/1000");
        var regular = Product("100/-/1000");

        // Product gives each offer 3000 ms, so the sale still runs after two seconds and is over
        // after four. The regular offer has the same campaign time but no sale that could end.
        app.Seconds(2);
        Assert.False(sale.HasSaleEnded);
        app.Seconds(2);
        Assert.Equal((true, false), (sale.HasSaleEnded, regular.HasSaleEnded));
    }

    [Theory]
    [InlineData(APIResponseCampaignType.Dairy, 720, 150)]
    [InlineData(APIResponseCampaignType.Dairy, 90, 90)]
    [InlineData(APIResponseCampaignType.Season, 720, 720)]
    public void A_daily_sale_ends_with_the_day_in_Japan(APIResponseCampaignType type, int campaignMinutes, int saleMinutes)
    {
        using var app = TestApp.Start();
        // At 21:30 in Japan 150 minutes of the day are left. A Dairy campaign ends at the earlier
        // of midnight and its own end, so 720 minutes become 150 while 90 stay 90. A Season
        // campaign keeps its 720.
        var now = new DateTimeOffset(2031, 2, 10, 21, 30, 0, TimeSpan.FromHours(9));
        var sale = Product("100/50/1000");
        sale.Sale!.CampaignType = (int)type;
        sale.RawCampaignInfo!.EndTime = now.AddMinutes(campaignMinutes).ToUnixTimeSeconds();
        // Must match EndTime: the end less the remaining time gives 21:30, and no clock is set to
        // that moment here.
        sale.RawCampaignInfo.RemainTimeMillisec = campaignMinutes * 60_000;

        Assert.Equal(saleMinutes, sale.GetRemainToEndTimeOnServer.TotalMinutes);
    }

    [Fact]
    public void A_new_season_leaves_nothing_of_the_old()
    {
        var pass = new SeasonPassManager(null!, null!, null!);
        // The ranks come unsorted on purpose. Boat 2 is a free reward at rank 10 and a premium one
        // at rank 4, and the lower rank is the answer.
        pass.Apply(Season(7, Rank(10, free: 2), Rank(4, premium: 2), Rank(1, free: 1)));
        var boat = pass.GetNecessaryConditionsToReceiveReward(APIResponseItemCategory.ShipSkin, 2)!;
        Assert.Equal((10, 4, 7, false), (pass.MaxRank, boat.Rank, boat.SeasonPassId, boat.IsFreeReward));

        pass.Apply(Season(8, Rank(1, free: 3)));

        // Season 8 has rank 1 alone, so whatever is still found for rank 4 or boat 2 would be left
        // from season 7.
        Assert.Equal((1, 3), (pass.MaxRank, pass.GetRewardFree(1)!.Single().ItemId));
        Assert.Null(pass.GetRewardPremium(4));
        Assert.Null(pass.GetNecessaryConditionsToReceiveReward(APIResponseItemCategory.ShipSkin, 2));

        static LevelRewardListResponse Season(int id, params LevelRewardList[] ranks) =>
            new()
            {
                SeasonPass = new() { SeasonPassId = id },
                LevelRewardList = [.. ranks],
            };
        static LevelRewardList Rank(int level, int free = 0, int premium = 0) =>
            new()
            {
                Level = level,
                RewardList = Boat(free),
                SpRewardList = Boat(premium),
            };
        // An id of 0 stands for no reward and gives a null list, not an empty one.
        static List<RewardData>? Boat(int id) =>
            id == 0
                ? null
                :
                [
                    new()
                    {
                        ItemCategory = "SHIP_SKIN",
                        ItemId = id,
                        Amount = 1,
                    },
                ];
    }

    /// <summary>
    /// Takes "price/sale price/medals", where "-" means no sale. The sale item gets the same medals
    /// as the regular one, so the two differ in price alone.
    /// </summary>
    private static EntityProductItem Product(string offer)
    {
        var parts = offer.Split('/');
        var item = Priced(new ShopItemList { IsCampaign = parts[1] != "-" }, parts[0]);
        if (item.IsCampaign)
            item.ShopCampaignItemInfo = new() { ShopCampaignItem = Priced(new ShopCampaignItem(), parts[1]) };
        return new(1, new() { RemainTimeMillisec = 3000 }, item, "");

        T Priced<T>(T goods, string price)
            where T : ShopCampaignItem
        {
            goods.ItemCategory = "MEDAL";
            goods.PaymentType = "TESMIRA_COIN";
            goods.Price = long.Parse(price);
            goods.Amount = long.Parse(parts[2]);
            return goods;
        }
    }
}
