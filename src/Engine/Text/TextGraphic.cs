using SkiaSharp;

namespace Engine;

/// <summary>Base of the two kinds of text on a canvas.</summary>
public abstract class TextGraphic : Graphic
{
    private protected TextGraphic() { }

    [Authored]
    public string Text
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public Font? Font
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public float Size
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Place of the text in the element, as fractions from the upper left.</summary>
    [Authored]
    public Vector2 Align
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public bool Wrap
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>What becomes of text that does not fit.</summary>
    [Authored]
    public TextOverflow Overflow
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Height of a line as a multiple of <see cref="Size"/>; 0 leaves it to the font.</summary>
    [Authored]
    public float LineHeight
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Smallest size to which the text may shrink to fit; 0 keeps <see cref="Size"/>.</summary>
    [Authored]
    public float ShrinkTo
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Number of characters that show, tags not counted; -1 shows all.</summary>
    public int Shown
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Where every character stands, up to date whenever it is asked for.</summary>
    public TextLayout Layout => throw null!;

    /// <summary>Where the characters of any text would stand here, in an element of this size. Nothing changes on show.</summary>
    public TextLayout LayoutOf(string text, float width = float.PositiveInfinity, float height = float.PositiveInfinity) => throw null!;

    protected override void Paint(SKCanvas canvas, Vector2 size) => throw null!;
}

public enum TextOverflow
{
    Visible,
    Cut,
    Ellipsis,
}

/// <summary>Text that shows every character as it stands, so it is safe for what users wrote.</summary>
public sealed class PlainText : TextGraphic
{
    /// <summary>Reads the tags b, i, color and size.</summary>
    [Authored]
    public bool Tags
    {
        get => throw null!;
        set => throw null!;
    }
}

/// <summary>Text that always reads tags: those of <see cref="PlainText"/>, sprite, line-height and the finer ones.</summary>
public sealed class RichText : TextGraphic
{
    /// <summary>Where sprite tags find their pictures, by name or index.</summary>
    [Authored]
    public SpriteAtlas? Sprites
    {
        get => throw null!;
        set => throw null!;
    }
}
