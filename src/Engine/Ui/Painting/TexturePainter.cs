using SkiaSharp;

namespace Engine;

/// <summary>Paints textures and sprites: whole or in part, tinted, or in nine parts whose edges keep their width.</summary>
internal sealed class TexturePainter(AppHost host)
{
    private const int MaxCached = 500;

    private readonly SKPaint _paint = new() { IsAntialias = true };
    private readonly RecentCache<Color, SKColorFilter> _tints = new(MaxCached);
    private readonly RecentCache<Sprite, SKLattice> _nineParts = new(MaxCached);

    /// <summary>Canvas units of one texel: one at the usual 100 pixels per unit, so that textures keep their own size.</summary>
    public static float UnitOf(Sprite sprite) => 100 / sprite.PixelsPerUnit;

    public void Paint(SKCanvas canvas, Sprite sprite, SKRect rect, Color tint)
    {
        if (sprite.Border == Vector4.Zero)
            Paint(canvas, sprite.Texture, sprite.Area, rect, tint);
        else
            PaintNineParts(canvas, sprite, rect, tint);
    }

    /// <param name="canvas">What to paint on.</param>
    /// <param name="texture">What to show.</param>
    /// <param name="area">The part that shows, in texels from the lower left.</param>
    /// <param name="rect">Where it shows.</param>
    /// <param name="tint">Multiplies the colours.</param>
    public void Paint(SKCanvas canvas, Texture texture, Rect area, SKRect rect, Color tint)
    {
        var from = SKRect.Create(area.X, texture.Height - area.Y - area.Height, area.Width, area.Height);
        canvas.DrawImage(ImageOf(texture), from, rect, SamplingOf(texture), Tinted(tint));
    }

    private static SKSamplingOptions SamplingOf(Texture texture) =>
        !texture.Smooth ? SKSamplingOptions.Default
        : !texture.HasMipmaps ? new SKSamplingOptions(SKFilterMode.Linear)
        : new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);

    private SKImage ImageOf(Texture texture) => host.Window.Gpu.ImageOf(texture);

    private SKPaint Tinted(Color tint)
    {
        _paint.Color = new Color(1, 1, 1, tint.A);
        var opaque = tint with { A = 1 };
        if (opaque == Color.White)
        {
            _paint.ColorFilter = null;
            return _paint;
        }
        if (!_tints.TryGet(opaque, out var filter))
        {
            filter = SKColorFilter.CreateBlendMode(opaque, SKBlendMode.Modulate);
            _tints.Add(opaque, filter);
        }
        _paint.ColorFilter = filter;
        return _paint;
    }

    private void PaintNineParts(SKCanvas canvas, Sprite sprite, SKRect rect, Color tint)
    {
        if (!_nineParts.TryGet(sprite, out var parts))
        {
            parts = NinePartsOf(sprite);
            _nineParts.Add(sprite, parts);
        }
        var unit = UnitOf(sprite);
        canvas.Save();
        canvas.Translate(rect.Left, rect.Top);
        canvas.Scale(unit);
        canvas.DrawImageLattice(
            ImageOf(sprite.Texture),
            parts,
            SKRect.Create(rect.Width / unit, rect.Height / unit),
            SKFilterMode.Linear,
            Tinted(tint)
        );
        canvas.Restore();
    }

    private static SKLattice NinePartsOf(Sprite sprite)
    {
        var area = sprite.Area;
        var border = sprite.Border;
        var top = sprite.Texture.Height - area.Y - area.Height;
        return new SKLattice
        {
            Bounds = SKRectI.Round(SKRect.Create(area.X, top, area.Width, area.Height)),
            XDivs = [(int)(area.X + border.X), (int)(area.X + area.Width - border.Z)],
            YDivs = [(int)(top + border.W), (int)(top + area.Height - border.Y)],
        };
    }
}
