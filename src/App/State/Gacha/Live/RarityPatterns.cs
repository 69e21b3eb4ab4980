using static Tesmira.Features.Pattern;

namespace Tesmira.Features;

/// <summary>The colour of a stage, or the one it begins with and the one it ends with. The numbers are sent to viewers.</summary>
public enum Pattern
{
    BrownBrown,
    Brown,
    BrownSilver,
    SilverSilver,
    Silver,
    BrownGold,
    SilverGold,
    GoldGold,
    Gold,
    SilverGuarantee,
    GoldGuarantee,
}

/// <summary>Chooses what the stages of a reveal show. They end with the item's true rarity, but may begin with a lower one.</summary>
public static class RarityPatterns
{
    public static bool IsChange(Pattern pattern) => pattern is BrownBrown or BrownSilver or SilverSilver or BrownGold or SilverGold or GoldGold;

    /// <param name="pick">Returns a random number below its argument.</param>
    public static Pattern[] Choose(IReadOnlyList<(Phase Phase, Pattern[] Patterns)> stages, IRarity item, Func<int, int> pick)
    {
        var chosen = new Pattern[stages.Count];
        var rarity = Math.Min(item.RarityValue, 4);
        // From the last stage to the first: each has to end with the colour that the next one begins with.
        for (var i = stages.Count - 1; i >= 0; i--)
        {
            var allowed =
                item.GuaranteeTypeValue != 0 ? PatternsForGuarantee(stages[i].Phase, rarity, item.GuaranteeTypeValue) : PatternsEndingWith(rarity);
            Pattern[] fitting =
            [
                .. stages[i]
                    .Patterns.Intersect(allowed)
                    .DefaultIfEmpty(stages[i].Patterns.FirstOrDefault(static plain => plain is BrownBrown or Brown)),
            ];
            if (item.GuaranteeTypeValue != 0)
            {
                chosen[i] = fitting[0];
                continue;
            }
            chosen[i] = fitting[pick(fitting.Length)];
            rarity = chosen[i] switch
            {
                BrownGold or BrownSilver => 2,
                SilverGold => 3,
                _ => rarity,
            };
        }
        return chosen;
    }

    private static Pattern[] PatternsEndingWith(int rarity) =>
        rarity switch
        {
            4 => [BrownGold, SilverGold, GoldGold, Gold],
            3 => [BrownSilver, SilverSilver, Silver],
            _ => [BrownBrown, Brown],
        };

    private static Pattern[] PatternsForGuarantee(Phase phase, int rarity, int guaranteeType) =>
        (rarity, phase, guaranteeType == GachaRarityGuaranteeItem.GuaranteeTypeRare4) switch
        {
            (4, Phase.Tap or Phase.Notice, true) => [GoldGuarantee],
            (3 or 4, Phase.Tap or Phase.Notice, _) => [SilverGuarantee],
            (4, Phase.Development, false) => [SilverGold],
            (4, _, _) => [GoldGold, Gold],
            (3, _, _) => [SilverSilver, Silver],
            _ => [],
        };
}
