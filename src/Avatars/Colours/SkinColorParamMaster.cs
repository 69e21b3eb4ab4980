namespace Tesmira.Avatars;

/// <summary>The skins to choose from.</summary>
public sealed class SkinColorParamMaster : DataAsset
{
    [Authored]
    public List<SkinColorParameter> SkinColorParameters { get; private set; } = [];
}

/// <summary>A skin: what the palette shows, then shadow, middle and light.</summary>
public sealed class SkinColorParameter
{
    [Authored]
    public Color BarColor { get; private set; }

    [Authored]
    public Color SkinColor1 { get; private set; }

    [Authored]
    public Color SkinColor2 { get; private set; }

    [Authored]
    public Color SkinColor3 { get; private set; }
}
