using SkiaSharp;

namespace Engine;

/// <summary>Something an element shows. It is painted again only after <see cref="Redraw"/>.</summary>
public abstract class Graphic : Component
{
    /// <summary>Multiplies what is shown; white at first.</summary>
    [Authored]
    public Color Color
    {
        get;
        set => SetAndRedraw(ref field, value);
    } = Color.White;

    /// <summary>A factor on top of the colour, for fades.</summary>
    [Authored]
    public float Alpha
    {
        get;
        set => SetAndRedraw(ref field, value);
    } = 1;

    /// <summary>The state of the control that it shows, as a factor on top of colour and alpha.</summary>
    internal Color Tint
    {
        get;
        set => SetAndRedraw(ref field, value);
    } = Color.White;

    /// <summary>Whether the mouse is over the control that it belongs to.</summary>
    internal bool IsHighlighted
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    /// <summary>Takes touches, whatever it looks like.</summary>
    [Authored]
    public bool HitTarget { get; set; } = true;

    /// <summary>What to paint with: the colour in the state of the control.</summary>
    private protected Color PaintColor => IsHighlighted ? Highlight(Color.Times(Tint)) : Color.Times(Tint);

    /// <summary>Increases whenever it must be painted again.</summary>
    internal int Version { get; private set; }

    /// <summary>A texture that it shows.</summary>
    internal virtual Texture? ShownTexture => null;

    /// <summary>Where the canvas painted it last.</summary>
    internal PaintListEntry Painted { get; set; }

    /// <summary>False when painting it would change nothing.</summary>
    internal virtual bool IsVisible => Alpha > 0;

    /// <summary>The colour with which it covers all of its rectangle alike. Null when it does not, or when in doubt.</summary>
    internal virtual Color? SolidColor => null;

    /// <summary>Has it painted again before the next frame is shown.</summary>
    protected void Redraw() => Version++;

    /// <summary>
    /// Paints the element. The origin is its upper left corner, y grows downwards, units are the canvas's. What lies outside
    /// of its rectangle may not be seen.
    /// </summary>
    protected abstract void Paint(SKCanvas canvas, Vector2 size);

    /// <summary>How far painting reaches, for those that leave their rectangle.</summary>
    internal virtual SKRect PaintBounds(Vector2 size) => SKRect.Create(size.X, size.Y);

    internal void PaintOn(SKCanvas canvas, Vector2 size) => Paint(canvas, size);

    /// <summary>Clips what follows by the shape of this graphic; false when it has none that can be clipped by.</summary>
    internal virtual bool Clip(SKCanvas canvas, Vector2 size) => false;

    /// <summary>Dark colours become a little lighter, and light ones darker. One that hardly covers what is behind it covers more.</summary>
    private static Color Highlight(Color color)
    {
        if (color.A < 0.5f)
            return color with { A = color.A + 0.1f };
        var isDark = color.R + color.G + color.B < 1.5f;
        return Color.Lerp(color, isDark ? Color.White : Color.Black, isDark ? 0.13f : 0.06f) with { A = color.A };
    }

    private protected void SetAndRedraw<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Redraw();
    }
}

/// <summary>Takes touches without showing anything, except that the mouse is over a control without a face.</summary>
public sealed class HitArea : Graphic
{
    /// <summary>Can be seen on light and on dark surfaces.</summary>
    private static readonly Color HighlightColor = new(0.5f, 0.55f, 0.64f, 0.16f);
    private static readonly Vector4 Radius = new(14);

    /// <summary>How far the highlight and the focus ring reach beyond both sides, for a row whose texts begin at its edge.</summary>
    [Authored]
    public float Overhang { get; private set; }

    internal override bool IsVisible => IsHighlighted && base.IsVisible;

    internal override SKRect PaintBounds(Vector2 size) => SKRect.Create(-Overhang, 0, size.X + 2 * Overhang, size.Y);

    protected override void Paint(SKCanvas canvas, Vector2 size) => AppHost.Current.Shapes.Fill(canvas, PaintBounds(size), Radius, HighlightColor);
}

/// <summary>A component that may refuse a touch on its object, as if the object were not there.</summary>
public interface IHitFilter
{
    bool Accepts(Vector2 screenPoint);
}
