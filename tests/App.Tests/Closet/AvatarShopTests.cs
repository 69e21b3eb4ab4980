/*
 * Looks up a shop commodity by parts set id and colour number, and expects "2" to match a stored
 * "0002", while another number or an empty string finds nothing.
 */
namespace Tesmira.Features;

public sealed class AvatarShopTests
{
    [Theory]
    [InlineData("0002", true)]
    [InlineData("2", true)] // as the server lists what a user owns
    [InlineData("0001", false)]
    [InlineData("", false)]
    public void A_commodity_is_found_by_its_colour_number(string colorId, bool isFound)
    {
        var hat = new AvatarShopCommodity(7, "Hat", null, null, "", Api.ShopConsumeType.Coin, 10, null, [new AvatarShopPartsSet(5, "0002")]);
        var shop = new AvatarShop(1, 1, "F001", "", null, null, [hat]);
        Assert.Equal(isFound ? hat : null, shop.FindCommodityByPartsSetAndColor(5, colorId));
    }
}
