/*
 * Checks the damage and cast formulas of TeamBattleFightUtility with fixed numbers.
 */
namespace Tesmira.Fishing;

public sealed class FightRulesTests
{
    /// <summary>
    /// Odd results such as 499 show the order: a number cut first and doubled afterwards would be
    /// even.
    /// </summary>
    [Theory]
    [InlineData(100, 0, "ATTRIBUTE_2", false, 499)]
    [InlineData(50, 0, "ATTRIBUTE_1", false, 691)]
    [InlineData(50, 50, "ATTRIBUTE_1", true, 811)]
    [InlineData(100, 0, "ATTRIBUTE_2", true, 214)]
    public void Damage_is_doubled_before_it_is_cut_to_a_whole_number(int str, int dex, string fish, bool isBoss, long damage) =>
        Assert.Equal(damage, TeamBattleFightUtility.CalcDamage(new("anna", 200, str, dex, 0, 0, 0, 0, "ATTRIBUTE_1", false), fish, isBoss));

    /// <summary>
    /// The position is the number of players: one gets 35 casts, four or five get 10, and so does
    /// zero.
    /// </summary>
    [Fact]
    public void Small_teams_cast_more_often() =>
        Assert.Equal([10, 35, 18, 13, 10, 10], Enumerable.Range(0, 6).Select(players => TeamBattleFightUtility.CalcMaxCastTimes(null, players)));
}
