/*
 * Turns the authored part types into name prefixes that a caller can match against part names. The
 * mapping runs anew on each enumeration and keeps the list's order and duplicates; an empty list
 * excludes nothing.
 */
namespace Tesmira.Avatars;

/// <summary>What cannot be worn together with a part.</summary>
public sealed class PartExclusionParameter : DataAsset
{
    [Authored("excludePartTypes")]
    private readonly List<ExcludePartType> _excludePartTypes = [];

    /// <summary>The prefixes of the excluded parts' names.</summary>
    public IEnumerable<string> GetExcludePartPrefixes() =>
        _excludePartTypes.Select(type =>
            type switch
            {
                ExcludePartType.AccessoryArms => AssetIdPrefix.AccessoryArms,
                ExcludePartType.AccessoryBody => AssetIdPrefix.AccessoryBody,
                ExcludePartType.AccessoryEars => AssetIdPrefix.AccessoryEars,
                ExcludePartType.AccessoryGlasses => AssetIdPrefix.AccessoryGlasses,
                ExcludePartType.AccessoryHair => AssetIdPrefix.AccessoryHair,
                ExcludePartType.AccessoryLips => AssetIdPrefix.AccessoryLips,
                ExcludePartType.AccessoryMask => AssetIdPrefix.AccessoryMask,
                ExcludePartType.AccessoryNecklace => AssetIdPrefix.AccessoryNecklace,
                _ => AssetIdPrefix.Nail,
            }
        );
}

/// <summary>
/// A value without an arm of its own in GetExcludePartPrefixes falls through to the nail prefix, as
/// Nail itself does. A new member therefore needs an arm there, or it would exclude nails.
/// </summary>
public enum ExcludePartType
{
    AccessoryArms,
    AccessoryBody,
    AccessoryEars,
    AccessoryGlasses,
    AccessoryHair,
    AccessoryLips,
    AccessoryMask,
    AccessoryNecklace,
    Nail,
}
