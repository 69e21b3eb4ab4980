using SkiaSharp;

namespace Engine;

/// <summary>Shows a sprite or, without one, a plain area; with rounded corners and an outline when wanted.</summary>
public class Image : Graphic
{
    [Authored]
    public Sprite? Sprite
    {
        get;
        set
        {
            SetAndRedraw(ref field, value);
            if (Running)
                App.Ui.Layout.Invalidate(Owner);
        }
    }

    /// <summary>How much of the image is visible, 0 to 1, from the side that <see cref="Fill"/> names.</summary>
    [Authored]
    public float FillAmount
    {
        get;
        set => SetAndRedraw(ref field, Math.Clamp(value, 0, 1));
    } = 1;

    [Authored]
    public FillFrom Fill
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    /// <summary>Keeps the sprite's proportions.</summary>
    [Authored]
    public bool KeepAspect
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    /// <summary>Corner radii: upper left, upper right, lower right, lower left.</summary>
    [Authored]
    public Vector4 Radius
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    /// <summary>Width of a line along the inside of the edge.</summary>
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
    } = Color.White;

    /// <summary>Multiplies the colour, from the top down.</summary>
    [Authored]
    public Gradient? Gradient
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    /// <summary>Turns the gradient anticlockwise, in degrees: at 90 it runs from left to right.</summary>
    [Authored]
    public float GradientAngle
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    /// <summary>Gives the element the sprite's own size.</summary>
    public void SetNativeSize()
    {
        if (Sprite != null)
            Owner.Rect.SetSize(Sprite.Area.Size * TexturePainter.UnitOf(Sprite));
    }

    internal override bool IsVisible =>
        base.IsVisible && (PaintColor.A > 0 || (OutlineWidth > 0 && OutlineColor.A > 0)) && (Fill == FillFrom.Whole || FillAmount > 0);

    /// <summary>A sprite without transparent pixels covers the rectangle just as a colour does.</summary>
    internal override Color? SolidColor =>
        Radius == default
        && OutlineWidth <= 0
        && (Fill == FillFrom.Whole || FillAmount >= 1)
        && (Gradient == null || Gradient.Keys.All(static key => key.Color.A >= 1))
        && (Sprite == null || (!KeepAspect && Sprite.Texture is ImageTexture { IsOpaque: true }))
            ? PaintColor
            : null;

    protected override void Paint(SKCanvas canvas, Vector2 size)
    {
        var rect = RectIn(size);
        var isPart = Fill != FillFrom.Whole && FillAmount < 1;
        if (isPart)
        {
            canvas.Save();
            FillClip.Apply(canvas, rect, Fill, FillAmount);
        }
        var shapes = AppHost.Current.Shapes;
        var (inside, radius) = ShapePainter.InsideOutline(OutlineWidth, rect, Radius);
        if (Gradient is { Keys.Count: > 0 })
            shapes.Fill(canvas, inside, radius, Sprite, PaintColor, Gradient, GradientAngle);
        else if (Sprite == null)
            shapes.Fill(canvas, inside, radius, PaintColor);
        else
            shapes.Fill(canvas, inside, radius, Sprite, PaintColor);
        if (OutlineWidth > 0)
            shapes.Outline(canvas, rect, Radius, OutlineWidth, OutlineColor);
        if (isPart)
            canvas.Restore();
    }

    internal override bool Clip(SKCanvas canvas, Vector2 size)
    {
        if (Sprite != null)
            return false;
        AppHost.Current.Shapes.Clip(canvas, RectIn(size), Radius);
        return true;
    }

    private SKRect RectIn(Vector2 size)
    {
        if (!KeepAspect || Sprite == null)
            return SKRect.Create(size.X, size.Y);
        var spriteSize = Sprite.Area.Size;
        var fitting = spriteSize * Math.Min(size.X / spriteSize.X, size.Y / spriteSize.Y);
        return SKRect.Create((size.X - fitting.X) / 2, (size.Y - fitting.Y) / 2, fitting.X, fitting.Y);
    }
}

public enum FillFrom
{
    Whole,
    Left,
    Right,
    Top,
    Bottom,

    /// <summary>Clockwise from the top, like a piece of cake.</summary>
    Around,
}
