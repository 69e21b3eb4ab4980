using SkiaSharp;

namespace Engine;

/// <summary>
/// Breaks, shapes and paints text for everybody: canvases, elements, input fields and text in the world. Layouts are kept
/// by text, format and box; shaped runs are kept by face and shared.
/// </summary>
internal sealed class TextEngine(FontFallback fonts, TexturePainter? textures = null)
{
    private const int MaxCachedLayouts = 1000;
    private const int MaxCachedFills = 100;

    // In a text with more pieces than this, it pays to skip those that can't be seen.
    private const int ManyPieces = 20;

    private readonly RecentCache<(string Text, TextFormat Format, float Width, float Height), TextLayout> _layouts = new(MaxCachedLayouts);
    private readonly SKPaint _paint = new() { IsAntialias = true };
    private readonly SKPaint _silhouette = new() { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };
    private readonly SKPaint _blend = new();
    private readonly RecentCache<Color, SKColorFilter> _fills = new(MaxCachedFills);

    public FontFallback Fonts => fonts;

    /// <summary>With all fonts of the app's asset folder "Fonts".</summary>
    public static TextEngine For(AppHost host)
    {
        host.Assets.Register<Font>("ttf", (file, path, _) => Font.Read(file, path));
        return new TextEngine(new FontFallback(() => host.Assets.LoadAll<Font>("Fonts")), host.Textures);
    }

    /// <summary>An infinite width or height puts no limit on the text.</summary>
    public TextLayout Layout(string text, in TextFormat format, float maxWidth, float maxHeight)
    {
        if (format.Font != null && format.Font.Replacement != null)
            return Layout(text, format with { Font = format.Font.Replacement }, maxWidth, maxHeight);
        var key = (text, format, maxWidth, maxHeight);
        if (_layouts.TryGet(key, out var layout))
            return layout;
        var marked = TextMarkup.Read(text, format.Size, format.Rich, format.Sprites);
        var graphemes = new TextGraphemes(marked, format.Font == null ? fonts.DefaultFace : format.Font.Face, fonts);
        layout = new TextLayoutBuilder(graphemes, marked, format, fonts).Build(maxWidth, maxHeight);
        _layouts.Add(key, layout);
        return layout;
    }

    /// <summary>Paints with the layout's origin at the canvas's.</summary>
    /// <param name="canvas">What to paint on.</param>
    /// <param name="layout">The text and its positions.</param>
    /// <param name="color">For everything that no tag colours. Its alpha counts for all, emoji included.</param>
    /// <param name="shown">How many units to show, tags not counted; -1 for all.</param>
    public void Paint(SKCanvas canvas, TextLayout layout, Color color, int shown = -1) => PaintPieces(canvas, layout, color, null, shown);

    /// <summary>Paints the glyphs in one colour, emoji too, and wider by <paramref name="spread"/> on all sides: an outline or a shadow.</summary>
    public void PaintSilhouette(SKCanvas canvas, TextLayout layout, Color color, float spread, int shown)
    {
        var opaque = color with { A = 1 };
        if (!_fills.TryGet(opaque, out var fill))
        {
            fill = SKColorFilter.CreateBlendMode(opaque, SKBlendMode.SrcIn);
            _fills.Add(opaque, fill);
        }
        _silhouette.Color = opaque;
        _silhouette.ColorFilter = fill;
        _silhouette.StrokeWidth = 2 * spread;
        _silhouette.Style = spread > 0 ? SKPaintStyle.StrokeAndFill : SKPaintStyle.Fill;
        if (color.A == 1)
        {
            PaintPieces(canvas, layout, color, _silhouette, shown);
            return;
        }
        // Blended as one picture: where the outlines of two letters overlap, the colour would double.
        _blend.Color = new Color(1, 1, 1, color.A);
        canvas.SaveLayer(SKRect.Inflate(layout.PaintBounds, spread, spread), _blend);
        PaintPieces(canvas, layout, color, _silhouette, shown);
        canvas.Restore();
    }

    private void PaintPieces(SKCanvas canvas, TextLayout layout, Color color, SKPaint? silhouette, int shown)
    {
        var isLong = layout.Pieces.Length > ManyPieces;
        var seen = isLong ? canvas.LocalClipBounds : default;
        var spread = silhouette is null ? 0 : silhouette.StrokeWidth / 2;
        foreach (var piece in layout.Pieces)
        {
            var bounds = SKRect.Inflate(piece.PaintBounds, spread, spread);
            if ((isLong && !bounds.IntersectsWith(seen)) || (shown >= 0 && piece.Start >= shown))
                continue;
            var isCut = shown >= 0 && piece.End > shown;
            if (isCut)
            {
                canvas.Save();
                canvas.ClipRect(bounds with { Right = layout.VisibleX(shown) });
            }
            if (silhouette is null)
                Paint(canvas, piece, color);
            else if (piece.Blob is { } blob)
                canvas.DrawText(blob, piece.Area.Left, piece.Baseline, silhouette);
            if (isCut)
                canvas.Restore();
        }
    }

    private void Paint(SKCanvas canvas, TextPiece piece, Color color)
    {
        if (piece.Sprite is not null)
        {
            PaintSprite(canvas, piece, color.A);
            return;
        }
        var ink = piece.Color ?? color;
        _paint.Color = ink with { A = ink.A * (piece.Color is null ? 1 : color.A) };
        if (piece.Blob is { } blob)
            canvas.DrawText(blob, piece.Area.Left, piece.Baseline, _paint);
        if (piece.Strikethrough)
            canvas.DrawRect(piece.Area.Left, piece.Baseline - piece.Size * 0.34f, piece.Area.Width, Math.Max(1, piece.Size * 0.07f), _paint);
    }

    /// <summary>A sprite is as high as the text's size and stands like a full-width letter.</summary>
    private void PaintSprite(SKCanvas canvas, TextPiece piece, float alpha)
    {
        var top = piece.Baseline - piece.Size * 0.88f;
        textures?.Paint(canvas, piece.Sprite!, new SKRect(piece.Area.Left, top, piece.Area.Right, top + piece.Size), Color.White with { A = alpha });
    }
}

/// <summary>Everything that decides where the characters stand.</summary>
/// <param name="Font">Null takes the app's normal font.</param>
/// <param name="Size">Of the letters, in canvas units.</param>
/// <param name="Align">Position of the text in its box, as fractions from the upper left.</param>
/// <param name="Wrap">Breaks lines at the width of the box.</param>
/// <param name="Overflow">What becomes of text that does not fit.</param>
/// <param name="LineHeight">As a multiple of the size; 0 leaves it to the font.</param>
/// <param name="ShrinkTo">Smallest size to which the text may shrink to fit; 0 keeps it.</param>
/// <param name="Rich">Reads tags.</param>
/// <param name="Sprites">For sprite tags.</param>
/// <param name="Balance">Makes broken lines about equally long.</param>
internal readonly record struct TextFormat(
    Font? Font,
    float Size,
    Vector2 Align,
    bool Wrap,
    TextOverflow Overflow,
    float LineHeight,
    float ShrinkTo,
    bool Rich,
    SpriteAtlas? Sprites,
    bool Balance = false
);
