namespace Tesmira.LocalServers;

/// <summary>How likely each rarity is. Within a rarity all prizes are equally likely. Draws and the odds page both use these values.</summary>
/// <param name="weights">The weights of 1 to 4 stars. The share of a rarity without prizes goes to the others.</param>
internal sealed class Odds(params int[] weights)
{
    public static Odds For(Api.GachaRarityGuaranteeType guarantee) =>
        guarantee switch
        {
            Api.GachaRarityGuaranteeType.Rare3 => new(0, 0, 96, 4),
            Api.GachaRarityGuaranteeType.Rare3Rare4Up => new(0, 0, 80, 20),
            Api.GachaRarityGuaranteeType.Rare4 => new(0, 0, 0, 100),
            _ => new(0, 78, 18, 4),
        };

    /// <summary>The chance of each prize, from 0 to 1.</summary>
    public double[] Chances<T>(IReadOnlyList<T> prizes, Func<T, int> rarityOf)
    {
        var counts = prizes.CountBy(rarityOf).ToDictionary();
        double total = counts.Keys.Sum(rarity => weights[rarity - 1]);
        return [.. prizes.Select(rarityOf).Select(rarity => weights[rarity - 1] / total / counts[rarity])];
    }

    /// <summary>
    /// One roll for each draw, from 0 to 1. Those of a ten-draw lie evenly apart, so it seldom gives the same prize twice, and every prize keeps its
    /// chance.
    /// </summary>
    public static double[] Rolls(Random random, int count)
    {
        var first = random.NextDouble();
        double[] rolls = [.. Enumerable.Range(0, count).Select(index => (index + first) / count)];
        random.Shuffle(rolls);
        return rolls;
    }

    public T Draw<T>(IReadOnlyList<T> prizes, Func<T, int> rarityOf, double roll)
    {
        var chances = Chances(prizes, rarityOf);
        for (var i = 0; i < chances.Length; i++)
        {
            roll -= chances[i];
            if (roll < 0)
                return prizes[i];
        }
        // Rounding may leave a remainder, which goes to the last prize with a chance above 0.
        return prizes[Array.FindLastIndex(chances, chance => chance > 0)];
    }
}
