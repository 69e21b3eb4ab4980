/*
 * Turns what was chosen in the closet into the flat UserAvatar that is saved. ToUserAvatar copies
 * the fields of the look and calls ToUserAvatarPartsSet for each item, which looks up the item's
 * colours, emote slot and transform in the separate lists. CreateUserAvatar is the way in for
 * callers that hold the pieces loose: it fills a container and converts it at once.
 */
namespace Tesmira.Features;

/// <summary>A look as the closet edits it: items of the catalogue, and what was chosen for each.</summary>
public sealed record AvatarPartsContainer
{
    public int Id { get; init; }
    public string Key { get; init; } = "";
    public string Name { get; init; } = "";
    public IReadOnlyList<PartsSet> SelectedPartsSets { get; init; } = [];

    /// <summary>What items of other categories have replaced while the look was edited, the latest first. It isn't saved.</summary>
    public IReadOnlyList<PartsSet> ReplacedPartsSets { get; init; } = [];
    public IReadOnlyList<SelectedTexture> SelectedTextures { get; init; } = [];
    /// <summary>
    /// The position in this list is saved as the emote's index, so reordering it changes the saved
    /// look.
    /// </summary>
    public IReadOnlyList<SelectedAvatarEmote> SelectedAvatarEmotes { get; init; } = [];
    public IReadOnlyList<AdjustedTransform> SelectedAdjustedTransforms { get; init; } = [];

    /// <summary>"F001" or "M001".</summary>
    public string BaseBody { get; init; } = "";
    public SelectColor SelectedSkinColor { get; init; }
    public float BustSize { get; init; }
    public float Tall { get; init; }

    /// <summary>The look as it is saved.</summary>
    public UserAvatar ToUserAvatar() =>
        new()
        {
            Id = Id,
            Key = Key,
            Name = Name,
            BaseBody = BaseBody,
            SkinColor = SelectedSkinColor.TextureName,
            SkinHexColor1 = SelectedSkinColor.HexColor1,
            SkinHexColor2 = SelectedSkinColor.HexColor2,
            SkinHexColor3 = SelectedSkinColor.HexColor3,
            BustSize = BustSize,
            Tall = Tall,
            PartsSets = [.. SelectedPartsSets.Select(ToUserAvatarPartsSet)],
        };

    private UserAvatarPartsSet ToUserAvatarPartsSet(PartsSet item)
    {
        // A choice made for this very item wins, because true sorts before false in descending
        // order; otherwise the first choice of the same category is used. With choices for items 7
        // and 9 of one category, item 9 gets its own and item 12 gets that of 7.
        var chosen = SelectedTextures
            .OrderByDescending(texture => texture.PartsSetId == item.Id)
            .FirstOrDefault(texture => texture.PartsSetId == item.Id || texture.Category == item.CategoryEnum)
            .Texture;
        // The three colours are saved from this even when the colour id below is fixed.
        var color = ColorUtil.FillPaletteColors(chosen, item.CategoryEnum);
        // Emotes, and items that aren't free and whose colours the user mixes, only exist under the first colour id.
        var hasFixedColorId =
            item.CategoryEnum == PartsSetCategory.AvatarEmote
            || (ClosetCategoryUtil.IsAvailableHsvSlider(item.CategoryEnum) && item.TypeEnum != PartsSetType.Free);
        // The fallback index is -1 because a plain default would be 0, which is a real slot. The
        // third emote is saved as "2", an item without one as "".
        var emote = SelectedAvatarEmotes.Index().FirstOrDefault(emote => emote.Item.PartsSetId == item.Id, (Index: -1, default));
        // An item that wasn't adjusted gets the values of a new AdjustedTransform.
        var transform = SelectedAdjustedTransforms.FirstOrDefault(transform => transform.PartsSetId == item.Id) ?? new AdjustedTransform();
        return new UserAvatarPartsSet
        {
            Id = item.Id,
            Texture = hasFixedColorId ? "0001" : color.TextureName,
            Color1 = color.HexColor1,
            Color2 = color.HexColor2,
            Color3 = color.HexColor3,
            GestureEmoteIndex = emote.Index < 0 ? "" : $"{emote.Index}",
            Scale = transform.Scale,
            PositionX = transform.PositionX,
            PositionY = transform.PositionY,
            PositionZ = transform.PositionZ,
            RotationX = transform.RotationX,
            RotationY = transform.RotationY,
            RotationZ = transform.RotationZ,
        };
    }
}

public static class UserAvatarExtensions
{
    /// <summary>
    /// Static extension, called as UserAvatar.CreateUserAvatar. Key isn't a parameter, so the look
    /// gets the container's empty one.
    /// </summary>
    extension(UserAvatar)
    {
        /// <summary>A look to be saved, from what was chosen in the closet.</summary>
        public static UserAvatar CreateUserAvatar(
            int id,
            string name,
            string baseBody,
            SelectColor skinColor,
            float bustSize,
            float tall,
            IReadOnlyList<PartsSet> partsSets,
            IReadOnlyList<SelectedTexture> textures,
            IReadOnlyList<AdjustedTransform> adjustedTransforms,
            IReadOnlyList<SelectedAvatarEmote> avatarEmotes
        ) =>
            new AvatarPartsContainer
            {
                Id = id,
                Name = name,
                BaseBody = baseBody,
                SelectedSkinColor = skinColor,
                BustSize = bustSize,
                Tall = tall,
                SelectedPartsSets = partsSets,
                SelectedTextures = textures,
                SelectedAdjustedTransforms = adjustedTransforms,
                SelectedAvatarEmotes = avatarEmotes,
            }.ToUserAvatar();
    }
}
