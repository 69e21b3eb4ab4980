namespace Tesmira.Avatars;

/// <summary>What the closet's categories allow.</summary>
public static class ClosetCategoryUtil
{
    /// <summary>Whether colours are mixed freely.</summary>
    public static bool IsAvailableHsvSlider(PartsSetCategory category) =>
        category is PartsSetCategory.Hair or PartsSetCategory.Eyes or PartsSetCategory.Eyebrows;

    /// <summary>Whether taking off an item that is only tried on brings back the one worn before.</summary>
    public static bool NeedToRestoreBySameSelected(PartsSetCategory category) =>
        category
            is PartsSetCategory.Hair
                or PartsSetCategory.Eyes
                or PartsSetCategory.Eyebrows
                or PartsSetCategory.FaceMouth
                or PartsSetCategory.Ears
                or PartsSetCategory.Tops
                or PartsSetCategory.Bottoms
                or PartsSetCategory.SetClothes
                or PartsSetCategory.Background
                or PartsSetCategory.AvatarEmote;

    public static bool IsAvailableInSale(PartsSetCategory category) =>
        category is >= PartsSetCategory.Hair and <= PartsSetCategory.AvatarEmote and not (PartsSetCategory.FaceMouth or PartsSetCategory.Beard);

    public static bool IsAvailableInAll(PartsSetCategory category) => category is not (PartsSetCategory.None or PartsSetCategory.Original);

    /// <summary>The items of the list that the page of a category shows, in the list's order.</summary>
    public static IReadOnlyList<PartsSet> ListInCategory(
        IEnumerable<PartsSet>? list,
        PartsSetCategory category,
        bool isSaleAvailable,
        bool isAllAvailable
    ) =>
        [
            .. (list ?? []).Where(set =>
                category switch
                {
                    PartsSetCategory.Sale => isSaleAvailable
                        && IsAvailableInSale(set.CategoryEnum)
                        && set is { IsBlank: false, ConsumeAmountDiscounted: true },
                    PartsSetCategory.All => isAllAvailable && IsAvailableInAll(set.CategoryEnum) && !set.IsBlank,
                    _ => set.CategoryEnum == category,
                }
            ),
        ];
}
