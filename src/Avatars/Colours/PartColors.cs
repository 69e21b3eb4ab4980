namespace Tesmira.Avatars;

/// <summary>Gives the materials of parts their colours.</summary>
internal static class PartColors
{
    private static readonly NameHash[] HairColors = ["_BaseHairColor", "_ShadowHairColor", "_HighlightHairColor"];
    private static readonly NameHash[] IrisColors = ["_BaseIrisColor", "_ShadowIrisColor", "_HighlightIrisColor"];
    private static readonly NameHash ReflectIrisColor = "_ReflectIrisColor";
    private static readonly NameHash IrisLayerTex = "_IrisLayerTex1";
    private static readonly NameHash GradationMap = "_GradationMap1";
    private static readonly NameHash MainTex = "_MainTex";
    private static readonly NameHash CostumeLayerTex = "_CostumeLayerTex1";
    private static readonly NameHash[] ColorEffects = ["_ColorEffectMultiplyColor1", "_ColorEffectOverlayColor1"];

    /// <summary>The property whose picture changes with the item's colour.</summary>
    public static NameHash PictureOf(Material material) => CostumeColors.IsCostumeShader(material) ? CostumeLayerTex : MainTex;

    public static bool IsHairColorAvailableShader(Material material) => HairColors.All(material.Has);

    public static void SetSkin(Material material, ApplySkinColor skin)
    {
        if (material.Has(GradationMap))
            material.Set(GradationMap, skin.SkinTexture);
    }

    public static void SetHairColors(Material material, Part part)
    {
        Set(material, HairColors, part);
        if (part.Slot == Slot.Eyebrows && material.Has(HairColors[2]))
            material.Set(HairColors[2], Color.Black);
    }

    public static void SetIrisColors(Material material, Part part)
    {
        if (!IsIris(material))
            return;
        Set(material, IrisColors, part);
        SetIfParsed(material, ReflectIrisColor, ColorUtil.ReflectIrisColor);
    }

    /// <summary>Puts coloured lenses on. One for a single eye wins over one for both.</summary>
    public static void SetColorContact(Material material, IReadOnlyList<ColorContactParameter> contacts)
    {
        if (!IsIris(material) || !material.Has(IrisLayerTex))
            return;
        var eye = material.Name.Contains("_IrisL") ? ColorContactType.Left : ColorContactType.Right;
        foreach (var contact in contacts.Reverse().OrderByDescending(contact => contact.IsForOneEye))
            if (contact.For(eye) is { } lens)
            {
                material.Set(IrisLayerTex, lens);
                return;
            }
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
        var colors = material.Name.Contains("_UVScroll") ? part.UvScrollColors : part.Colors;
        colors?.SetColor(material, colorId);
        var property = PictureOf(material);
        if (material.GetTexture(property) is { } picture && part.Pictures.TryGetValue(picture, out var other))
            material.Set(property, other);
    }

    private static bool IsIris(Material material) => material.Name.Contains("Iris");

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
