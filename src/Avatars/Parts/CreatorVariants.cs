using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>What a user has set on an item of their own making, for the colour that is worn: textures, colours, and how the textures lie.</summary>
/// <param name="textures">By the kind of the parameter.</param>
internal sealed class CreatorVariants(Part part, IReadOnlyDictionary<string, Texture> textures)
{
    /// <summary>False if a placeholder stands in for a texture that could not be loaded.</summary>
    public bool IsComplete => !textures.Values.Any(NetworkImageFileCacheService.IsDummy);

    public void Apply(Material material)
    {
        SetTexture(AvatarCreatorVariantParam.TypeMainTex, CharacterView.MainTex);
        SetTexture(AvatarCreatorVariantParam.TypeTexture1, CharacterView.CostumeLayerTex1);
        SetTexture(AvatarCreatorVariantParam.TypeTexture2, CharacterView.CostumeLayerMask1);
        SetTexture(AvatarCreatorVariantParam.TypeTexture3, CharacterView.CostumeLayerMask2);
        for (var number = 1; number <= 7; number++)
            if (material.Has($"_CostumeLayerColor{number}") && part.GetParam($"Color{number}") is { } color)
                material.Set($"_CostumeLayerColor{number}", color.GetColorValue(part.ColorIndex));
        if (material.Has(CharacterView.CostumeLayerTexUV1))
            material.Set(CharacterView.CostumeLayerTexUV1, Placed(material.GetVector(CharacterView.CostumeLayerTexUV1), 1));

        void SetTexture(string type, NameHash property)
        {
            if (material.Has(property) && textures.TryGetValue(type, out var texture))
                material.Set(property, texture);
        }
    }

    public void Apply(FaceDecalParameter decal)
    {
        if (textures.ContainsKey(AvatarCreatorVariantParam.TypeTexture1) || textures.ContainsKey(AvatarCreatorVariantParam.TypeTexture2))
            decal.TextureName = ""; // an uploaded image has no colour variants
        decal.Tex = textures.GetValueOrDefault(AvatarCreatorVariantParam.TypeTexture1, decal.Tex!);
        decal.Tex2 = textures.GetValueOrDefault(AvatarCreatorVariantParam.TypeTexture2, decal.Tex2!);
        decal.Uv1Left = Placed(decal.Uv1Left, 1);
        decal.Uv2Right = Placed(decal.Uv2Right, 2);
        decal.Uv1Rotate = Turned(decal.Uv1Rotate, 1);
        decal.Uv2Rotate = Turned(decal.Uv2Rotate, 2);
    }

    /// <summary>A value of 100 makes the image four times as wide or high, or moves it by a fifth of the texture.</summary>
    private Vector4 Placed(Vector4 scaleAndOffset, int number)
    {
        return new Vector4(
            scaleAndOffset.X * Size("Width"),
            scaleAndOffset.Y * Size("Height"),
            scaleAndOffset.Z + Shift("X"),
            scaleAndOffset.W + Shift("Y")
        );

        float Size(string type) => MathF.Pow(2, -Value(type) / 50f);
        float Shift(string type) => -Value(type) * 0.002f;
        int Value(string type) => Math.Clamp(part.GetParamValue($"{type}{number}"), -100, 100);
    }

    private float Turned(float angle, int number) => MathF.IEEERemainder(angle + Math.Clamp(part.GetParamValue($"Rotate{number}"), -180, 180), 360);
}
