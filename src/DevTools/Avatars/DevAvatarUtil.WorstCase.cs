/*
 * Searches the catalogue for a combination of items that scores high on one measure: bones,
 * meshes, submeshes, triangles or scene objects. The methods for these measures only supply a
 * counting function; CreateMaxCountPartList does the search. It goes through the items of one
 * body, loads their models and keeps a set of items in which no two share a slot. The parts of the
 * kept items are returned in test colours.
 */
using static Tesmira.DevTools.DebugRendererStatsUtility;

namespace Tesmira.DevTools;

// The heaviest items that can be worn together, for load tests.
public static partial class DevAvatarUtil
{
    /// <summary>A bone that several parts use counts once.</summary>
    public static Task<List<Part>> CreateMaxBonePartList(PartsMaster master, Original original, AssetBundleMemoryUnLoader unLoader) =>
        CreateMaxCountPartList(
            master,
            original,
            static models =>
                models
                    .SelectMany(static model => model.GetAllBelow<SkinnedRenderer>(inactiveToo: true))
                    .SelectMany(static skin => skin.Bones)
                    .OfType<SceneObject>()
                    .DistinctBy(static bone => bone.Name)
                    .Count(),
            unLoader
        );

    public static Task<List<Part>> CreateMaxMeshPartList(PartsMaster master, Original original, AssetBundleMemoryUnLoader unLoader) =>
        CreateMaxCountPartList(master, original, static models => models.SelectMany(GetMeshes).Count(), unLoader);

    /// <summary>
    /// Two meshes with 3 and 1 submeshes count as 4.
    /// </summary>
    public static Task<List<Part>> CreateMaxSubMeshPartList(PartsMaster master, Original original, AssetBundleMemoryUnLoader unLoader) =>
        CreateMaxCountPartList(master, original, static models => models.SelectMany(GetMeshes).Sum(static mesh => mesh.Parts.Count), unLoader);

    public static Task<List<Part>> CreateMaxPolygonPartList(PartsMaster master, Original original, AssetBundleMemoryUnLoader unLoader) =>
        CreateMaxCountPartList(master, original, static models => models.SelectMany(GetMeshes).Sum(CountTriangles), unLoader);

    /// <summary>
    /// The root of each model is left out: a root with four objects below it counts 5 - 1 = 4.
    /// </summary>
    public static Task<List<Part>> CreateMaxGameObjectPartList(PartsMaster master, Original original, AssetBundleMemoryUnLoader unLoader) =>
        CreateMaxCountPartList(master, original, static models => models.Sum(static model => model.SelfAndBelow().Count() - 1), unLoader);

    /// <summary>An item replaces those that share a slot with it if its count is higher than their total.</summary>
    /// <param name="count">Measures the models of some parts.</param>
    public static async Task<List<Part>> CreateMaxCountPartList(
        PartsMaster master,
        Original original,
        Func<IEnumerable<SceneObject>, int> count,
        AssetBundleMemoryUnLoader unLoader
    )
    {
        var retained = new List<(PartsSet Set, List<SceneObject> Models)>();
        // Items with few parts come first, so that a set covering several slots meets the single
        // pieces already kept and is weighed against them together.
        foreach (
            var set in master
                .PartsSets.Where(set => set.Parts.All(part => OriginalUtil.Estimate(part.Name) == original))
                .OrderBy(static set => set.Parts.Count)
        )
        {
            var models = await LoadPartsAsync(set, unLoader, CancellationToken.None);
            // An item with an empty mesh renderer is skipped before it can push out others.
            if (models.SelectMany(static model => model.GetAllBelow<MeshRenderer>()).Any(static renderer => renderer.Mesh == null))
                continue;
            var rivals = retained.FindAll(other => other.Set.Parts.Any(part => Part.GetPartBySlot(part.Slot, set.Parts) is not null));
            // The rivals are measured in one call because counts needn't add up: a bone name
            // shared by two of them counts once. If top and bottoms reach 500 together, a dress of
            // 500 is skipped and one of 501 replaces both.
            if (rivals is not [] && count(rivals.SelectMany(static rival => rival.Models)) >= count(models))
                continue;
            retained.RemoveAll(rivals.Contains);
            retained.Add((set, models));
        }
        var testColors = new SelectColor("", FirstColor, "#0000FF", "#00FF00", "#FF0000");
        return [.. retained.SelectMany(static kept => kept.Set.Parts).Select(part => part.Colored(testColors))];
    }
}
