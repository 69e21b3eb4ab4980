using SkiaSharp;

namespace Engine;

/// <summary>Base of the two kinds of text on a canvas.</summary>
public abstract class TextGraphic : Graphic
{
    private (TextLayout Layout, Vector2 Size)? _layout;

    private protected TextGraphic() { }

    [Authored]
    public string Text
    {
        get;
        set => SetAndLayOut(ref field, value);
    } = "";

    [Authored]
    public Font? Font
    {
        get;
        set => SetAndLayOut(ref field, value);
    }

    [Authored]
    public float Size
    {
        get;
        set => SetAndLayOut(ref field, value);
    } = 15;

    /// <summary>Place of the text in the element, as fractions from the upper left.</summary>
    [Authored]
    public Vector2 Align
    {
        get;
        set => SetAndLayOut(ref field, value);
    }

    [Authored]
    public bool Wrap
    {
        get;
        set => SetAndLayOut(ref field, value);
    }

    /// <summary>Makes the lines of wrapped text about equally long, for titles and questions.</summary>
    [Authored]
    public bool Balance
    {
        get;
        set => SetAndLayOut(ref field, value);
    }

    /// <summary>What becomes of text that does not fit.</summary>
    [Authored]
    public TextOverflow Overflow
    {
        get;
        set => SetAndLayOut(ref field, value);
    }

    /// <summary>Height of a line as a multiple of <see cref="Size"/>; 0 leaves it to the font.</summary>
    [Authored]
    public float LineHeight
    {
        get;
        set => SetAndLayOut(ref field, value);
    }

    /// <summary>Smallest size to which the text may shrink to fit; 0 keeps <see cref="Size"/>.</summary>
    [Authored]
    public float ShrinkTo
    {
        get;
        set => SetAndLayOut(ref field, value);
    }

    /// <summary>Width of the line around the letters. It takes no room in the layout.</summary>
    [Authored]
    public float OutlineWidth
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    [Authored]
    public Color OutlineColor
    {
        get;
        set => SetAndRedraw(ref field, value);
    } = Color.Black;

    /// <summary>Offset of the shadow, a sharp copy of letters and outline behind them; y counts upwards.</summary>
    [Authored]
    public Vector2 ShadowOffset
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    [Authored]
    public Color ShadowColor
    {
        get;
        set => SetAndRedraw(ref field, value);
    } = new(0, 0, 0, 0.5f);

    /// <summary>Number of characters that show, tags not counted; -1 shows all.</summary>
    public int VisibleCharacters
    {
        get;
        set => SetAndRedraw(ref field, value);
    } = -1;

    /// <summary>Where every character stands, up to date whenever it is asked for.</summary>
    public TextLayout Layout
    {
        get
        {
            var size = Owner.Rect.Area.Size;
            if (_layout is not { } known || known.Size != size)
            {
                known = (LayoutOf(Text, size.X, size.Y), size);
                _layout = known;
            }
            return known.Layout;
        }
    }

    /// <summary>Set by an input field: how far a text that is too long is scrolled. Such a text is clipped to the element.</summary>
    internal Vector2? ScrollOffset
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    private bool IsClipped => ScrollOffset is { } offset && (offset != Vector2.Zero || !FieldView.Fits(this));

    internal override bool IsVisible => base.IsVisible && PaintColor.A > 0 && Text.Length > 0;

    private protected abstract bool ReadsTags { get; }
    private protected virtual SpriteAtlas? Pictures => null;

    private TextFormat Format => new(Font, Size, Align, Wrap, Overflow, LineHeight, ShrinkTo, ReadsTags, Pictures, Balance);

    /// <summary>The layout that another text would have here, in an element of this size. What is shown doesn't change.</summary>
    public TextLayout LayoutOf(string text, float width = float.PositiveInfinity, float height = float.PositiveInfinity) =>
        AppHost.Current.Text.Layout(text, Format, width, height);

    protected override void Paint(SKCanvas canvas, Vector2 size)
    {
        canvas.Save();
        if (IsClipped)
            canvas.ClipRect(SKRect.Create(size.X, size.Y));
        if (ScrollOffset is { } offset)
            canvas.Translate(-offset.X, -offset.Y);
        var engine = AppHost.Current.Text;
        if (ShadowOffset != Vector2.Zero)
        {
            canvas.Translate(ShadowOffset.X, -ShadowOffset.Y);
            engine.PaintSilhouette(canvas, Layout, ShadowColor with { A = ShadowColor.A * PaintColor.A }, OutlineWidth, VisibleCharacters);
            canvas.Translate(-ShadowOffset.X, ShadowOffset.Y);
        }
        if (OutlineWidth > 0)
            engine.PaintSilhouette(canvas, Layout, OutlineColor with { A = OutlineColor.A * PaintColor.A }, OutlineWidth, VisibleCharacters);
        engine.Paint(canvas, Layout, PaintColor, VisibleCharacters);
        canvas.Restore();
    }

    internal override SKRect PaintBounds(Vector2 size) =>
        IsClipped
            ? base.PaintBounds(size)
            : SKRect.Inflate(Layout.PaintBounds, OutlineWidth + Math.Abs(ShadowOffset.X), OutlineWidth + Math.Abs(ShadowOffset.Y));

    /// <summary>Changes something on which the places of the characters depend.</summary>
    private protected void SetAndLayOut<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        _layout = null;
        Redraw();
        if (Running)
            App.Ui.Layout.Invalidate(Owner);
    }
}

public enum TextOverflow
{
    Visible,
    Cut,
    Ellipsis,
}

/// <summary>Text that, without <see cref="Tags"/>, shows every character as it stands, so it is safe for what users wrote.</summary>
public sealed class PlainText : TextGraphic
{
    /// <summary>Reads the tags b, i, s, color and size.</summary>
    [Authored]
    public bool Tags
    {
        get;
        set => SetAndLayOut(ref field, value);
    }

    private protected override bool ReadsTags => Tags;
}

/// <summary>Text that always reads tags: those of <see cref="PlainText"/>, sprite and line-height.</summary>
public sealed class RichText : TextGraphic
{
    /// <summary>Where sprite tags find their pictures, by name or index.</summary>
    [Authored]
    public SpriteAtlas? Sprites
    {
        get;
        set => SetAndLayOut(ref field, value);
    }

    private protected override bool ReadsTags => true;
    private protected override SpriteAtlas? Pictures => Sprites;
}
