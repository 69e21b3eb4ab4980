using SkiaSharp;

namespace Engine;

/// <summary>Shows a part of any texture, also one that changes every frame. Without a texture it shows nothing.</summary>
public sealed class TextureImage : Graphic
{
    [Authored]
    public Texture? Texture
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    /// <summary>The part of the texture that is shown, in fractions from the lower left. A negative size mirrors it.</summary>
    [Authored]
    public Rect Part
    {
        get;
        set => SetAndRedraw(ref field, value);
    } = new(0, 0, 1, 1);

    /// <summary>Rounds the corners, as on <see cref="Image"/>.</summary>
    [Authored]
    public Vector4 Radius
    {
        get;
        set => SetAndRedraw(ref field, value);
    }

    internal override Texture? ShownTexture => Texture;

    internal override bool IsVisible => base.IsVisible && PaintColor.A > 0 && Texture != null;

    /// <summary>The rectangle in an element of this size that shows some pixels of the texture, counted from its upper left.</summary>
    internal SKRect RectOf(SKRectI pixels, Vector2 size)
    {
        var texels = new Vector2(Texture!.Width, Texture.Height);
        var first = ToElement(pixels.Left, pixels.Top);
        var second = ToElement(pixels.Right, pixels.Bottom);
        var min = Vector2.Min(first, second);
        var max = Vector2.Max(first, second);
        return new SKRect(min.X, min.Y, max.X, max.Y);

        Vector2 ToElement(float x, float y)
        {
            var fraction = (new Vector2(x, texels.Y - y) / texels - Part.Min) / Part.Size;
            return new Vector2(fraction.X, 1 - fraction.Y) * size;
        }
    }

    protected override void Paint(SKCanvas canvas, Vector2 size)
    {
        if (Texture == null)
            return;
        canvas.Save();
        if (Radius != default)
            AppHost.Current.Shapes.Clip(canvas, SKRect.Create(size.X, size.Y), Radius);
        if (Part.Width < 0 || Part.Height < 0)
            canvas.Scale(MathF.CopySign(1, Part.Width), MathF.CopySign(1, Part.Height), size.X / 2, size.Y / 2);
        var from = Vector2.Min(Part.Min, Part.Max);
        var to = Vector2.Max(Part.Min, Part.Max);
        var texels = new Vector2(Texture.Width, Texture.Height);
        var area = new Rect(from.X * texels.X, from.Y * texels.Y, (to.X - from.X) * texels.X, (to.Y - from.Y) * texels.Y);
        AppHost.Current.Textures.Paint(canvas, Texture, area, SKRect.Create(size.X, size.Y), PaintColor);
        canvas.Restore();
    }
}
