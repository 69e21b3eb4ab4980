namespace Engine;

/// <summary>
/// How a file describes a sprite: <c>&lt;Sprite texture="Look/Lift.png" border="34 34 34 34" /&gt;</c>. Without an area, the
/// sprite is the whole texture.
/// </summary>
internal sealed class SpriteFile
{
    [Authored]
    public string Name { get; set; } = "";

    [Authored]
    public Texture? Texture { get; set; }

    [Authored]
    public Rect? Area { get; set; }

    [Authored]
    public Vector2 Pivot { get; set; } = new(0.5f);

    [Authored]
    public float PixelsPerUnit { get; set; } = 100;

    [Authored]
    public Vector4 Border { get; set; }

    public Sprite? Make(Texture? atlas = null)
    {
        var texture = Texture == null ? atlas : Texture;
        return texture is null
            ? null
            : new Sprite(texture, Area ?? new Rect(0, 0, texture.Width, texture.Height), Pivot, PixelsPerUnit, Border) { Name = Name };
    }
}

/// <summary>How a file describes an atlas: a texture and its sprites, each with a name and an area.</summary>
internal sealed class SpriteAtlasFile
{
    [Authored]
    public Texture Texture { get; set; }

    [Authored]
    public SpriteFile[] Sprites { get; set; } = [];

    public SpriteAtlas Make() => new([.. Sprites.Select(sprite => sprite.Make(Texture)).OfType<Sprite>()]);
}
