using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>What is painted on the face: one or two textures, each with its place.</summary>
public sealed class FaceDecalParameter : DataAsset
{
    /// <summary>The item that it belongs to.</summary>
    public int PartsSetId { get; set; }

    /// <summary>The body in whose folder its textures lie.</summary>
    public Original OriginalName { get; set; }

    /// <summary>The chosen colour; empty keeps the textures as they are.</summary>
    public string TextureName { get; set; } = "0001";

    [Authored]
    public FaceDecalType Type { get; init; } = FaceDecalType.None;

    /// <summary>The name by which the textures in other colours are found; empty for that of <see cref="Tex"/>.</summary>
    [Authored]
    public string TexName { get; init; } = "";

    [Authored]
    public string Tex2Name { get; init; } = "";

    [Authored]
    public Texture? Tex { get; set; }

    /// <summary>Repetitions across and up, then the shift.</summary>
    [Authored]
    public Vector4 Uv1Left { get; set; } = new(1, 1, 0, 0);

    /// <summary>In degrees.</summary>
    [Authored]
    public float Uv1Rotate { get; set; }

    /// <summary>Whether it is painted twice. Cheeks always are.</summary>
    [Authored]
    public bool Uv2Enabled { get; init; }

    /// <summary>The texture in the second place; null repeats the first.</summary>
    [Authored]
    public Texture? Tex2 { get; set; }

    [Authored]
    public Vector4 Uv2Right { get; set; } = new(1, 1, 0, 0);

    [Authored]
    public float Uv2Rotate { get; set; }

    /// <summary>Where it shows around the eyes.</summary>
    [Authored]
    public Texture? FaceEyesMask { get; init; }

    /// <summary>Where it shows around the mouth.</summary>
    [Authored]
    public Texture? FaceMouthMask { get; init; }

    /// <summary>Gives each decal the textures of its chosen colour, where it has some.</summary>
    public static async Task<IReadOnlyList<FaceDecalParameter>> FixDecalParameterAsync(
        IReadOnlyList<FaceDecalParameter> faceDecalList,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    )
    {
        foreach (var decal in faceDecalList)
        {
            decal.Tex = await LoadColorVariantAsync(decal, decal.TexName, decal.Tex);
            decal.Tex2 = await LoadColorVariantAsync(decal, decal.Tex2Name, decal.Tex2);
        }
        return faceDecalList;

        async Task<Texture?> LoadColorVariantAsync(FaceDecalParameter decal, string name, Texture? texture)
        {
            var slot = decal.Type == FaceDecalType.Lipstick ? Slot.FaceMouth : Slot.PrefixDecal;
            var preset = name != "" ? name : texture?.Name ?? "";
            return await MyResources.LoadTextureAsync(decal.OriginalName, slot, preset, decal.TextureName, unLoader, cancellationToken) ?? texture;
        }
    }
}

/// <summary>In the order in which they are painted: each lies over those before it.</summary>
public enum FaceDecalType
{
    Lipstick,
    Cheek,
    Beard,
    Mole,
    Tattoo,
    None,
}
