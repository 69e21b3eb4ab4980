/*
 * Names the shader properties through which avatar materials are read and painted, and swaps a
 * material's texture for a colour variant. The strings become NameHash values once, when the class
 * is initialised, and are shared from then on. Each must match the shader's own name exactly, so a
 * change here has to go along with one in the shaders.
 */
using Tesmira.Core;

namespace Tesmira.Avatars;

// The shader properties of avatars, for all code that paints or exports them.
public sealed partial class CharacterView
{
    public static readonly NameHash MainTex = "_MainTex";
    public static readonly NameHash GradationMap1 = "_GradationMap1";
    public static readonly NameHash ColorEffectOverlayColor1 = "_ColorEffectOverlayColor1";
    public static readonly NameHash ColorEffectMultiplyColor1 = "_ColorEffectMultiplyColor1";
    public static readonly NameHash CostumeLayerTex1 = "_CostumeLayerTex1";
    public static readonly NameHash CostumeLayerTexUV1 = "_CostumeLayerTexUV1";
    /// <summary>
    /// The shader's names for the two masks contain "Color", which the field names leave out;
    /// search for the string when looking for their use in a shader.
    /// </summary>
    public static readonly NameHash CostumeLayerMask1 = "_CostumeLayerColorMask1";
    public static readonly NameHash CostumeLayerMask2 = "_CostumeLayerColorMask2";
    public static readonly NameHash IrisLayerTex1 = "_IrisLayerTex1";
    public static readonly NameHash BaseHairColor = "_BaseHairColor";
    public static readonly NameHash ShadowHairColor = "_ShadowHairColor";
    public static readonly NameHash HighlightHairColor = "_HighlightHairColor";
    public static readonly NameHash BaseIrisColor = "_BaseIrisColor";
    public static readonly NameHash ShadowIrisColor = "_ShadowIrisColor";
    public static readonly NameHash HighlightIrisColor = "_HighlightIrisColor";
    public static readonly NameHash ReflectIrisColor = "_ReflectIrisColor";
    public static readonly NameHash CostumeLayerColor1 = "_CostumeLayerColor1";
    public static readonly NameHash CostumeLayerColor2 = "_CostumeLayerColor2";
    public static readonly NameHash CostumeLayerColor3 = "_CostumeLayerColor3";
    public static readonly NameHash CostumeLayerColor4 = "_CostumeLayerColor4";
    public static readonly NameHash CostumeLayerColor5 = "_CostumeLayerColor5";
    public static readonly NameHash CostumeLayerColor6 = "_CostumeLayerColor6";
    public static readonly NameHash CostumeLayerColor7 = "_CostumeLayerColor7";

    /// <summary>Swaps a texture of the material for its variant in a colour such as "0003", if it has one.</summary>
    public static async Task ReplaceTextureAsync(
        NameHash property,
        Material material,
        Original original,
        string slot,
        string colorId,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    )
    {
        // The current texture's name is the key to its variant, so a later swap searches by the
        // name of whatever texture is there by then. Without a texture nothing is loaded, and
        // without a variant the material keeps what it has. The material is only written after the
        // load, so a load that throws leaves it unchanged.
        if (
            material.GetTexture(property) is { } preset
            && await MyResources.LoadTextureAsync(original, slot, preset.Name, colorId, unLoader, cancellationToken) is { } variant
        )
            material.Set(property, variant);
    }
}
