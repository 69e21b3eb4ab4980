/*
 * Builds part arrays for test avatars. CreateDefaultAvatar gives the base that the random and the
 * covering avatars start from, and Wear puts further parts on it slot by slot through
 * ReplaceOrAddPart. CreateRandomAvatar picks an item for each random category, then lets
 * AutoFixParts add what suits the top and hat. GenerateAllPartsCoveredMap instead deals out a
 * whole range of items, at most one of a category per avatar. Arrays are changed in place where a
 * slot exists, so callers must go on with the returned array.
 */
using static Tesmira.Avatars.PartsSetCategory;
using Original = Tesmira.Avatars.Original;

namespace Tesmira.DevTools;

/// <summary>Avatars for tests: the default ones, random ones, and as few as it takes to show every item.</summary>
public static partial class DevAvatarUtil
{
    /// <summary>
    /// The number of tones to draw from, and also the avatar count above which hair styles are
    /// dealt out in turn.
    /// </summary>
    private const int Tones = 10;
    private const string FirstColor = "0001";

    private static readonly PartsSetCategory[] RandomCategories = [Hair, Eyes, Eyebrows, Ears, Tops, DecalCheek, AccessoryHat, AccessoryGlasses];
    private static readonly string[] FixedSlots = ["Waist", "Legs", "Shoes", "Ears"];

    /// <summary>The first look of the body; of F001 for anything but M001.</summary>
    public static Part[] CreateDefaultAvatar(PartsMaster master, Original original)
    {
        var body = original == Original.M001 ? Original.M001 : Original.F001;
        var look = ClosetUtil.GetDefaultByOriginal(body)[0];
        var parts = look.PartsSets.SelectMany(worn => PartsOf(master, worn.Id).Select(part => part.Colored(worn.Color))).ToList();
        // Completes the list itself, so it must run before the skin colour and body shape are
        // spread over the parts.
        PartsMasterService.FillEmptySlots(master, body, parts);
        return [.. Part.FillSkinColorAndBodyShape(parts, look.Skin, look.BustSize, BodySizeChanger.DefaultTall)];
    }

    /// <summary>Changes the array if it has the slot, else returns a longer one.</summary>
    public static Part[] ReplaceOrAddPart(Part target, Part[] parts)
    {
        if (Array.FindIndex(parts, part => part.Slot == target.Slot) is not (>= 0 and var index))
            return [.. parts, target];
        parts[index] = target;
        return parts;
    }

    /// <summary>Dressed in free items at random. More than ten avatars get the hair styles in turn.</summary>
    public static List<Part[]> CreateRandomAvatars(PartsMaster master, int count, Original original) =>
        [.. Enumerable.Range(0, Math.Max(count, 0)).Select(number => CreateRandomAvatar(master, original, count > Tones ? number : null))];

    /// <summary>Without a given body, the two bodies alternate.</summary>
    public static List<AvatarPreset> CreateRandomAvatarsOriginal(PartsMaster master, int count, Original? original = null)
    {
        // Both lists get the full count, so that the same number can index either: without a given
        // body, avatar 3 is men[3] and women[3] goes unused.
        var women = CreateRandomAvatars(master, count, Original.F001);
        var men = CreateRandomAvatars(master, count, Original.M001);
        var bodies = women.Select((_, number) => original ?? (number % 2 == 0 ? Original.F001 : Original.M001));
        return [.. bodies.Select((body, number) => new AvatarPreset(body, (body == Original.F001 ? women : men)[number]))];
    }

    /// <summary>Puts on the bottoms, shoes and ears that go with the top and the hat.</summary>
    public static Part[] AutoFixParts(
        PartsMaster master,
        int topsPartsSetId,
        string topsTexture,
        int accessoryHatPartsSetId,
        string accessoryHatTexture,
        Part[] parts
    )
    {
        if (topsPartsSetId < 1 || topsTexture == "")
            return parts;
        // The two calls below work on this list, and its sets are read back afterwards. Only parts
        // in FixedSlots are taken from them, which leaves the other slots of the avatar as they
        // were.
        List<UserAvatarPartsSet> worn =
        [
            new() { Id = topsPartsSetId, Texture = topsTexture },
            new() { Id = accessoryHatPartsSetId, Texture = accessoryHatTexture },
        ];
        FesAvatarLooks.AutoFixBottoms(master, worn);
        FesAvatarLooks.AutoFixOthers(master, worn);
        var fitting =
            from set in worn
            from part in PartsOf(master, set.Id)
            where FixedSlots.Contains(part.Slot)
            select part with
            {
                Texture = set.Texture ?? FirstColor,
            };
        return Wear(parts, fitting);
    }

    public static float GetCenterEyeWorldY(SceneObject root) =>
        root.FindDeep("ACC_CenterEye", includeInactive: true) is { } eye ? eye.Position.Y : 1.5f;

    /// <summary>For each body, avatars that between them wear every item of the range, and last the default one.</summary>
    public static Dictionary<Original, List<Part[]>> GenerateAllPartsCoveredMap(PartsMaster master, int minPartsSetId, int maxPartsSetId)
    {
        // Ids start at 1 here, and high never falls below low: 10 and 3 become the range 10 to 10.
        var low = Math.Max(minPartsSetId, 1);
        var high = Math.Max(Math.Max(minPartsSetId, 1), maxPartsSetId);
        return new[] { Original.F001, Original.M001 }.ToDictionary(static body => body, body => Cover(body).ToList());

        IEnumerable<Part[]> Cover(Original body)
        {
            var sets = master.PartsSets.Where(set => set.OriginalType == body && set.Id >= low && set.Id <= high).ToList();
            // If the range holds no item for the body, the loop doesn't run and the list stays
            // empty.
            var isLast = sets is [];
            while (!isLast)
            {
                var waiting = sets.Select(static set => set.CategoryEnum).ToHashSet();
                // A wig hides the hair, and a set of clothes takes the place of top and bottoms: those wait for another avatar.
                var taken = sets.DistinctBy(static set => set.CategoryEnum)
                    .Where(set =>
                        !(set.CategoryEnum == Hair && waiting.Contains(Wig)) && !(set.CategoryEnum is Tops or Bottoms && waiting.Contains(SetClothes))
                    )
                    .ToList();
                // Wig and SetClothes never wait, so each round removes at least one item until
                // none is left; the empty round then yields the bare default avatar. Three hair
                // styles and one wig take five avatars: the wig, each hair, the default.
                isLast = sets.RemoveAll(taken.Contains) == 0;
                // Each avatar needs its own default array, since Wear writes into the one it gets.
                yield return Wear(CreateDefaultAvatar(master, body), taken.SelectMany(static set => set.Parts));
            }
        }
    }

    private static IReadOnlyList<Part> PartsOf(PartsMaster master, int partsSetId) => master.FindPartsSetById(partsSetId)?.Parts ?? [];

    private static Part[] Wear(Part[] parts, IEnumerable<Part> more) => more.Aggregate(parts, static (worn, part) => ReplaceOrAddPart(part, worn));

    private static Part[] CreateRandomAvatar(PartsMaster master, Original original, int? hairNumber)
    {
        var parts = CreateDefaultAvatar(master, original);
        // Hair, eyebrows and fake ears share this tone so that they match; the eyes draw their
        // own.
        var tone = App.Random.Range(0, Tones);
        var chosen = new Dictionary<PartsSetCategory, (int Id, string Texture)>();
        foreach (var category in RandomCategories)
        {
            var set = Pick(master, category, original, hairNumber);
            var texture = PartsSet.IdOf(
                set.CodeName.Contains("FakeEars") ? tone : App.Random.Range(0, set.AvailableColorsCount is > 0 and var colors ? colors : Tones)
            );
            var color = category is Hair or Eyebrows or Eyes
                ? ColorUtil.FetchColors(category)[category == Eyes ? App.Random.Range(0, Tones) : tone]
                : default(SelectColor?);
            parts = Wear(parts, set.Parts.Select(part => (color is { } dye ? part.Colored(dye) : part) with { Texture = texture }));
            chosen[category] = (set.Id, texture);
        }
        // Runs after the loop because it needs both the top and the hat, and may replace the ears
        // chosen there.
        parts = AutoFixParts(master, chosen[Tops].Id, chosen[Tops].Texture, chosen[AccessoryHat].Id, chosen[AccessoryHat].Texture, parts);
        // AvatarPreset.Json writes the texture of this slot as the skin colour, so it is drawn
        // last, over whatever the items have set.
        return ReplaceOrAddPart(Part.GetPartBySlot(Slot.Rearhead, parts)! with { Texture = PartsSet.IdOf(App.Random.Range(0, Tones)) }, parts);
    }

    /// <summary>Most have plain ears and no glasses, and most men no blush.</summary>
    private static PartsSet Pick(PartsMaster master, PartsSetCategory category, Original original, int? hairNumber)
    {
        // The pick below needs a free item of the body in the category, and a blank one where
        // blush or glasses are left off; otherwise it throws.
        var free = master
            .PartsSets.Where(set => set.CategoryEnum == category && set.OriginalType == original && set.TypeEnum == PartsSetType.Free)
            .ToList();
        // Hair number 7 of 5 styles gives index 2. Ears take the first item three times in four;
        // the fourth time falls through to the random pick, which can hit the first again.
        return category switch
        {
            Hair when hairNumber is { } number => free[number % free.Count],
            Ears when App.Random.Range(0f, 1) > 0.25f => free[0],
            DecalCheek when original == Original.M001 && App.Random.Range(0f, 1) > 0.25f => free.First(static set => set.IsBlank),
            AccessoryGlasses when App.Random.Range(0f, 1) > 0.2f => free.First(static set => set.IsBlank),
            _ => free[App.Random.Range(0, free.Count)],
        };
    }

    public sealed record AvatarPreset(Original Original, Part[] Parts)
    {
        /// <summary>As a saved look.</summary>
        public string Json =>
            ServerJson.Write(
                ClosetUtil.GetDefaultByOriginal(Original)[0] with
                {
                    SkinColor = Part.GetPartBySlot(Slot.Rearhead, Parts)?.Texture,
                    Tall = BodySizeChanger.DefaultTall,
                    PartsSets = [.. Parts.GroupBy(static part => part.PartsSetId, static (_, parts) => WornOf(parts.Last()))],
                }
            );

        /// <summary>
        /// Json passes the last part of each set, so the texture and colours of that part stand for
        /// the whole set.
        /// </summary>
        private static UserAvatarPartsSet WornOf(Part part) =>
            new()
            {
                Id = part.PartsSetId,
                Texture = part.Texture,
                Color1 = part.Color1,
                Color2 = part.Color2,
                Color3 = part.Color3,
            };
    }
}
