using Google.Protobuf;
using static Tesmira.Features.Pattern;

namespace Tesmira.Features;

public class GachaRulesTests
{
    private static readonly (Phase, Pattern[])[] Stages =
    [
        (Phase.Tap, [Brown, Silver, Gold, SilverGuarantee, GoldGuarantee]),
        (Phase.Development, [BrownBrown, SilverSilver, GoldGold, BrownSilver, BrownGold, SilverGold]),
        (Phase.Result, [Brown, Silver, Gold]),
    ];

    [Theory]
    [InlineData(2, 0, 0, "Brown BrownBrown Brown")]
    [InlineData(3, 0, 1, "Brown BrownSilver Silver")]
    [InlineData(4, 0, 0, "Gold GoldGold Gold")]
    [InlineData(4, 0, 1, "Brown BrownGold Gold")]
    [InlineData(4, 0, 2, "Silver SilverGold Gold")]
    [InlineData(3, 1, 1, "SilverGuarantee SilverSilver Silver")]
    [InlineData(4, 2, 1, "SilverGuarantee SilverGold Gold")]
    [InlineData(4, 3, 1, "GoldGuarantee GoldGold Gold")]
    public void A_reveal_ends_with_the_true_rarity_and_never_begins_above_it(int rarity, int guarantee, int luck, string patterns) =>
        Assert.Equal(
            patterns,
            string.Join(' ', RarityPatterns.Choose(Stages, new GachaItem { Rarity = rarity, GuaranteeType = guarantee }, count => luck % count))
        );

    [Theory]
    [InlineData(375, 812, 30)]
    [InlineData(768, 1024, 24.8)]
    [InlineData(1366, 600, 24.8)]
    public void The_camera_of_a_reveal_keeps_the_face_in_the_picture(float width, float height, float angle) =>
        Assert.Equal(angle, GachaResultGift.FieldOfViewFor(width / height), 0.1f);

    [Fact]
    public void An_exchange_moves_the_new_mark_and_takes_its_colour_from_the_free_ones()
    {
        var exchanger = new GachaItemExchanger(
            [Item(1), Item(1) with { Duplicated = true }, Item(9)],
            [new([1], [Item(1), Item(2), Item(3)])],
            [new(0, Item(3)), new(0, Item(2))] // the last choice counts
        );

        Assert.False(exchanger.GetSelectedItem(1)!.Duplicated);
        Assert.Equal([3], exchanger.GetExchangeTargetItems(1).Select(item => item.ItemId));
        Assert.Empty(exchanger.GetExchangeTargetItems(2));

        exchanger.Update([]);
        Assert.True(exchanger.GetSelectedItem(1)!.Duplicated);
        Assert.Equal([2, 3], exchanger.GetExchangeTargetItems(0).Select(item => item.ItemId));
    }

    [Theory]
    [InlineData("Tops Bottoms Shoes SetClothes", "2 3")]
    [InlineData("Shoes AccessoryHat AccessoryHat Shoes", "1 2 3")]
    [InlineData("DecalTattoo DecalTattoo DecalTattoo", "1 2")]
    [InlineData("AvatarEmote AvatarEmote AvatarEmote AvatarEmote AvatarEmote", "1 2 3 4")]
    public void What_is_picked_can_be_worn_together(string categories, string left)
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

    [Theory]
    [InlineData(10, 10, true)]
    [InlineData(11, 0, false)]
    [InlineData(1, -1, false)]
    public void A_viewer_reads_only_a_result_that_a_dialog_can_show(int count, int index, bool isRead)
    {
        var sent = new GachaResult
        {
            Items = [.. Enumerable.Range(1, count).Select(Item)],
            DisplayIndex = index,
            ExchangeGroups = [new([1], [Item(21)])],
            ItemExchanges = [new(0, Item(21))],
        };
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
    public void Nonsense_in_the_stream_is_no_result(string text) => Assert.Null(LiveGachaService.DeserializeGachaResult(text));

    [Fact]
    public void The_wait_for_bonuses_goes_on_when_their_dialogs_are_closed_from_outside_or_destroyed()
    {
        using var view = new TestView();
        var gachas = view.Get<GachaService>();
        var coins = new GachaBonusItem(1, 5, GachaBonusItem.TypeCoin, 500, "", []);

        var shown = gachas.ShowBonusAcquiredDialog([coins, coins], CancellationToken.None);
        view.App.Seconds(1);
        gachas.HideBonusAcquiredDialog();
        view.App.Seconds(1);
        Assert.False(shown.IsCompleted);
        Engine.App.Scene.Get<GachaBonusAcquiredDialog>()!.Owner.Destroy();
        view.App.Seconds(1);

        Assert.True(shown.IsCompletedSuccessfully);
    }

    private static GachaItem Item(int id) =>
        new()
        {
            ItemId = id,
            Rarity = 2,
            PartsSets = [new(id, "0001")],
        };
}
