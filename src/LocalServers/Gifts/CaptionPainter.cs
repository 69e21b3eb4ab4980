using System.Collections.Concurrent;
using System.Globalization;
using System.Text;
using SkiaSharp;
using SkiaSharp.HarfBuzz;

namespace Tesmira.LocalServers;

/// <param name="Prefix">The live's id, "_", and the gift's number.</param>
[CamelCase]
internal sealed record Caption(string Prefix, int Width, int Height, CaptionFont Font, string Text);

[CamelCase]
internal sealed record CaptionFont(string Type, string Color, int LineSpacing, int CharSpacing, int Size, string Align);

/// <summary>Renders a text with the app's own fonts, smaller where it would not fit.</summary>
internal sealed class CaptionPainter(ServerOptions options)
{
    private const int MaxPixels = 1024;
    private const int MaxTextLength = 400;

    private readonly Lock _lock = new();

    /// <summary>Whoever orders many at once waits for their own, without a thread, and holds up nobody else.</summary>
    private readonly ConcurrentDictionary<string, SemaphoreSlim> _turns = [];

    private (string Name, SKTypeface Face, SKShaper Shaper)[] Typefaces =>
        field ??= [
            .. Directory
                .GetFiles(Path.Combine(options.ContentFolder, "built-in", "Fonts"), "*.ttf")
                .Order(StringComparer.Ordinal)
                .Select(file => (Name: Path.GetFileName(file), Face: SKTypeface.FromFile(file)))
                .Select(font => (font.Name, font.Face, new SKShaper(font.Face))),
        ];

    /// <returns>A PNG with a transparent background.</returns>
    public async Task<byte[]> PaintAsync(User user, Caption caption, CancellationToken cancel)
    {
        var turn = _turns.GetOrAdd(user.Id, static _ => new SemaphoreSlim(1));
        await turn.WaitAsync(cancel);
        try
        {
            return Paint(caption);
        }
        finally
        {
            turn.Release();
        }
    }

    private byte[] Paint(Caption caption)
    {
        if (
            new[] { caption.Width, caption.Height, caption.Font.Size }.Any(pixels => pixels is < 1 or > MaxPixels)
            || caption.Text.Length > MaxTextLength
            || !SKColor.TryParse(caption.Font.Color, out var color)
        )
            throw new RefusedException(
                ErrorCode.NotUnderstood,
                $"A caption has a colour, up to {MaxPixels} pixels and up to {MaxTextLength} characters."
            );
        using var surface = SKSurface.Create(new SKImageInfo(caption.Width, caption.Height));
        using var paint = new SKPaint { Color = color, IsAntialias = true };
        lock (_lock)
            Draw(surface.Canvas, caption, paint);
        using var image = surface.Snapshot();
        using var png = image.Encode();
        return png.ToArray();
    }

    private void Draw(SKCanvas canvas, Caption caption, SKPaint paint)
    {
        var style = caption.Font;
        var faces = Typefaces.OrderByDescending(face => face.Name.StartsWith(style.Type, StringComparison.OrdinalIgnoreCase)).ToList();
        using var font = new SKFont { Size = style.Size };
        var lines = caption
            .Text.Split('\n')
            .Select(line => Graphemes(line).Select(Measure).Where(static glyph => glyph.Shaper != null).ToList())
            .ToList();
        var step = style.Size * 1.25f + style.LineSpacing;
        var scale = Math.Min(
            1,
            Math.Min(caption.Width / Math.Max(lines.Max(line => line.Sum(glyph => glyph.Width)), 1), caption.Height / Math.Max(step * lines.Count, 1))
        );
        var share = style.Align switch
        {
            "left" => 0,
            "right" => 1,
            _ => 0.5f,
        };
        canvas.Scale(scale);
        foreach (var (row, line) in lines.Index())
        {
            var x = (caption.Width / scale - line.Sum(glyph => glyph.Width)) * share;
            // Capital letters are about 0.72 of the font size high. Half of that puts them in the middle of their line.
            var baseline = caption.Height / scale / 2 + (row - (lines.Count - 1) / 2f) * step + style.Size * 0.36f;
            foreach (var (text, shaper, width) in line)
            {
                font.Typeface = shaper!.Typeface;
                canvas.DrawShapedText(shaper, text, x, baseline, SKTextAlign.Left, font, paint);
                x += width;
            }
        }

        // Several runes may make one grapheme, such as a flag or an emoji with a skin tone.
        (string Text, SKShaper? Shaper, float Width) Measure(string grapheme)
        {
            foreach (var (_, face, shaper) in faces)
            {
                font.Typeface = face;
                if (grapheme.EnumerateRunes().All(rune => IsSilent(rune) || font.ContainsGlyph(rune.Value)))
                    return (grapheme, shaper, shaper.Shape(grapheme, font).Width + style.CharSpacing);
            }
            return (grapheme, null, 0);
        }
    }

    /// <summary>Joiners, variation selectors and accents. A font can show the grapheme without glyphs for these.</summary>
    private static bool IsSilent(Rune rune) => Rune.GetUnicodeCategory(rune) is UnicodeCategory.NonSpacingMark or UnicodeCategory.Format;

    private static IEnumerable<string> Graphemes(string text)
    {
        for (var elements = StringInfo.GetTextElementEnumerator(text); elements.MoveNext(); )
            yield return elements.GetTextElement();
    }
}
