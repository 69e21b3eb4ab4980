/*
 * Models what a user earns by drawing repeatedly, and works out which step comes next. The From
 * methods turn the gateway's sets of bonuses and guarantees into sorted lists. GachaReward.Of
 * wraps the steps of one set in a common shape, so that CreateGachaNextBonus can search either
 * kind in the same way against the gacha's draw count. GetNextDrawRarityGuarantees answers a
 * different question: which guarantees fall within the coming payment, for the draw request.
 */
namespace Tesmira.Features;

/// <summary>The ladder of bonuses for drawing often, from the lowest step up.</summary>
public sealed record GachaBonus(int SetId, IReadOnlyList<GachaBonusItem> BonusItems)
{
    /// <summary>
    /// False sorts before true, so at equal draw counts avatar items come first, then lower ids.
    /// With a coin bonus of id 3 and an avatar item of id 9 both at 10 draws, the avatar item
    /// leads. CreateGachaNextBonus relies on this, as it takes the first of equal steps.
    /// </summary>
    public static GachaBonus From(Api.GachaBonus bonus) =>
        new(
            (int)bonus.SetId,
            [
                .. bonus
                    .BonusItems.Select(GachaBonusItem.From)
                    .OrderBy(static item => (item.DrawCount, item.Type != GachaBonusItem.TypeAvatarItem, item.ItemId)),
            ]
        );

    /// <summary>
    /// Searches across the sets and takes the first match. An unknown id gives null, which
    /// GachaResult.Setup filters out.
    /// </summary>
    public static GachaBonusItem? FindItemById(IEnumerable<GachaBonus> bonuses, int itemId) =>
        bonuses.SelectMany(static bonus => bonus.BonusItems).FirstOrDefault(item => item.ItemId == itemId);
}

public sealed record GachaBonusItem(int ItemId, int DrawCount, int Type, int Amount, string Name, IReadOnlyList<GachaPartsSet> PartsSets)
{
    public const int TypeTicket = 1;
    public const int TypeAvatarPoint = 2;
    public const int TypeAvatarItem = 3;
    public const int TypeCoin = 4;
    public const int TypePoint = 5;
    public const int TypeLivePoint = 6;

    /// <summary>
    /// From leaves this and the colour null, so they must be set before GachaImageFetcher can show
    /// an avatar item; until then it shows the blank square.
    /// </summary>
    public PartsSet? PartsSetForThumbnail { get; set; }
    public string? ColorIdForThumbnail { get; set; }

    public static GachaBonusItem From(Api.GachaBonusItem item) =>
        new((int)item.ItemId, (int)item.DrawCount, (int)item.Type, (int)item.Amount, item.Name, [.. item.PartsSets.Select(GachaPartsSet.From)]);
}

/// <summary>The draws of a gacha that have better odds, the earliest first.</summary>
public sealed record GachaRarityGuarantee(int SetId, IReadOnlyList<GachaRarityGuaranteeItem> RarityGuarantees)
{
    public static GachaRarityGuarantee From(Api.GachaRarityGuarantee set) =>
        new(
            (int)set.SetId,
            [
                .. set
                    .RarityGuarantees.Select(static step => new GachaRarityGuaranteeItem((int)step.DrawCount, (int)step.Type, (int)step.WeightSetId))
                    .OrderBy(static step => step.DrawCount),
            ]
        );

    /// <summary>The guarantees that the next payment reaches. Each has the number of its draw within that payment, from 1.</summary>
    public List<GachaRepository.GachaDrawRequestRarityGuarantee> GetNextDrawRarityGuarantees(int userDrawCount, int nextDrawCount) =>
        [
            .. from step in RarityGuarantees
            where step.DrawCount > userDrawCount && step.DrawCount <= userDrawCount + nextDrawCount
            select new GachaRepository.GachaDrawRequestRarityGuarantee(step.DrawCount - userDrawCount, step.WeightSetId),
        ];
}

public sealed record GachaRarityGuaranteeItem(int DrawCount, int Type, int WeightSetId)
{
    public const int GuaranteeTypeRare3 = 1;
    public const int GuaranteeTypeRare3Rare4Up = 2;
    public const int GuaranteeTypeRare4 = 3;
}

public enum GachaRewardType
{
    Unknown,
    Bonus,
    RarityGuarantee,
}

/// <summary>A step that the count of draws reaches: a bonus or a guarantee.</summary>
public sealed record GachaReward(GachaRewardType Type, int DrawCount, GachaBonusItem? BonusItem, GachaRarityGuaranteeItem? GachaRarityGuaranteeItem)
{
    /// <summary>
    /// An id without a set gives an empty list, not an error. Of the two item fields just the one
    /// that matches the type is filled, and UpdateRewardImage tells them apart by that.
    /// </summary>
    public static List<GachaReward> Of(IEnumerable<GachaBonus> sets, int setId) =>
        [
            .. (sets.FirstOrDefault(set => set.SetId == setId)?.BonusItems ?? []).Select(static item => new GachaReward(
                GachaRewardType.Bonus,
                item.DrawCount,
                item,
                null
            )),
        ];

    public static List<GachaReward> Of(IEnumerable<GachaRarityGuarantee> sets, int setId) =>
        [
            .. (sets.FirstOrDefault(set => set.SetId == setId)?.RarityGuarantees ?? []).Select(static item => new GachaReward(
                GachaRewardType.RarityGuarantee,
                item.DrawCount,
                null,
                item
            )),
        ];
}

/// <param name="NextItem">Null when all are reached.</param>
public sealed record GachaNextReward(int NowDrawCount, GachaReward? NextItem, GachaRewardType RewardType)
{
    /// <summary>
    /// With 7 draws done and the next step at 10, 3 are left. Without a next step the difference
    /// would be negative, so it is held at 0.
    /// </summary>
    public int LeftDrawCount => Math.Max((NextItem?.DrawCount ?? 0) - NowDrawCount, 0);

    /// <summary>A gacha with bonuses shows only those. Null for one without any rewards.</summary>
    public static GachaNextReward? CreateGachaNextBonus(Gacha gacha, IEnumerable<GachaBonus> bonuses, IEnumerable<GachaRarityGuarantee> guarantees)
    {
        // The choice depends on the id alone. If the bonus set is not in the list, the guarantees
        // are not tried and the result is null.
        var rewards =
            gacha.BonusSetId >= 1 ? GachaReward.Of(bonuses, gacha.BonusSetId)
            : gacha.RarityGuaranteeSetId >= 1 ? GachaReward.Of(guarantees, gacha.RarityGuaranteeSetId)
            : [];
        var count = gacha.UserDrawCountByGroup;
        // A step at exactly the current count is already reached: at 10 draws with steps 10 and
        // 20, the next is 20. Past the last step NextItem is null, so the type is taken from the
        // first reward, which shares it with the others.
        return rewards.Count == 0
            ? null
            : new(count, rewards.Where(step => step.DrawCount > count).MinBy(static step => step.DrawCount), rewards[0].Type);
    }
}
