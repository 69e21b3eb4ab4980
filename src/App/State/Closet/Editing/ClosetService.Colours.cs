namespace Tesmira.Features;

// Which colour each worn item has.
public sealed partial class ClosetService
{
    private static SelectColor NoColor => new("", "", "", "", "");

    /// <param name="partsSetId">-1 colours whatever is worn of the category.</param>
    /// <param name="isForceOverwrite">False applies the colour only to an item that has none yet.</param>
    public void SelectTexture(SelectColor texture, PartsSetCategory category, int partsSetId, bool isForceOverwrite)
    {
        if (category == PartsSetCategory.Original)
            Change(look => look with { SelectedSkinColor = texture });
        else if (category != PartsSetCategory.AvatarEmote)
            Change(look => Paint(look, GetActualTexture(partsSetId, texture, category, isForceOverwrite), category, partsSetId));
    }

    /// <summary>Unless forced, keeps the item's earlier colour, or for a palette colour the category's: new hair keeps the hair colour.</summary>
    public SelectColor GetActualTexture(int partsSetId, SelectColor texture, PartsSetCategory category, bool isForceOverwrite) =>
        isForceOverwrite ? texture
        : FindTexture(_look.Value.SelectedTextures, stored => stored.PartsSetId == partsSetId) is { } own ? own.Texture
        : texture.IsFromHsv(category) ? texture
        : FindTexture(_look.Value.SelectedTextures, stored => stored.Category == category)?.Texture ?? texture;

    public SelectedTexture GetSelectedTexture(int partsSetId) =>
        FindTexture(_look.Value.SelectedTextures, stored => stored.PartsSetId == partsSetId) ?? new(PartsSetCategory.None, NoColor, 0);

    /// <summary>The colour in which an item is drawn: its own, else that of its category.</summary>
    public SelectedTexture? FindTextureOf(PartsSet set)
    {
        var chosen =
            FindTexture(_look.Value.SelectedTextures, stored => stored.PartsSetId == set.Id)
            ?? FindTexture(_look.Value.SelectedTextures, stored => stored.Category == set.CategoryEnum);
        return chosen is { } found ? found with { Texture = ColorUtil.FillPaletteColors(found.Texture, set.CategoryEnum) } : null;
    }

    /// <summary>The colour of an item's icon: the one it would be worn in, as "#RRGGBB" for mixed hair. Eyes and brows have the first.</summary>
    public string GetPicturedColor(PartsSet set)
    {
        if (set.CategoryEnum == PartsSetCategory.Hair && FindTextureOf(set) is { } hair)
            return hair.Texture.IsFromHsv(set.CategoryEnum) ? hair.Texture.HexColor1 : hair.Texture.TextureName;
        if (set.Color is null || ClosetCategoryUtil.IsAvailableHsvSlider(set.CategoryEnum))
            return ClosetIconLoader.FirstColor;
        return GetSelectedTexture(set.Id).Texture.TextureName is { Length: > 0 } chosen
            ? chosen
            : set.GetSelectColorFirstAvailable()?.TextureName ?? ClosetIconLoader.FirstColor;
    }

    private static AvatarPartsContainer Paint(AvatarPartsContainer look, SelectColor texture, PartsSetCategory category, int partsSetId)
    {
        var isPerItem = partsSetId >= 0 && HasColorPerItem(category);
        var others = look.SelectedTextures.Where(old => isPerItem ? old.PartsSetId != partsSetId : old.Category != category);
        return look with { SelectedTextures = [.. others, new(category, texture, partsSetId)] };
    }

    private static SelectedTexture? FindTexture(IReadOnlyList<SelectedTexture> textures, Func<SelectedTexture, bool> matches) =>
        textures.Where(matches).Cast<SelectedTexture?>().FirstOrDefault();

    private static bool HasColorPerItem(PartsSetCategory category) =>
        category
            is <= PartsSetCategory.Original
                or PartsSetCategory.ColorContact
                or (>= PartsSetCategory.AccessoryHat and <= PartsSetCategory.AccessoryArms)
                or PartsSetCategory.Sale;
}
