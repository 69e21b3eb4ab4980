/*
 * Pins the numeric rules of fishing and team battles with worked cases: damage, medals, casts,
 * attack pauses and the short form of boosts. Each test calls one calculation directly, without an
 * app or server.
 */
using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

public sealed class FightRulesTests
{
    /// <summary>
    /// Odd results prove the order: 249.5 doubled and then cut gives 499, whereas cutting first
    /// would give 498.
    /// </summary>
    [Theory]
    [InlineData(100, 0, "ATTRIBUTE_2", false, 499)]
    [InlineData(50, 0, "ATTRIBUTE_1", false, 691)]
    [InlineData(50, 50, "ATTRIBUTE_1", true, 811)]
    [InlineData(100, 0, "ATTRIBUTE_2", true, 214)]
    public void Damage_is_doubled_before_it_is_cut_to_a_whole_number(int str, int dex, string fish, bool isBoss, long damage) =>
        Assert.Equal(damage, TeamBattleFightUtility.CalcDamage(new("anna", 200, str, dex, 0, 0, 0, 0, "ATTRIBUTE_1", false), fish, isBoss));

    /// <summary>
    /// Only a level that rises counts as new. The latest medal total already includes the reward,
    /// so the catch itself leaves 500 - 100 = 400.
    /// </summary>
    [Theory]
    [InlineData("{}", 500, null)]
    [InlineData("""{"level_info": {"before_level": 2, "level": 2}}""", 500, null)]
    [InlineData("""{"level_info": {"before_level": 2, "level": 3, "received_reward_medal": 100}}""", 400, 3)]
    public void The_reward_of_a_new_level_is_counted_after_the_catch(string result, long medals, int? newLevel)
    {
        var fishCatch = FishCatch.GetResponse(JsonNode.Parse(result))!;
        fishCatch.LatestMedalNum = 500;
        Assert.Equal((medals, newLevel), (fishCatch.MedalsOfCatch, fishCatch.NewLevel?.Level));
    }

    [Fact]
    public void Players_of_small_teams_get_more_casts() =>
        Assert.Equal([10, 35, 18, 13, 10, 10], Enumerable.Range(0, 6).Select(players => TeamBattleFightUtility.CalcMaxCastTimes(null, players)));

    [Theory]
    [InlineData(0, 1.01f)]
    [InlineData(50, 0.435f)]
    public void Agility_shortens_the_pause_between_attacks(int agility, float seconds) =>
        Assert.Equal(seconds, TeamBattleFightUtility.CalcAttackCoolTime(new("anna", 200, 0, 0, agility, 0, 0, 0, "ATTRIBUTE_1", false)), 0.001f);

    /// <summary>
    /// The number is cut, not rounded: 12,900 shows as x12K, not x13K. Below a thousand there is no
    /// suffix, and DisplayMax still fits three digits.
    /// </summary>
    [Theory]
    [InlineData(999, "x999")]
    [InlineData(12_900, "x12K")]
    [InlineData(3_000_000, "x3m")]
    [InlineData(45_000_000_000, "x45b")]
    [InlineData(BossBoostManager.DisplayMax, "x999t")]
    public void A_boost_is_shown_in_short_form(long boost, string text) => Assert.Equal(text, VodoMathUtility.GetBoostValueFormat(boost));
}
