using SkiaSharp;

namespace Engine;

// The look: background, image and border of the resolved style.
public partial class Element
{
    /// <summary>The opacity of the element and all below it; 0 for one that is not displayed.</summary>
    internal float Opacity => Resolved is { Displayed: not false, Visible: not false } style ? style.Opacity ?? 1 : 0;

    internal override Texture? ShownTexture => Resolved.BackgroundImage;

    internal override Color? SolidColor =>
        Resolved is { BorderWidth: null or 0, Background: { } color } style && (style.Radius ?? default) == default ? color.Times(PaintColor) : null;

    /// <summary>Paints background and border; override to paint more.</summary>
    protected override void Paint(SKCanvas canvas, Vector2 size)
    {
        var style = Resolved;
        var shapes = AppHost.Current.Shapes;
        var whole = SKRect.Create(size.X, size.Y);
        var border = style.BorderWidth ?? 0;
        var (inside, radius) = ShapePainter.InsideOutline(border, whole, style.Radius ?? default);
        if (style.Background is { A: > 0 } background)
            shapes.Fill(canvas, inside, radius, background.Times(PaintColor));
        var texture = style.BackgroundImage;
        if (texture != null)
            shapes.Fill(canvas, inside, radius, texture, PaintColor);
        if (border > 0 && style.BorderColor is { } color)
            shapes.Outline(canvas, whole, style.Radius ?? default, border, color.Times(PaintColor));
    }

    internal override bool Clip(SKCanvas canvas, Vector2 size)
    {
        AppHost.Current.Shapes.Clip(canvas, SKRect.Create(size.X, size.Y), Resolved.Radius ?? default);
        return true;
    }
}
