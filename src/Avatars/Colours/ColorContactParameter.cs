namespace Tesmira.Avatars;

/// <summary>Coloured contact lenses: one or two textures, each for one eye or both.</summary>
public sealed class ColorContactParameter : DataAsset
{
    [Authored]
    public ColorContactType Type { get; private set; } = ColorContactType.None;

    [Authored]
    public Texture? Tex { get; set; }

    [Authored]
    public ColorContactType Type2 { get; private set; } = ColorContactType.None;

    [Authored]
    public Texture? Tex2 { get; set; }

    /// <summary>Whether these are for one eye only. Such a lens overrides lenses for both.</summary>
    public bool IsForOneEye => Type != ColorContactType.Both && Type2 == ColorContactType.None;

    /// <summary>The texture for that eye, or null.</summary>
    public Texture? For(ColorContactType eye) =>
        Tex != null && (Type == ColorContactType.Both || Type == eye) ? Tex
        : Tex2 != null && (Type2 == ColorContactType.Both || Type2 == eye) ? Tex2
        : null;
}

public enum ColorContactType
{
    Both,
    Left,
    Right,
    None,
}
