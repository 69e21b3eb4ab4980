/*
 * Checks the rules around gacha draws: the reveal's patterns and camera, exchanges and selection
 * of prizes, results sent to viewers, bonus dialogs and prize names. The first groups call the
 * rules directly with small tables of input, while the last two tests need a view, one of them
 * with servers. Item builds the plain prizes that several tests share, in which the item and its
 * parts set have the same id.
 */
using Google.Protobuf;
using static Tesmira.Features.Pattern;

namespace Tesmira.Features;

public class GachaRulesTests
{
    /// <summary>
    /// The patterns open to each phase. A pattern of two names goes from the first rarity to the
    /// second, so the phases can be joined where the names agree.
    /// </summary>
    private static readonly (Phase, Pattern[])[] Stages =
    [
        (Phase.Tap, [Brown, Silver, Gold, SilverGuarantee, GoldGuarantee]),
        (Phase.Development, [BrownBrown, SilverSilver, GoldGold, BrownSilver, BrownGold, SilverGold]),
        (Phase.Result, [Brown, Silver, Gold]),
    ];

    /// <summary>
    /// The last argument replaces chance: it gets the number of candidates, and the remainder keeps
    /// luck below it. Rarity 4 without a guarantee may start as Gold, Brown or Silver for luck 0, 1
    /// and 2, but its result is Gold each time.
    /// </summary>
    [Theory]
    [InlineData(2, 0, 0, "Brown BrownBrown Brown")]
    [InlineData(3, 0, 1, "Brown BrownSilver Silver")]
    [InlineData(4, 0, 0, "Gold GoldGold Gold")]
    [InlineData(4, 0, 1, "Brown BrownGold Gold")]
    [InlineData(4, 0, 2, "Silver SilverGold Gold")]
    [InlineData(3, 1, 1, "SilverGuarantee SilverSilver Silver")]
    [InlineData(4, 2, 1, "SilverGuarantee SilverGold Gold")]
    [InlineData(4, 3, 1, "GoldGuarantee GoldGold Gold")]
    public void A_gacha_reveal_starts_at_or_below_the_prizes_rarity_and_ends_with_it(int rarity, int guarantee, int luck, string patterns) =>
        Assert.Equal(
            patterns,
            string.Join(' ', RarityPatterns.Choose(Stages, new GachaItem { Rarity = rarity, GuaranteeType = guarantee }, count => luck % count))
        );

    /// <summary>
    /// The ratios are about 0.46, 0.75 and 2.28. Only the narrow one needs the wider angle, and the
    /// other two share 24.8 degrees.
    /// </summary>
    [Theory]
    [InlineData(375, 812, 30)]
    [InlineData(768, 1024, 24.8)]
    [InlineData(1366, 600, 24.8)]
    public void The_camera_of_a_gacha_reveal_keeps_the_face_in_view(float width, float height, float angle) =>
        Assert.Equal(angle, GachaResultGift.FieldOfViewFor(width / height), 0.1f);

    [Fact]
    public void An_exchange_updates_which_prizes_are_new_and_which_colours_are_free()
    {
        // The draw holds item 1 twice. Exchanging the one at position 0 for item 2 leaves the
        // other as the only item 1, so it is no longer a duplicate, and of the group's items only
        // 3 is still free for it.
        var exchanger = new GachaItemExchanger(
            [Item(1), Item(1) with { Duplicated = true }, Item(9)],
            [new([1], [Item(1), Item(2), Item(3)])],
            [new(0, Item(3)), new(0, Item(2))] // the last choice counts
        );

        Assert.False(exchanger.GetSelectedItem(1)!.Duplicated);
        Assert.Equal([3], exchanger.GetExchangeTargetItems(1).Select(item => item.ItemId));
        Assert.Empty(exchanger.GetExchangeTargetItems(2));

        // Without choices the draw is as it was: item 1 is there twice again, and both 2 and 3 are
        // free. Item 9 belongs to no group and had no targets.
        exchanger.Update([]);
        Assert.True(exchanger.GetSelectedItem(1)!.Duplicated);
        Assert.Equal([2, 3], exchanger.GetExchangeTargetItems(0).Select(item => item.ItemId));
    }

    /// <summary>
    /// Ids are positions in the list. A set of clothes (3) pushes out top (0) and bottom (1). New
    /// shoes replace the old ones while two hats stay. A third tattoo and a fifth emote push out
    /// the one picked first.
    /// </summary>
    [Theory]
    [InlineData("Tops Bottoms Shoes SetClothes", "2 3")]
    [InlineData("Shoes AccessoryHat AccessoryHat Shoes", "1 2 3")]
    [InlineData("DecalTattoo DecalTattoo DecalTattoo", "1 2")]
    [InlineData("AvatarEmote AvatarEmote AvatarEmote AvatarEmote AvatarEmote", "1 2 3 4")]
    public void Picking_an_item_deselects_those_that_cannot_be_worn_with_it(string categories, string left)
    {
        List<PartsSet> sets =
        [
            .. categories.Split(' ').Select((name, id) => new PartsSet { Id = id, CategoryEnum = Enum.Parse<PartsSetCategory>(name) }),
        ];
        var picked = new List<int>();
        foreach (var set in sets)
            GachaResultItemsGridViewHelper.Toggle(picked, set.Id, sets);
        Assert.Equal(left, string.Join(' ', picked));
    }

    /// <summary>
    /// Ten items can be shown and eleven cannot. The index may equal the count, as 10 of 10 does,
    /// but must not be negative.
    /// </summary>
    [Theory]
    [InlineData(10, 10, true)]
    [InlineData(11, 0, false)]
    [InlineData(1, -1, false)]
    public void A_viewer_ignores_a_gacha_result_that_cannot_be_shown(int count, int index, bool isRead)
    {
        var sent = new GachaResult
        {
            Items = [.. Enumerable.Range(1, count).Select(Item)],
            DisplayIndex = index,
            ExchangeGroups = [new([1], [Item(21)])],
            ItemExchanges = [new(0, Item(21))],
        };
        // The same result is read from both formats a stream may carry, a protobuf message in
        // Base64 and JSON.
        foreach (var text in (string[])[Convert.ToBase64String(sent.CreateResultForSendProtobuf().ToByteArray()), ServerJson.Write(sent)])
        {
            var read = LiveGachaService.DeserializeGachaResult(text);
            Assert.Equal(isRead, read is not null);
            Assert.True(
                read is null || (read.IsSameDraw(sent) && read.DisplayIndex == index && read.ItemExchanges.SequenceEqual(sent.ItemExchanges))
            );
        }
    }

    [Theory]
    [InlineData("no base64")]
    [InlineData("/////w==")]
    [InlineData("""{"items":[null]}""")]
    [InlineData("""{"items":[{"partsSets":[null]}]}""")]
    public void Invalid_stream_data_is_no_gacha_result(string text) => Assert.Null(LiveGachaService.DeserializeGachaResult(text));

    [Fact]
    public void Waiting_for_bonus_dialogs_ends_when_they_are_closed_or_destroyed_from_outside()
    {
        using var view = new TestView();
        var gachas = view.Get<GachaService>();
        var coins = new GachaBonusItem(1, 5, GachaBonusItem.TypeCoin, 500, "", []);

        var shown = gachas.ShowBonusAcquiredDialog([coins, coins], CancellationToken.None);
        view.App.Seconds(1);
        gachas.HideBonusAcquiredDialog();
        view.App.Seconds(1);
        // There are two bonuses, so hiding the first dialog only makes way for the second and the
        // wait goes on.
        Assert.False(shown.IsCompleted);
        Engine.App.Scene.Get<GachaBonusAcquiredDialog>()!.Owner.Destroy();
        view.App.Seconds(1);

        Assert.True(shown.IsCompletedSuccessfully);
    }

    [Fact]
    public void The_names_of_prizes_are_loaded_once_for_all_who_wait_and_again_only_after_a_failure()
    {
        const int NoItem = -1;
        using var view = TestView.SignIn();
        var gachas = view.Get<GachaService>();
        // Asks the repository and not the service, whose names are thus still unloaded when the
        // fault is set.
        var item = view.App.Finish(view.Get<GachaRepository>().GetGachaListAsync(CancellationToken.None)).Result.GachaList[0].Items[0];

        view.Servers.Command("once v2/gacha/list=500");
        // Only one request will fail. If the two searches loaded separately, one of them would
        // find the name, so two nulls prove a shared load.
        string?[] failed = view.App.Finish(Task.WhenAll(Find(item.ItemId), Find(item.ItemId)));
        Assert.Equal([null, null], failed);
        Assert.Equal(item.Name, view.App.Finish(Find(item.ItemId)));
        Assert.Null(view.App.Finish(Find(NoItem)));
        // An unknown item is answered at once from the loaded names, without another request.
        Assert.True(Find(NoItem).IsCompletedSuccessfully);

        Task<string?> Find(int id) => gachas.FindItemNameAsync(id, CancellationToken.None);
    }

    private static GachaItem Item(int id) =>
        new()
        {
            ItemId = id,
            Rarity = 2,
            PartsSets = [new(id, "0001")],
        };
}
