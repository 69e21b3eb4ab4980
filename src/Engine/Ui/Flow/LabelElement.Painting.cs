using SkiaSharp;

namespace Engine;

// Lays out and paints the text.
public partial class LabelElement
{
    /// <summary>The text as it stands in a box without padding; lines break at the width.</summary>
    internal TextLayout LayoutIn(float width, float height = float.PositiveInfinity)
    {
        var style = Resolved;
        var overflow = style.MaxTextHeight is null ? TextOverflow.Visible : TextOverflow.Ellipsis;
        var format = new TextFormat(style.Font, style.FontSize ?? 15, style.TextAlign ?? default, true, overflow, 0, 0, Tags, null);
        return AppHost.Current.Text.Layout(Text, format, width, Math.Min(height, style.MaxTextHeight ?? height));
    }

    /// <summary>Whether the text is longer than its style lets it grow.</summary>
    public bool IsCut => LayoutInside(Place.Size).Fitting < Text.Length;

    protected override void Paint(SKCanvas canvas, Vector2 size)
    {
        base.Paint(canvas, size);
        var style = Resolved;
        var padding = style.Padding ?? default;
        canvas.Translate(padding.X, padding.Y);
        AppHost.Current.Text.Paint(canvas, LayoutInside(size), (style.TextColor ?? Color.Black).Times(PaintColor));
    }

    private TextLayout LayoutInside(Vector2 size)
    {
        var padding = Resolved.Padding ?? default;
        return LayoutIn(size.X - padding.X - padding.Z, size.Y - padding.Y - padding.W);
    }

    internal override SKRect PaintBounds(Vector2 size) => SKRect.Inflate(base.PaintBounds(size), Overhang, Overhang);

    // Accents and slanted letters may leave the box.
    private const float Overhang = 6;
}
