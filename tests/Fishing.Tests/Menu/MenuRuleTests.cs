/*
 * Checks two rules of the menus that need no running app. PlayerStatusSettingModel spends status
 * points within limits and derives the attribute from them, and InvitationRewardTimeLineView
 * breaks long nicknames into lines.
 */
namespace Tesmira.Fishing;

public class MenuRuleTests
{
    [Fact]
    public void A_players_attribute_follows_their_highest_status_or_the_last_changed_of_equal_ones()
    {
        // The statuses 5, 5, 4 and 1 add up to 15 of 17 points, so two can be spent, and none may
        // rise above 6.
        var model = new PlayerStatusSettingModel(new("anna", 17, 5, 5, 4, 1, 0, 0, "ATTRIBUTE_2", true, StatusPointMax: 6));

        // Agi cannot fall below the 4 it started with. Raised to 5 it ties with Str and Dex and
        // wins as the last changed.
        Assert.False(model.Decrement(PlayerStatusType.Agi));
        Assert.True(model.Increment(PlayerStatusType.Agi));
        Assert.Equal(("ATTRIBUTE_3", true), (model.Attribute, model.IsDirty));
        Assert.True(model.Decrement(PlayerStatusType.Agi));
        Assert.Equal(("ATTRIBUTE_2", false), (model.Attribute, model.IsDirty));

        Assert.True(model.Increment(PlayerStatusType.Str));
        // Str is at its maximum of 6 here with one point left, while the second Luc fails because
        // the points are used up.
        Assert.False(model.Increment(PlayerStatusType.Str));
        Assert.True(model.Increment(PlayerStatusType.Luc));
        Assert.False(model.Increment(PlayerStatusType.Luc));
        Assert.Equal(new("anna", 17, 6, 5, 4, 2, 0, 0, "ATTRIBUTE_1", true, 6), model.GeneratePlayerStatusEntity());
    }

    /// <summary>
    /// A line holds ten characters as a reader sees them. The family emoji consists of several code
    /// points but counts as the tenth, so the break comes after it and not inside it.
    /// </summary>
    [Theory]
    [InlineData(null, "")]
    [InlineData("123456789", "123456789")]
    [InlineData("123456789012", "1234567890\n12")]
    [InlineData("123456789👩‍👩‍👧x", "123456789👩‍👩‍👧\nx")]
    public void A_long_nickname_breaks_between_whole_characters(string? nickname, string shown) =>
        Assert.Equal(shown, InvitationRewardTimeLineView.ModifiedNickName(nickname));
}
