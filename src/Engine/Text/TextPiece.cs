using SkiaSharp;

namespace Engine;

/// <summary>Graphemes of one line that share a run, ready to be painted at any time.</summary>
internal sealed class TextPiece
{
    private readonly StyledRun _run;
    private readonly SKPoint[] _positions;
    private SKTextBlob? _blob;

    /// <param name="run">Where the glyphs come from.</param>
    /// <param name="size">The size after shrinking.</param>
    /// <param name="area">From the left end to the right, as high as its line.</param>
    public TextPiece(in StyledRun run, float size, SKRect area, float baseline, ushort[] glyphs, SKPoint[] positions)
    {
        _run = run;
        Size = size;
        Area = area;
        Baseline = baseline;
        Glyphs = glyphs;
        _positions = positions;
    }

    public float Size { get; }
    public SKRect Area { get; }
    public float Baseline { get; }

    /// <summary>Where it begins and ends in the visible text; the end is exclusive.</summary>
    public int Start { get; init; }
    public int End { get; init; }

    public ushort[] Glyphs { get; }
    public Color? Color => _run.Style.Color;
    public Sprite? Sprite => _run.Style.Sprite;
    public bool Strikethrough => _run.Style.Strikethrough;

    /// <summary>Tall accents and the slant of italics leave the line's own area.</summary>
    public SKRect PaintBounds => SKRect.Inflate(Area, Size * 0.3f, Size * 0.3f);

    public SKTextBlob? Blob => _blob ??= Build();

    private SKTextBlob? Build()
    {
        if (Glyphs.Length == 0)
            return null;
        using var font = _run.Glyphs!.Face.CreateFont(Size, _run.Style.Bold, _run.Style.Italic);
        using var builder = new SKTextBlobBuilder();
        builder.AddPositionedRun(Glyphs, font, _positions);
        return builder.Build();
    }
}
