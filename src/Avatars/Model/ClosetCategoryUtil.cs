namespace Tesmira.Avatars;

/// <summary>What the closet's categories allow.</summary>
public static class ClosetCategoryUtil
{
    /// <summary>Whether colours are mixed freely.</summary>
    public static bool IsAvailableHsvSlider(PartsSetCategory category) =>
        category is PartsSetCategory.Hair or PartsSetCategory.Eyes or PartsSetCategory.Eyebrows;

    /// <summary>Whether taking off what is only tried on brings back what was worn before.</summary>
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
}
