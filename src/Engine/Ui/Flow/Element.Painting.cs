using SkiaSharp;

namespace Engine;

// The look: background, picture and border of the resolved style.
public partial class Element
{
    /// <summary>How much of the element and all below it shows; 0 for one that is not displayed.</summary>
    internal float Opacity => Resolved is { Displayed: not false, Visible: not false } style ? style.Opacity ?? 1 : 0;

    /// <summary>Paints background and border; override to paint more.</summary>
    protected override void Paint(SKCanvas canvas, Vector2 size)
    {
        var (style, place, shapes) = (Resolved, SKRect.Create(size.X, size.Y), AppHost.Current.Shapes);
        var radius = style.Radius ?? default;
        if (style.Background is { A: > 0 } background)
            shapes.Fill(canvas, place, radius, background.Times(Ink));
        var picture = style.BackgroundImage;
        if (picture != null)
            shapes.Fill(canvas, place, radius, picture, Ink);
        if (style is { BorderWidth: > 0 and var width, BorderColor: { } color })
            shapes.Outline(canvas, place, radius, width, color.Times(Ink));
    }

    internal override bool Clip(SKCanvas canvas, Vector2 size)
    {
        AppHost.Current.Shapes.Clip(canvas, SKRect.Create(size.X, size.Y), Resolved.Radius ?? default);
        return true;
    }
}
