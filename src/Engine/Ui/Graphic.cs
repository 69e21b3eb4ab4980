using SkiaSharp;

namespace Engine;

/// <summary>Something an element shows. It is painted again only after <see cref="Redraw"/>.</summary>
public abstract class Graphic : Component
{
    /// <summary>Multiplies what is shown; white at first.</summary>
    [Authored]
    public Color Color
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>A factor beside the colour, for fades.</summary>
    public float Alpha
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The state of the control that it shows, as a factor beside colour and alpha.</summary>
    internal Color Tint { get; set; } = Color.White;

    /// <summary>Takes touches, whatever it looks like.</summary>
    [Authored]
    public bool HitTarget { get; set; } = true;

    /// <summary>Asks for one new painting before the next picture.</summary>
    protected void Redraw() => throw null!;

    /// <summary>Paints the element. The origin is its upper left corner, y grows downwards, units are the canvas's.</summary>
    protected abstract void Paint(SKCanvas canvas, Vector2 size);
}

/// <summary>Takes touches without showing anything.</summary>
public sealed class HitArea : Graphic
{
    protected override void Paint(SKCanvas canvas, Vector2 size) { }
}

/// <summary>A component that may refuse a touch on its object, as if the object were not there.</summary>
public interface IHitFilter
{
    bool Accepts(Vector2 screenPoint);
}
