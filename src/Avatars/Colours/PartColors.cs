/*
 * Writes a part's colours, the skin ramp, lenses and recoloured costume textures to materials. The
 * setters change the given material in place and keep no state. Hair, iris and hair tint colours
 * all end in SetIfParsed, which leaves a material alone if it lacks the property or the text is no
 * colour.
 */
using static Tesmira.Avatars.CharacterView;

namespace Tesmira.Avatars;

/// <summary>Gives the materials of parts their colours.</summary>
internal static class PartColors
{
    /// <summary>
    /// The order is that of Color1, Color2 and Color3 in Set.
    /// </summary>
    private static readonly NameHash[] HairColors = [BaseHairColor, ShadowHairColor, HighlightHairColor];
    private static readonly NameHash[] IrisColors = [BaseIrisColor, ShadowIrisColor, HighlightIrisColor];
    private static readonly NameHash[] ColorEffects = [ColorEffectMultiplyColor1, ColorEffectOverlayColor1];

    /// <summary>The property whose texture changes with the item's colour.</summary>
    public static NameHash ColorTextureProperty(Material material) => CostumeColors.IsCostumeShader(material) ? CostumeLayerTex1 : MainTex;

    public static bool IsHairColorAvailableShader(Material material) => HairColors.All(material.Has);

    public static void SetSkin(Material material, ApplySkinColor skin)
    {
        if (material.Has(GradationMap1))
            material.Set(GradationMap1, skin.SkinTexture);
    }

    public static void SetHairColors(Material material, Part part)
    {
        Set(material, HairColors, part);
        // Has to follow Set, which would otherwise put Color3 back as the highlight of eyebrows.
        if (part.Slot == Slot.Eyebrows && material.Has(HairColors[2]))
            material.Set(HairColors[2], Color.Black);
    }

    public static void SetIrisColors(Material material, Part part)
    {
        if (!material.Name.Contains("Iris"))
            return;
        Set(material, IrisColors, part);
        // The reflection has one fixed colour, whatever the part's own three are.
        SetIfParsed(material, ReflectIrisColor, ColorUtil.ReflectIrisColor);
    }

    /// <summary>Puts coloured lenses on. One for a single eye wins over one for both.</summary>
    public static void SetColorContact(Material material, IReadOnlyList<ColorContactParameter> contacts)
    {
        var isLeft = IrisUtil.IsIrisL(material.Name);
        if (!material.Has(IrisLayerTex1) || !(isLeft || IrisUtil.IsIrisR(material.Name)))
            return;
        // A lens for the other eye gives null here, so this eye falls back to the pair. With a
        // left lens worn over a pair, the left iris shows the single lens and the right iris the
        // pair.
        if ((Lens(forOneEye: true) ?? Lens(forOneEye: false)) is { } lens)
            material.Set(IrisLayerTex1, lens);

        Texture? Lens(bool forOneEye) =>
            contacts.LastOrDefault(contact => contact.IsForOneEye == forOneEye)?.For(isLeft ? ColorContactType.Left : ColorContactType.Right);
    }

    /// <summary>Lays the skin's tone over hair.</summary>
    public static void SetMultiplyColorAndOverlayColor(Material material, string? color)
    {
        foreach (var property in ColorEffects)
            SetIfParsed(material, property, color);
    }

    /// <param name="colorId">"0001" for the item's first colour.</param>
    public static void SetCostume(Material material, LoadedPart part, string colorId)
    {
        // Scrolling materials take their colours from a table of their own. Without a table, or
        // without a row for the id, the colours stay as they are.
        var colors = material.Name.Contains("_UVScroll") ? part.UvScrollColors : part.Colors;
        colors?.SetColor(material, colorId);
        var property = ColorTextureProperty(material);
        // The texture now on the material is the key to its replacement; one without an entry
        // stays.
        if (material.GetTexture(property) is { } texture && part.Pictures.TryGetValue(texture, out var other))
            material.Set(property, other);
    }

    private static void Set(Material material, NameHash[] properties, Part part)
    {
        SetIfParsed(material, properties[0], part.Color1);
        SetIfParsed(material, properties[1], part.Color2);
        SetIfParsed(material, properties[2], part.Color3);
    }

    private static void SetIfParsed(Material material, NameHash property, string? text)
    {
        if (material.Has(property) && Color.TryParse(text, out var color))
            material.Set(property, color);
    }
}
