/*
 * Joins a shape's family and a colour's suffix into a template name, which FishBehaviourManager
 * uses both as the path to load and as the key of the pool. A pair that is missing from the tables
 * gives null, and no shadow appears.
 */
namespace Tesmira.Fishing;

/// <summary>Which template shows a shadow of a shape and a colour.</summary>
public static class FishShadowData
{
    public const string ShadowShapeTypePufferFish = "PUFFER_FISH";
    public const string ShadowShapeTypeRay = "RAY";
    public const string ShadowShapeTypeMorayEel = "CONGER_EEL";
    public const string ShadowShapeTypeCrab = "CRAB";
    public const string ShadowShapeTypeOctopus = "OCTOPUS";
    public const string ShadowShapeTypeSeaweed = "SEAWEED";
    public const string ShadowShapeTypeSmallFish = "DEFAULT_1";
    public const string ShadowShapeTypeMiddleFish = "DEFAULT_2";
    public const string ShadowShapeTypeShark = "DEFAULT_3";
    public const string ShadowShapeTypeSpecialFish = "SPECIAL_FISH";
    public const string ShadowShapeTypeCrocodile = "CROCODILE";
    public const string ShadowShapeTypeTorbelSan = "TORBELSAN";

    /// <summary>
    /// Two shapes share MiddleFish, so a template can serve more than one shape. SPECIAL_FISH has
    /// no entry and gives null.
    /// </summary>
    private static readonly Dictionary<string, string> Families = new()
    {
        [ShadowShapeTypeSmallFish] = "SmallFish",
        [ShadowShapeTypeMiddleFish] = "MiddleFish",
        [ShadowShapeTypeTorbelSan] = "MiddleFish",
        [ShadowShapeTypeShark] = "Shark",
        [ShadowShapeTypePufferFish] = "GlobeFish",
        [ShadowShapeTypeMorayEel] = "MorayEel",
        [ShadowShapeTypeRay] = "Ray",
        [ShadowShapeTypeOctopus] = "Octopus",
        [ShadowShapeTypeCrab] = "Crab",
        [ShadowShapeTypeSeaweed] = "Seaweed",
        [ShadowShapeTypeCrocodile] = "Crocodile",
    };

    private static readonly Dictionary<string, string> Suffixes = new()
    {
        ["NORMAL"] = "_N",
        ["GOLD"] = "_Gold",
        ["RAINBOW"] = "_Rainbow",
        ["RED"] = "_Red",
    };

    /// <summary>
    /// The 11 shapes and 4 colours make 44 pairs but 40 names, as MiddleFish comes up twice;
    /// without Distinct its templates would be loaded twice. No name is null, since both keys come
    /// from the tables.
    /// </summary>
    public static IEnumerable<string> TemplateNames =>
        (from shape in Families.Keys from color in Suffixes.Keys select GetFishTypePrefab(shape, color)!).Distinct();

    public static string? GetFishTypePrefab(FishInfo fishInfo) => GetFishTypePrefab(fishInfo.ShadowShape, fishInfo.ShadowColor);

    /// <summary>
    /// For example, DEFAULT_1 with GOLD gives SmallFish/FS_SmallFish_Gold. A null argument is
    /// replaced because a dictionary lookup throws on a null key.
    /// </summary>
    public static string? GetFishTypePrefab(string? shape, string? color) =>
        Families.TryGetValue(shape ?? "", out var family) && Suffixes.TryGetValue(color ?? "", out var suffix)
            ? $"{family}/FS_{family}{suffix}"
            : null;

    /// <summary>How many of the most common shadows are made before they are needed.</summary>
    public static int PreloadCount(string templateName) =>
        templateName is "SmallFish/FS_SmallFish_N" or "MiddleFish/FS_MiddleFish_N" or "Shark/FS_Shark_N" ? 5 : 0;
}
