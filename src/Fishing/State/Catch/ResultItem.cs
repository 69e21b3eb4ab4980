namespace Tesmira.Fishing;

/// <summary>What a result board shows of a catch. Sizes are centimetres, weights grams.</summary>
public sealed record ResultItem
{
    public string NameLangKey { get; init; } = "";

    /// <summary>Loads the fish's image. The board opens without waiting for it.</summary>
    public Func<CancellationToken, Task<Sprite?>> FishImage { get; init; } = static _ => Task.FromResult<Sprite?>(null);
    public string FishDetail { get; init; } = "";
    public int Rarity { get; init; }
    public int FishSize { get; init; }
    public int FishWeight { get; init; }
    public int SizeRank { get; init; }
    public int WeightRank { get; init; }
    public bool IsNew { get; init; }
    public bool IsUpdateMyBestSize { get; init; }
    public bool IsUpdateMyBestWeight { get; init; }
    public bool IsUpdateBestGetCoinNum { get; init; }
    public BattleMode BattleMode { get; init; }

    /// <summary>Medals, or the points of a battle.</summary>
    public long EarnScoreNum { get; init; }

    /// <summary>The number that the footer showed before.</summary>
    public long PlayerCoinNum { get; init; }
}

public static class FishResultRankManager
{
    public enum FishRank
    {
        None,
        Huge,
        SuperiorHuge,
    }

    public static FishRank GetFishRank(int weightRank, int sizeRank) =>
        (weightRank, sizeRank) switch
        {
            (0, 0) => FishRank.None,
            (1, 1) => FishRank.SuperiorHuge,
            _ => FishRank.Huge,
        };

    public static string? GetFishRankTextLangKey(FishRank rank) =>
        rank switch
        {
            FishRank.Huge => "common_label_huge_fish",
            FishRank.SuperiorHuge => "common_label_superior_huge_fish",
            _ => null,
        };
}
