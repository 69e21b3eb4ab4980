using SkiaSharp;

namespace Engine;

/// <summary>Paints rectangles with four radii: filled with a colour or a sprite, outlined, or as a clip.</summary>
internal sealed class ShapePainter(TexturePainter textures)
{
    private const int MaxCachedGradients = 200;

    private readonly RecentCache<(Gradient, float Angle, SKRect Rect, Color Tint), SKShader> _gradients = new(MaxCachedGradients);
    private readonly SKPaint _gradient = new() { IsAntialias = true };
    private readonly SKPaint _paint = new() { IsAntialias = true };
    private readonly SKPaint _fade = new()
    {
        BlendMode = SKBlendMode.DstOut,
        Shader = SKShader.CreateLinearGradient(SKPoint.Empty, new SKPoint(0, 1), [SKColors.Black, SKColors.Transparent], SKShaderTileMode.Clamp),
    };
    private readonly SKRoundRect _outer = new();
    private readonly SKRoundRect _inner = new();

    /// <param name="canvas">What to paint on.</param>
    /// <param name="rect">The rectangle.</param>
    /// <param name="radius">Upper left, upper right, lower right, lower left; at most half the smaller side.</param>
    /// <param name="color">Of the whole area.</param>
    public void Fill(SKCanvas canvas, SKRect rect, Vector4 radius, Color color)
    {
        _paint.Color = color;
        Fill(canvas, rect, radius, _paint);
    }

    /// <summary>Fills with a gradient, which multiplies the tint and the sprite if there is one.</summary>
    public void Fill(SKCanvas canvas, SKRect rect, Vector4 radius, Sprite? sprite, Color tint, Gradient gradient, float angle)
    {
        var key = (gradient, angle, rect, tint with { A = 1 });
        if (!_gradients.TryGet(key, out var shader))
        {
            shader = ShaderOf(gradient, angle, rect, tint with { A = 1 });
            _gradients.Add(key, shader);
        }
        _gradient.Shader = shader;
        _gradient.Color = Color.White with { A = tint.A };
        _gradient.BlendMode = sprite == null ? SKBlendMode.SrcOver : SKBlendMode.Modulate;
        if (sprite == null)
        {
            Fill(canvas, rect, radius, _gradient);
            return;
        }
        canvas.SaveLayer(rect, null);
        Fill(canvas, rect, radius, sprite, Color.White);
        canvas.DrawPaint(_gradient);
        canvas.Restore();
    }

    public void Fill(SKCanvas canvas, SKRect rect, Vector4 radius, Sprite sprite, Color tint)
    {
        var saved = canvas.Save();
        if (radius != Vector4.Zero)
            Clip(canvas, rect, radius);
        textures.Paint(canvas, sprite, rect, tint);
        canvas.RestoreToCount(saved);
    }

    public void Fill(SKCanvas canvas, SKRect rect, Vector4 radius, Texture texture, Color tint)
    {
        var saved = canvas.Save();
        if (radius != Vector4.Zero)
            Clip(canvas, rect, radius);
        textures.Paint(canvas, texture, new Rect(0, 0, texture.Width, texture.Height), rect, tint);
        canvas.RestoreToCount(saved);
    }

    /// <summary>Paints a line along the inside of the edge.</summary>
    public void Outline(SKCanvas canvas, SKRect rect, Vector4 radius, float width, Color color)
    {
        radius = ClampRadius(rect, radius);
        width = Math.Min(width, Math.Min(rect.Width, rect.Height) / 2);
        _paint.Color = color;
        var inside = SKRect.Inflate(rect, -width, -width);
        var insideRadius = Vector4.Max(radius - new Vector4(width), Vector4.Zero);
        canvas.DrawRoundRectDifference(Round(_outer, rect, radius), Round(_inner, inside, insideRadius), _paint);
    }

    /// <summary>The area to fill below an outline: it ends in the middle of the line, so that it does not shine through at the edge.</summary>
    public static (SKRect Rect, Vector4 Radius) InsideOutline(float outline, SKRect rect, Vector4 radius)
    {
        if (outline <= 0)
            return (rect, radius);
        var half = Math.Min(outline, Math.Min(rect.Width, rect.Height)) / 2;
        return (SKRect.Inflate(rect, -half, -half), Vector4.Max(ClampRadius(rect, radius) - new Vector4(half), Vector4.Zero));
    }

    public void Clip(SKCanvas canvas, SKRect rect, Vector4 radius)
    {
        radius = ClampRadius(rect, radius);
        if (radius == Vector4.Zero)
            canvas.ClipRect(rect, antialias: true);
        else
            canvas.ClipRoundRect(Round(_outer, rect, radius), antialias: true);
    }

    /// <summary>Fades out the top of what was painted, in a strip of this size.</summary>
    public void FadeTop(SKCanvas canvas, Vector2 size)
    {
        canvas.Scale(size.X, size.Y);
        canvas.DrawRect(0, 0, 1, 1, _fade);
    }

    private void Fill(SKCanvas canvas, SKRect rect, Vector4 radius, SKPaint paint)
    {
        radius = ClampRadius(rect, radius);
        if (radius == Vector4.Zero)
            canvas.DrawRect(rect, paint);
        else if (radius == new Vector4(radius.X))
            canvas.DrawRoundRect(rect, radius.X, radius.X, paint);
        else
            canvas.DrawRoundRect(Round(_outer, rect, radius), paint);
    }

    /// <summary>At every angle the first and the last colour just reach the corners.</summary>
    private static SKShader ShaderOf(Gradient gradient, float angle, SKRect rect, Color tint)
    {
        var (x, y) = MathF.SinCos(float.DegreesToRadians(angle));
        var half = (Math.Abs(x) * rect.Width + Math.Abs(y) * rect.Height) / 2;
        return SKShader.CreateLinearGradient(
            new SKPoint(rect.MidX - x * half, rect.MidY - y * half),
            new SKPoint(rect.MidX + x * half, rect.MidY + y * half),
            gradient.Keys.Select(key => (SKColor)key.Color.Times(tint)).ToArray(),
            [.. gradient.Keys.Select(key => key.Position)],
            SKShaderTileMode.Clamp
        );
    }

    private static Vector4 ClampRadius(SKRect rect, Vector4 radius) =>
        Vector4.Clamp(radius, Vector4.Zero, new Vector4(Math.Min(rect.Width, rect.Height) / 2));

    private static SKRoundRect Round(SKRoundRect shape, SKRect rect, Vector4 radius)
    {
        shape.SetRectRadii(rect, [new(radius.X, radius.X), new(radius.Y, radius.Y), new(radius.Z, radius.Z), new(radius.W, radius.W)]);
        return shape;
    }
}
