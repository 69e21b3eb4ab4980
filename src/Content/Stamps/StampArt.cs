/*
 * Draws the three layers of a stamp, each as a PNG of 512 by 512 pixels: the disc behind the
 * avatar, the mask of where the avatar may show, and the charms and words in front. Back and Mask
 * both take their shape from DiscOf, so their edges agree. Front builds charms and words as paths
 * around the origin, moves them into place, then paints them through Stroke and Sticker. Text
 * shapers are kept by language from their first use until Dispose, so one instance can serve many
 * stamps.
 */
using SkiaSharp;
using SkiaSharp.HarfBuzz;
using Row = System.Collections.Generic.IReadOnlyDictionary<string, string>;

namespace Tesmira.Content;

/// <summary>The artwork of a stamp: a patterned disc out of which the avatar leans, charms around it, and lettering with a white rim.</summary>
internal sealed class StampArt(ProjectFolder project) : IDisposable
{
    public const string Font = "build/fonts/Fonts/Bold.ttf";
    public const string Translations = "content/tables/translations.csv";

    private const int Size = 512;
    private const float Rim = 9;

    /// <summary>Outlines in a square from -10 to 10.</summary>
    private static readonly Dictionary<string, string> Charms = new()
    {
        ["heart"] = "M0 9C-14 0-10-10-4-8Q-1-7 0-4Q1-7 4-8C10-10 14 0 0 9Z",
        ["sparkle"] = "M0-11Q1.5-1.5 9 0Q1.5 1.5 0 11Q-1.5 1.5-9 0Q-1.5-1.5 0-11Z",
        ["star"] = "M0-10L3-3.6 10-2.8 4.8 2 6.2 9 0 5.5-6.2 9-4.8 2-10-2.8-3-3.6Z",
        ["drop"] = "M0-10C3-4 7 0 7 3A7 7 0 0 1-7 3C-7 0-3-4 0-10Z",
        ["moon"] = "M2-10A10 10 0 1 0 10 3A8 8 0 0 1 2-10Z",
        ["flower"] = "M-3-4A4 4 0 1 1 3-4A4 4 0 1 1 4.8 1.6A4 4 0 1 1 0 5A4 4 0 1 1-4.8 1.6A4 4 0 1 1-3-4Z",
        ["confetti"] = "M-4-9L5-7Q0 0 4 9L-5 7Q-8-1-4-9Z",
    };

    /// <summary>Around the head: position, scale and tilt.</summary>
    private static readonly (float X, float Y, float Scale, float Tilt)[] CharmPositions =
    [
        (440, 84, 4.2f, 14),
        (474, 172, 2.2f, 24),
        (66, 104, 3, -16),
        (122, 46, 1.8f, -8),
    ];

    /// <summary>Beside and between two heads.</summary>
    private static readonly (float X, float Y, float Scale, float Tilt)[] PairCharmPositions =
    [
        (256, 66, 3.8f, 10),
        (474, 74, 2.8f, 20),
        (38, 82, 2.8f, -16),
        (296, 26, 1.6f, -8),
    ];

    private readonly Palette _palette = new(project);
    private readonly Dictionary<string, SKShaper> _shapers = [];

    /// <summary>
    /// Keyed by the English words, so two rows with the same "en" make the constructor throw.
    /// </summary>
    private readonly Dictionary<string, Row> _translations = CsvRows
        .Read(Path.Combine(project.Root, Translations))
        .ToDictionary(static row => row["en"]);

    public byte[] Back(Row row) =>
        Draw(canvas =>
        {
            using var disc = DiscOf(row);
            Sticker(canvas, disc, ColorOf(row["light"]));
            // The clip comes after the sticker, or it would cut off the white rim, which lies
            // outside the disc. It then holds the pattern within the disc.
            canvas.ClipPath(disc, antialias: true);
            using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White.WithAlpha(row["light"] == "navy" ? (byte)36 : (byte)110) };
            canvas.Translate(Size / 2, Size / 2);
            Pattern(canvas, row["pattern"], paint);
        });

    /// <summary>
    /// The body ends at the disc's lower edge; head, hands and elbows may leave it. Where no words hide the cut, only what is in the upper half
    /// may: of a tail or a wing, a stray tip would be left.
    /// </summary>
    public byte[] Mask(Row row) =>
        Draw(canvas =>
        {
            using var disc = DiscOf(row);
            using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White };
            canvas.DrawPath(disc, paint);
            // Adds everything above the disc's middle, or 130 pixels more where words will cover
            // the cut: for the kind "stamp", down to 256 without words and to 386 with them.
            canvas.DrawRect(0, 0, Size, disc.Bounds.MidY + (row["en"] == "" ? 0 : 130), paint);
        });

    /// <param name="language">Of its words.</param>
    public byte[] Front(Row row, string language) =>
        Draw(canvas =>
        {
            var dark = ColorOf(row["dark"]);
            foreach (var (index, (x, y, scale, tilt)) in (row["kind"] == "pair" ? PairCharmPositions : CharmPositions).Index())
            {
                using var charm = Charms.TryGetValue(row["charm"], out var outline)
                    ? SKPath.ParseSvgPathData(outline)
                    : Lettering(row["charm"], "en", 28, 28);
                // The order matters: scale and tilt work about the origin, around which the charm
                // is drawn, and only then does it move to its place.
                charm.Transform(
                    SKMatrix.CreateScale(scale, scale).PostConcat(SKMatrix.CreateRotationDegrees(tilt)).PostConcat(SKMatrix.CreateTranslation(x, y))
                );
                Sticker(canvas, charm, ColorOf(CharmColor(row, index)), Rim * .6f);
            }
            if (row["en"] == "")
                return;
            using var letters = Lettering(WordsOf(row, language), language, 104, Size - 72);
            letters.Transform(
                SKMatrix.CreateRotationDegrees(int.Parse(row["id"]) % 2 == 0 ? 3 : -4).PostConcat(SKMatrix.CreateTranslation(Size / 2, 424))
            );
            // Each layer covers the middle of the one before, so the widest goes first. Outwards
            // from the letter, dark shows up to 2 pixels, white from 2 to 13, and a dark edge from
            // 13 to 19.
            Stroke(canvas, letters, dark, 19);
            Stroke(canvas, letters, SKColors.White, 13);
            Sticker(canvas, letters, dark, 0);
            Stroke(canvas, letters, dark, 2);
        });

    public void Dispose()
    {
        foreach (var shaper in _shapers.Values)
        {
            shaper.Typeface.Dispose();
            shaper.Dispose();
        }
    }

    /// <summary>
    /// The index is that of the charm's position. Confetti has a colour for each of the four, so a
    /// fifth position would need a fifth colour here.
    /// </summary>
    private static string CharmColor(Row row, int index) =>
        row["charm"] switch
        {
            "confetti" => ((string[])["rose", "gold", "leaf", "violet"])[index],
            "star" or "sparkle" or "moon" => "gold",
            "drop" => "sea",
            "flower" => index % 2 == 0 ? "rose" : "gold",
            _ => row["dark"],
        };

    private static byte[] Draw(Action<SKCanvas> draw) => Picture.Png(Size, Size, SKColors.Transparent, draw);

    /// <summary>
    /// The caller disposes the path. The circle of a "stamp" spans 52 to 460 in height, that of
    /// other single kinds 48 to 500.
    /// </summary>
    private static SKPath DiscOf(Row row)
    {
        using var disc = new SKPathBuilder();
        if (row["kind"] == "pair")
            disc.AddRoundRect(new SKRect(14, 70, Size - 14, 450), 120, 120);
        else
            disc.AddCircle(Size / 2, row["kind"] == "stamp" ? 256 : 274, row["kind"] == "stamp" ? 204 : 226);
        return disc.Detach();
    }

    /// <summary>
    /// Expects the origin at the middle of the canvas. Rays are 12 wedges of 15 degrees with gaps
    /// as wide; an unknown name draws nothing.
    /// </summary>
    private static void Pattern(SKCanvas canvas, string pattern, SKPaint paint)
    {
        if (pattern == "rays")
            for (var ray = 0; ray < 12; ray++)
                canvas.DrawArc(new SKRect(-Size, -Size, Size, Size), ray * 30, 15, useCenter: true, paint);
        // Tilts only stripes and dots, as the rays are drawn by now. The canvas corners lie 362
        // from the middle, so a grid reaching 512 still covers them.
        canvas.RotateDegrees(40);
        for (var y = -Size; y < Size; y += 52)
            if (pattern == "stripes")
                canvas.DrawRect(-Size, y, 2 * Size, 22, paint);
            else if (pattern == "dots")
                for (var x = -Size; x < Size; x += 52)
                    canvas.DrawCircle(x, y, 11, paint);
    }

    private static void Sticker(SKCanvas canvas, SKPath shape, SKColor color, float rim = Rim)
    {
        if (rim > 0)
            Stroke(canvas, shape, SKColors.White, rim);
        using var paint = new SKPaint { IsAntialias = true, Color = color };
        canvas.DrawPath(shape, paint);
    }

    /// <summary>
    /// A stroke lies half on each side of the outline, so a reach of 9 needs a width of 18.
    /// </summary>
    private static void Stroke(SKCanvas canvas, SKPath shape, SKColor color, float reach)
    {
        using var paint = new SKPaint
        {
            IsAntialias = true,
            Color = color,
            Style = SKPaintStyle.StrokeAndFill,
            StrokeWidth = 2 * reach,
            StrokeJoin = SKStrokeJoin.Round,
        };
        canvas.DrawPath(shape, paint);
    }

    /// <summary>
    /// Japanese and English stand in the row itself. For other languages its English text is the
    /// key, and is shown instead when the translations have no such row.
    /// </summary>
    private string WordsOf(Row row, string language) =>
        language is "ja" or "en" ? row[language] : _translations.GetValueOrDefault(row["en"])?[language] ?? row["en"];

    /// <summary>The outline of the words, centred on the origin, and smaller if it would be too wide.</summary>
    private SKPath Lettering(string words, string language, float size, float maxWidth)
    {
        var shaper = ShaperOf(language);
        using var font = new SKFont(shaper.Typeface, size);
        // Width grows with size, so the ratio makes the words fit: 550 wide at size 104, with room
        // for 440, they shrink by .8 to 83.2. Min keeps shorter words from growing.
        font.Size *= MathF.Min(1, maxWidth / shaper.Shape(words, font).Width);
        // Shaped anew, since the first positions belong to the size before shrinking.
        var shaped = shaper.Shape(words, font);
        using var builder = new SKPathBuilder();
        foreach (var (glyph, position) in shaped.Codepoints.Zip(shaped.Points))
        {
            // After shaping, the codepoints are glyph numbers of the font, not characters.
            using var outline = font.GetGlyphPath((ushort)glyph);
            builder.AddPath(outline, position.X, position.Y);
        }
        var letters = builder.Detach();
        letters.Offset(-letters.TightBounds.MidX, -letters.TightBounds.MidY);
        return letters;
    }

    /// <summary>Thai needs one: its vowels and tones stand above and below other letters.</summary>
    private SKShaper ShaperOf(string language)
    {
        if (!_shapers.TryGetValue(language, out var shaper))
        {
            // The sister's name goes before the ending, so "ko" opens BoldKorean.ttf. Languages
            // without one use Bold.ttf, each with a shaper of its own.
            var sister = language switch
            {
                "ko" => "Korean",
                "th" => "Thai",
                "zh-Hant" => "Chinese",
                _ => "",
            };
            shaper = new SKShaper(SKTypeface.FromFile(Path.Combine(project.Root, Font.Replace(".ttf", sister + ".ttf"))));
            _shapers[language] = shaper;
        }
        return shaper;
    }

    private SKColor ColorOf(string name) =>
        SKColor.Parse(_palette.Find(name) ?? throw new ContentException($"A stamp has the colour \"{name}\", which is not in {Palette.Table}."));
}
