using SkiaSharp;

namespace Engine;

/// <summary>Shows a sprite or, without one, a plain area; with rounded corners and an outline when wanted.</summary>
public class Image : Graphic
{
    [Authored]
    public Sprite? Sprite
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>How much of the picture shows, 0 to 1, from the side that <see cref="Fill"/> names.</summary>
    [Authored]
    public float FillAmount
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public FillFrom Fill
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Keeps the sprite's proportions.</summary>
    [Authored]
    public bool KeepAspect
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Corner radii: upper left, upper right, lower right, lower left.</summary>
    [Authored]
    public Vector4 Radius
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public float OutlineWidth
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public Color OutlineColor
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Gives the element the sprite's own size.</summary>
    public void SetNativeSize() => throw null!;

    protected override void Paint(SKCanvas canvas, Vector2 size) => throw null!;
}

public enum FillFrom
{
    Whole,
    Left,
    Right,
    Top,
    Bottom,

    /// <summary>Like a clock, from the top.</summary>
    Around,
}

/// <summary>Shows a part of any texture, also one that changes every frame.</summary>
public sealed class TextureImage : Graphic
{
    [Authored]
    public Texture? Texture
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The part of the texture that shows, in fractions from the lower left.</summary>
    [Authored]
    public Rect Part
    {
        get => throw null!;
        set => throw null!;
    }

    protected override void Paint(SKCanvas canvas, Vector2 size) => throw null!;
}
