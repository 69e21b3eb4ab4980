using HarfBuzzSharp;
using SkiaSharp;

namespace Engine;

/// <summary>One font file: which characters it has, its measures, and shaping. All measures are fractions of the text's size.</summary>
internal sealed class FontFace
{
    private const int MaxCachedRuns = 4000;

    // Ligatures would merge graphemes, and a caret must be able to stand between any two.
    private static readonly Feature[] NoLigatures = [new Feature(Tag.Parse("liga"), 0, 0, uint.MaxValue)];

    private readonly SKData _file;
    private readonly SKFont _font;
    private readonly HarfBuzzSharp.Font _shaper;
    private readonly HarfBuzzSharp.Buffer _buffer = new();
    private readonly RecentCache<string, GlyphRun> _runs = new(MaxCachedRuns);

    /// <param name="file">The file, which stays open as long as the face lives.</param>
    /// <param name="index">Which of the faces in the file.</param>
    /// <param name="name">For sorting and for messages.</param>
    public FontFace(SKData file, int index, string name)
    {
        Typeface = SKTypeface.FromData(file, index) ?? throw new InvalidDataException($"'{name}' is no font.");
        _file = file;
        Name = name;
        var face = new Face(new Blob(_file.Data, (int)_file.Size, MemoryMode.ReadOnly), index);
        HasColors = face.HasColorLayers || face.HasColorPng || face.HasColorSvg;
        _shaper = new HarfBuzzSharp.Font(face);
        _shaper.SetScale(Typeface.UnitsPerEm, Typeface.UnitsPerEm);
        _font = new SKFont(Typeface, 1);
        var metrics = _font.Metrics;
        Ascent = -metrics.Ascent;
        Descent = metrics.Descent;
        Leading = metrics.Leading;
    }

    public string Name { get; }
    public SKTypeface Typeface { get; }
    public bool HasColors { get; }
    public float Ascent { get; }
    public float Descent { get; }
    public float Leading { get; }

    public bool Has(int codePoint) => _font.ContainsGlyph(codePoint);

    public SKFont CreateFont(float size, bool bold, bool italic) =>
        new(Typeface, size)
        {
            Subpixel = true,
            Edging = SKFontEdging.Antialias,
            Hinting = SKFontHinting.None,
            Embolden = bold && !HasColors && !Typeface.IsBold,
            SkewX = italic ? -0.2f : 0,
        };

    /// <summary>The glyphs for a text that this face can show. Equal texts share them.</summary>
    public GlyphRun Shape(string text)
    {
        if (!_runs.TryGet(text, out var run))
        {
            run = ShapeNew(text);
            _runs.Add(text, run);
        }
        return run;
    }

    private GlyphRun ShapeNew(string text)
    {
        _buffer.ClearContents();
        _buffer.AddUtf16(text);
        _buffer.GuessSegmentProperties();
        _shaper.Shape(_buffer, HasColors ? [] : NoLigatures);

        var infos = _buffer.GetGlyphInfoSpan();
        var positions = _buffer.GetGlyphPositionSpan();
        var run = new GlyphRun(this, infos.Length);
        var unit = 1f / Typeface.UnitsPerEm;
        for (var i = 0; i < infos.Length; i++)
        {
            run.Glyphs[i] = (ushort)infos[i].Codepoint;
            run.Starts[i] = (int)infos[i].Cluster;
            run.Advances[i] = positions[i].XAdvance * unit;
            run.Offsets[i] = new SKPoint(positions[i].XOffset * unit, -positions[i].YOffset * unit);
        }
        return run;
    }
}

/// <summary>A shaped text in one typeface, its glyphs in the order in which they stand from left to right.</summary>
internal sealed class GlyphRun(FontFace face, int count)
{
    public FontFace Face => face;
    public ushort[] Glyphs { get; } = new ushort[count];

    /// <summary>For each glyph, the first UTF-16 unit of the grapheme it belongs to.</summary>
    public int[] Starts { get; } = new int[count];

    public float[] Advances { get; } = new float[count];
    public SKPoint[] Offsets { get; } = new SKPoint[count];

    /// <summary>The glyphs of the graphemes that begin in this part of the text; they stand together.</summary>
    public (int First, int End) GlyphsOf(int from, int to)
    {
        // Starts rise from left to right, or fall in scripts that run the other way.
        var falls = count > 1 && Starts[0] > Starts[^1];
        return falls ? (Find(start => start < to), Find(start => start < from)) : (Find(start => start >= from), Find(start => start >= to));
    }

    /// <summary>The first glyph for which this holds; it holds for all after it.</summary>
    private int Find(Predicate<int> holds)
    {
        var low = 0;
        var high = count;
        while (low < high)
        {
            var middle = (low + high) / 2;
            if (holds(Starts[middle]))
                high = middle;
            else
                low = middle + 1;
        }
        return low;
    }
}
