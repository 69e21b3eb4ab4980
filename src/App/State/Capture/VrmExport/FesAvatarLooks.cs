/*
 * Rewrites a list of worn items so that matching pieces go together, driven by fixed item ids.
 * Each method looks for trigger ids or a body type, then puts the matching pieces into their
 * categories through one shared helper. The master data tells which category an id belongs to. The
 * helper replaces the first item of a category, so a list with several items in one category keeps
 * the others unless it is reduced beforehand.
 */
namespace Tesmira.Features;

/// <summary>Completes looks of the festival series and of the school uniform. All of these change the list in place.</summary>
public static class FesAvatarLooks
{
    private const string First = "0001";
    private const string Second = "0002";

    /// <summary>Bottoms and shoes that go with a top. Without a colour they take that of the top.</summary>
    private static readonly (int[] Triggers, int Bottoms, string? BottomsColor, int Shoes, string? ShoesColor)[] Series =
    [
        ([76], 426, Second, 491, null),
        ([77, 78, 79], 426, First, 279, Second),
        ([80], 264, null, 491, null),
        ([130], 426, "0003", 491, null),
        ([81, 85], 268, null, 279, Second),
        ([82], 265, null, 280, null),
        ([83], 266, null, 280, null),
        ([84], 267, null, 281, null),
        ([87, 88], 269, null, 279, Second),
        ([89], 270, null, 277, First),
        ([90], 271, null, 277, First),
        ([91], 272, null, 277, First),
        ([124], 426, First, 279, Second),
        ([262], 426, First, 491, First),
        ([303], 269, "0006", 279, Second),
        ([308], 311, null, 279, Second),
        ([309], 312, null, 280, null),
        ([305], 264, null, 491, null),
        ([195], 273, First, 284, null),
        ([196, 197], 273, Second, 285, First),
        ([198], 273, Second, 284, null),
        ([199], 273, Second, 285, First),
        ([202], 273, "0003", 285, First),
        ([200], 273, First, 285, First),
        ([201], 244, null, 285, First),
        ([263], 273, First, 324, First),
        ([304], 273, Second, 285, First),
    ];

    /// <summary>
    /// Callers reach these as static members of FesAvatarUtil, not of this class.
    /// </summary>
    extension(FesAvatarUtil)
    {
        /// <summary>Leaves one item of each category, and adds the bottoms and shoes of the series.</summary>
        public static void AutoFixBottoms(PartsMaster? master, List<UserAvatarPartsSet>? partsSets)
        {
            if (master is null || partsSets is null)
                throw new ArgumentException("master or avatar is null.");
            // The last item of a category wins, and items without a category are dropped. ToList
            // must run before the list is cleared, since the query reads from that same list.
            var single = partsSets
                .GroupBy(item => master.GetPartsSetCategoryById(item.Id))
                .Where(same => same.Key != PartsSetCategory.None)
                .Select(same => same.Last())
                .ToList();
            partsSets.Clear();
            partsSets.AddRange(single);
            // Each trigger is looked up only when its turn comes, in the list as changed so far.
            // That is harmless because no id added from the table is itself a trigger.
            foreach (var (triggers, bottoms, bottomsColor, shoes, shoesColor) in Series)
            foreach (var trigger in triggers.Select(id => partsSets.Find(item => item.Id == id)).OfType<UserAvatarPartsSet>())
            {
                UpdateOrAddOne(master, partsSets, PartsSetCategory.Bottoms, bottoms, bottomsColor ?? trigger.Texture);
                UpdateOrAddOne(master, partsSets, PartsSetCategory.Shoes, shoes, shoesColor ?? trigger.Texture);
            }
        }

        /// <summary>Adds the ears of the series.</summary>
        public static void AutoFixOthers(PartsMaster master, List<UserAvatarPartsSet> partsSets)
        {
            // Both ends of a range count: item 110 or 113 brings ears 494. If both ranges are
            // present, 495 replaces 494, as the two share one category.
            foreach (var (firstTrigger, lastTrigger, ears) in new[] { (110, 113, 494), (210, 213, 495) })
                if (partsSets.Exists(item => item.Id >= firstTrigger && item.Id <= lastTrigger))
                    UpdateOrAddOne(master, partsSets, PartsSetCategory.Ears, ears, First);
        }

        public static void OverrideTesmiraSchool(PartsMaster master, Original original, List<UserAvatarPartsSet> partsSets)
        {
            // Other bodies keep their list unchanged, since the ids below exist as one set for
            // each of these two.
            if (original is not (Original.F001 or Original.M001))
                return;
            var (tops, bottoms, shoes) = original == Original.M001 ? (2430, 2432, 285) : (2429, 2431, 279);
            UpdateOrAddOne(master, partsSets, PartsSetCategory.Tops, tops, First);
            UpdateOrAddOne(master, partsSets, PartsSetCategory.Bottoms, bottoms, First);
            UpdateOrAddOne(master, partsSets, PartsSetCategory.Shoes, shoes, First);
            partsSets.RemoveAll(item => master.GetPartsSetCategoryById(item.Id) == PartsSetCategory.SetClothes);
        }
    }

    /// <summary>
    /// An item already in the category keeps its colours and other values, and only its id and
    /// texture change. A new item starts with three white colours.
    /// </summary>
    private static void UpdateOrAddOne(PartsMaster master, List<UserAvatarPartsSet> partsSets, PartsSetCategory category, int id, string? texColor)
    {
        const string White = "#ffffff";
        var index = partsSets.FindIndex(item => master.GetPartsSetCategoryById(item.Id) == category);
        if (index >= 0)
            partsSets[index] = partsSets[index] with { Id = id, Texture = texColor };
        else
            partsSets.Add(
                new UserAvatarPartsSet
                {
                    Id = id,
                    Texture = texColor,
                    Color1 = White,
                    Color2 = White,
                    Color3 = White,
                }
            );
    }
}
