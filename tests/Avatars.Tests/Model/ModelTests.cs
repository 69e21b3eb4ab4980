/*
 * Checks rules of the item and colour model that need no running app: asset ids, unknown types,
 * palette colours, dyed icons, values per colour and ownership. Each test builds its own small
 * object and shares no state with the others.
 */
using Engine;

namespace Tesmira.Avatars;

public sealed class ModelTests
{
    /// <summary>
    /// Ha0001 has a known prefix and enough digits, while Ha001 has one digit too few. AMbient has
    /// no number at all.
    /// </summary>
    [Theory]
    [InlineData("Ha0001", true)]
    [InlineData("ToB00012_F001_Tee", true)]
    [InlineData("AA0001_F001", false)]
    [InlineData("AMbient", false)]
    [InlineData("Shared", false)]
    [InlineData("Ha001_F001", false)]
    public void An_asset_id_is_a_known_prefix_and_a_number(string name, bool isId) =>
        Assert.Equal(isId, AssetIdPrefix.IsStartWithAvatarAssetId(name));

    [Fact]
    public void Without_a_chosen_skin_colour_there_is_no_mixed_one() => Assert.False(SkinColor.IsCustomSelectColor(default));

    [Fact]
    public void An_item_keeps_a_type_that_the_program_does_not_know()
    {
        var item = new PartsSet(new Api.Creator { Type = "Seasonal" });
        Assert.Equal(("Seasonal", PartsSetType.Undefined), (item.Type, item.TypeEnum));
    }

    [Fact]
    public void Every_colour_of_the_palettes_comes_back_from_the_editor_the_same()
    {
        foreach (
            var hex in ColorUtil
                .HairColors.Concat(ColorUtil.IrisColors)
                .SelectMany(color => new[] { color.HexColor1, color.HexColor2, color.HexColor3 })
        )
        {
            // The result is the number of colours read, so parsing stops at the broken second one
            // and keeps the first.
            Assert.Equal(1, ColorUtil.TryParseCombinedHexColors(hex + "#broken", out var color, out _));
            var (h, s, v) = HsvUtil.ConvertRgbToHsv(color);
            Assert.Equal(hex, ColorUtil.GetRgbString(h, s, v));
            // Hue is an angle, so two full turns less must give the same colour.
            Assert.Equal(hex, ColorUtil.GetRgbString(h - 720, s, v));
        }
    }

    [Fact]
    public void Icons_of_mixed_hair_have_its_colour_and_keep_that_of_the_skin()
    {
        var dark = new ImageTexture(2, 1);
        var light = new ImageTexture(2, 1);
        ((byte[])[0x3D, 0x3B, 0x3E, 255, 250, 220, 200, 255]).CopyTo(dark.Pixels);
        ((byte[])[0xF4, 0xF0, 0xFF, 255, 250, 220, 200, 255]).CopyTo(light.Pixels);
        // Writes into dark. The first pixel differs between the two icons, so it is hair and takes
        // the wanted colour. The second is equal in both, so it is skin and stays.
        HairIcon.Dye(dark, light, new Color(0xBC / 255f, 0xAB / 255f, 0xF2 / 255f));
        Assert.Equal([0xBC, 0xAB, 0xF2, 255, 250, 220, 200, 255], dark.Pixels.ToArray());
    }

    /// <summary>
    /// Colours count from 1. A lone "1" with colour 3 set to 5 spreads to four values, and the
    /// third becomes 5. With two values already there, colour 3 is out of reach and nothing
    /// changes.
    /// </summary>
    [Theory]
    [InlineData("1", 3, "1 1 5 1")]
    [InlineData("1", 1, "5")]
    [InlineData("1 2", 3, "1 2")]
    [InlineData("", 2, "5 5 5 5")]
    public void A_single_value_becomes_one_for_each_colour_when_another_colour_gets_its_own(string before, int color, string after)
    {
        var param = new AvatarCreatorVariantParam { Values = [.. before.Split(' ', StringSplitOptions.RemoveEmptyEntries)] };
        param.SetValue("5", color, closetColorsCount: 4);
        Assert.Equal(after.Split(' '), param.Values);
    }

    [Fact]
    public void Colours_added_for_a_fitting_can_be_removed()
    {
        var item = new PartsSet { Color = new PartsSetColor("", ["#111111", "#222222", "#333333"]) };
        // The item has three colours, so index 7 is dropped and only index 1 becomes available and
        // acquired.
        item.UpdateAvailableAndAcquiredColors([1, 7]);
        var before = item.GetAvailableColors()!;
        item.UpdateAvailableColors([0]);
        // Index 0 is now available without being acquired, until the saved list is put back.
        Assert.False(item.IsAllAcquiredInAvailable);
        item.SetAvailableColors(before);
        Assert.Equal(["", "#222222", ""], item.GetAvailableColors());
        Assert.True(item.IsAllAcquiredInAvailable);
    }

    [Fact]
    public void An_item_without_colours_of_its_own_is_not_for_sale_again_once_it_is_owned()
    {
        var floor = new PartsSet { CategoryEnum = PartsSetCategory.Floor };
        Assert.False(floor.IsAllAcquiredInAvailable);
        floor.Acquired = true;
        Assert.True(floor.IsAllAcquiredInAvailable);
    }
}
