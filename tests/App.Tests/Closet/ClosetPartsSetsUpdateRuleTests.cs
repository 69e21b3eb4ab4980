/*
 * Feeds small made-up catalogues to the rule that decides what is worn after a tap. Each case
 * names the worn items, the tapped one and the expected outcome; the test builds parts sets and
 * parts from the Items table, and Sets turns names into the very objects of that catalogue.
 */
namespace Tesmira.Features;

public sealed class ClosetPartsSetsUpdateRuleTests
{
    /// <summary>Each with its category and slots; its id is its position here.</summary>
    private static readonly string[] Items =
    [
        "shirt Tops Trunk",
        "skirt Bottoms Legs",
        "dress SetClothes Trunk Legs",
        "wig Wig Wig",
        "wig_BLANK Wig Wig",
        "helmet AccessoryHat Headgear",
        "star DecalTattoo DecalTattoo",
        "moon DecalTattoo DecalTattoo",
        "sun DecalTattoo DecalTattoo",
        "tattoo_BLANK DecalTattoo DecalTattoo",
    ];

    /// <summary>
    /// With "star moon" worn, tapping "sun" drops the star, which was put on first, and gives "moon
    /// sun". Tapping "shirt" twice changes nothing, whereas a second tap on "wig" leaves the blank
    /// wig.
    /// </summary>
    [Theory]
    [InlineData("shirt skirt wig", "dress", "dress wig")]
    [InlineData("shirt wig", "helmet", "shirt helmet")]
    [InlineData("wig_BLANK", "helmet", "wig_BLANK helmet")]
    [InlineData("wig", "wig", "wig_BLANK")]
    [InlineData("shirt", "shirt", "shirt")]
    [InlineData("star moon", "sun", "moon sun")]
    [InlineData("star moon", "star", "moon")]
    [InlineData("tattoo_BLANK", "star", "star")]
    [InlineData("star moon", "tattoo_BLANK", "tattoo_BLANK")]
    public void An_item_replaces_what_it_covers_and_a_second_tap_takes_it_off_if_its_category_may_be_empty(
        string worn,
        string tapped,
        string expected
    )
    {
        var rows = Items.Select(item => item.Split(' ')).ToList();
        // A row such as "dress SetClothes Trunk Legs" becomes one parts set with id 2 and two
        // parts that point to it, one for each slot. The part of "wig_BLANK" is named "BLANK", the
        // last piece of its name.
        var master = new PartsMaster(
            [
                .. rows.Select(
                    (row, id) =>
                        new PartsSet
                        {
                            Id = id,
                            CodeName = "X_F001_" + row[0],
                            CategoryEnum = Enum.Parse<PartsSetCategory>(row[1]),
                        }
                ),
            ],
            [
                .. rows.SelectMany(
                    (row, id) =>
                        row[2..]
                            .Select(slot => new Part
                            {
                                PartsSetId = id,
                                Slot = slot,
                                Name = row[0].Split('_')[^1],
                            })
                ),
            ]
        );
        Assert.Equal(
            Sets(expected),
            ClosetPartsSetsUpdateRule.UpdateSelectedPartsSets(master, Original.F001, Sets(worn), Sets(tapped)[0], false, true, [])
        );

        // Compares whole code names, so that "wig" can't pick "wig_BLANK".
        List<PartsSet> Sets(string names) => [.. names.Split(' ').Select(name => master.PartsSets.First(set => set.CodeName == "X_F001_" + name))];
    }
}
