namespace Tesmira.Avatars;

/// <summary>What is painted on the face: one or two pictures, each with its place.</summary>
public sealed class FaceDecalParameter : DataAsset
{
    /// <summary>The item that it belongs to.</summary>
    public int PartsSetId { get; set; }

    [Authored]
    public FaceDecalType Type { get; init; } = FaceDecalType.None;

    /// <summary>The picture whose name leads to those in other colours; empty for <see cref="Tex"/> itself.</summary>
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

    /// <summary>The picture in the second place; null for the same.</summary>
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
}

/// <summary>From below to above.</summary>
public enum FaceDecalType
{
    Lipstick,
    Cheek,
    Beard,
    Mole,
    Tattoo,
    None,
}
