namespace Tesmira.Features;

/// <summary>What an avatar wears after it has put on one more item.</summary>
public static class ClosetPartsSetsUpdateRule
{
    public const int DecalTattooMax = 2;

    /// <summary>The items that are worn afterwards, ordered by id.</summary>
    /// <param name="isExclusiveInMultipleSelectableCategory">Takes off all others of the new item's category.</param>
    /// <param name="isRemoveDuplicatedNewPartsSet">Takes the item off if it is already worn and its category may be empty.</param>
    public static List<PartsSet> UpdateSelectedPartsSets(
        PartsMaster master,
        Original original,
        IReadOnlyList<PartsSet> baseList,
        PartsSet newPartsSet,
        bool isExclusiveInMultipleSelectableCategory,
        bool isRemoveDuplicatedNewPartsSet,
        IReadOnlyList<SelectedAvatarEmote> selectedAvatarEmotes
    )
    {
        var category = newPartsSet.CategoryEnum;
        var worn = category switch
        {
            PartsSetCategory.AvatarEmote => UpdateSelectedAvatarEmote(baseList, newPartsSet, selectedAvatarEmotes),
            PartsSetCategory.DecalTattoo => UpdateSelectedInMultipleSelectableCategory(
                baseList,
                newPartsSet,
                isExclusiveInMultipleSelectableCategory,
                DecalTattooMax
            ),
            _ => UpdateExcludeDuplicated(baseList, newPartsSet, isExclusiveInMultipleSelectableCategory),
        };
        if (isRemoveDuplicatedNewPartsSet && Holds(baseList, newPartsSet) && GetBlankPartsSet(master.PartsSets, category, original) is { } blank)
        {
            worn.RemoveAll(set => set.Id == newPartsSet.Id);
            if (!worn.Exists(set => set.CategoryEnum == category))
                worn.Add(blank);
        }
        return [.. worn.OrderBy(set => set.Id)];
    }

    /// <summary>The new item takes the place of all that share a slot with it.</summary>
    public static List<PartsSet> UpdateExcludeDuplicated(
        IReadOnlyList<PartsSet> baseList,
        PartsSet newPartsSet,
        bool isExclusiveInMultipleSelectableCategory
    )
    {
        return [.. baseList.Where(set => !IsReplaced(set)), newPartsSet];

        bool IsReplaced(PartsSet set) =>
            (isExclusiveInMultipleSelectableCategory && set.CategoryEnum == newPartsSet.CategoryEnum) || ExcludeEachOther(set, newPartsSet);
    }

    /// <summary>Whether the two can't be worn together, as a dress and a skirt.</summary>
    public static bool ExcludeEachOther(PartsSet one, PartsSet other) =>
        one.Parts.Any(part => other.Parts.Any(second => second.Slot == part.Slot || IsPairNotBlankWigAndHeadgear(part, second)));

    /// <summary>Several items of the category can be worn. Above the maximum, the first ones are taken off.</summary>
    public static List<PartsSet> UpdateSelectedInMultipleSelectableCategory(
        IReadOnlyList<PartsSet> baseList,
        PartsSet newPartsSet,
        bool isExclusiveInMultipleSelectableCategory,
        int max
    )
    {
        var isAlone = newPartsSet.IsBlank || isExclusiveInMultipleSelectableCategory;
        if (!isAlone && Holds(baseList, newPartsSet))
            return [.. baseList];
        var sameCategory = baseList.Where(set => set.CategoryEnum == newPartsSet.CategoryEnum).ToList();
        var dropped = sameCategory.Where((set, index) => isAlone || set.IsBlank || index <= sameCategory.Count - max).ToHashSet();
        return [.. baseList.Where(set => !dropped.Contains(set)), newPartsSet];
    }

    /// <summary>Emotes stay as long as they have a slot on the circle.</summary>
    public static List<PartsSet> UpdateSelectedAvatarEmote(
        IReadOnlyList<PartsSet> baseList,
        PartsSet newPartsSet,
        IReadOnlyList<SelectedAvatarEmote> selectedAvatarEmotes
    )
    {
        var kept = baseList
            .Where(set => set.CategoryEnum != PartsSetCategory.AvatarEmote || selectedAvatarEmotes.Any(emote => emote.PartsSetId == set.Id))
            .ToList();
        return Holds(kept, newPartsSet) ? kept : [.. kept, newPartsSet];
    }

    /// <summary>The item that stands for wearing nothing of a category, or null where something has to be worn.</summary>
    public static PartsSet? GetBlankPartsSet(IReadOnlyList<PartsSet> partsSets, PartsSetCategory category, Original original) =>
        partsSets.FirstOrDefault(set =>
            set.CategoryEnum == category && set.IsBlank && (set.OriginalType == Original.All || set.OriginalType == original)
        );

    public static bool IsPairNotBlankWigAndHeadgear(Part p1, Part p2) =>
        (p1.Slot, p2.Slot) is (Slot.Wig, Slot.Headgear) or (Slot.Headgear, Slot.Wig) && p1.Name != Part.Blank && p2.Name != Part.Blank;

    private static bool Holds(IEnumerable<PartsSet> list, PartsSet item) => list.Any(set => set.Id == item.Id);
}
