namespace Engine;

/// <summary>One line: its graphemes from the first up to the end, and its measures.</summary>
/// <param name="Width">Without the spaces at its end.</param>
internal readonly record struct MeasuredLine(int First, int End, float Width, float Top, float Height, float Baseline);

/// <summary>Breaks graphemes into lines of a given width, and computes each line's height.</summary>
internal sealed class LineBreaker(TextGraphemes graphemes, float lineHeight)
{
    // Keeps a line from wrapping when only rounding makes it too wide.
    private const float Tolerance = 0.01f;

    // How far letters reach below the baseline, as a fraction of the size.
    private const float Descent = 0.12f;

    private readonly List<MeasuredLine> _lines = [];

    public List<MeasuredLine> Lines => _lines;
    public float Width { get; private set; }
    public float Height => _lines.Count == 0 ? 0 : _lines[^1].Top + _lines[^1].Height;

    /// <summary>True when a word had to be broken because it is wider than a line.</summary>
    public bool BrokeWord { get; private set; }

    /// <summary>Breaks the text into lines again. By phrase, lines end only where a reader would pause.</summary>
    public void Break(float maxWidth, bool byPhrase = false)
    {
        _lines.Clear();
        Width = 0;
        BrokeWord = false;
        var all = graphemes.All;
        var first = 0;
        var lastBreak = 0;
        var lastGoodBreak = 0;
        var x = 0f;
        for (var i = 0; i < all.Length; i++)
        {
            if (all[i].IsNewLine)
            {
                AddLine(first, i + 1);
                first = i + 1;
                lastBreak = i + 1;
                x = 0;
                continue;
            }
            if (all[i].LineEndBefore >= (byPhrase ? LineEnd.Phrase : LineEnd.Poor))
                lastBreak = i;
            if (all[i].LineEndBefore >= LineEnd.Good)
                lastGoodBreak = i;
            if (!all[i].IsSpace && i > first && x + all[i].Width > maxWidth + Tolerance)
            {
                BrokeWord |= lastBreak <= first;
                // In a narrow column a poor end is better than a line that is almost empty.
                if (!byPhrase && (lastGoodBreak - first) * 2 > lastBreak - first)
                    lastBreak = lastGoodBreak;
                if (lastBreak > first)
                    i = lastBreak;
                AddLine(first, i);
                first = i;
                lastBreak = i;
                x = 0;
            }
            x += all[i].Width;
        }
        AddLine(first, all.Length);
    }

    /// <summary>Whether the letters of all lines fit in the height. A single line always does.</summary>
    public bool FitsHeight(float maxHeight) => _lines.Count <= 1 || _lines[^1].Baseline + Descent * SizeOf(_lines[^1]) <= maxHeight + Tolerance;

    /// <summary>Removes the last lines until the others fit. Returns whether any were removed.</summary>
    public bool CutToHeight(float maxHeight)
    {
        var count = _lines.Count;
        while (!FitsHeight(maxHeight))
            _lines.RemoveAt(_lines.Count - 1);
        return _lines.Count < count;
    }

    /// <summary>Keeps only those graphemes of the last line that fit in the width. Returns false when all do.</summary>
    public bool CutLastLineToWidth(float maxWidth)
    {
        var line = _lines[^1];
        if (line.First == line.End || line.Width <= maxWidth + Tolerance)
            return false;
        var end = line.First;
        for (var width = graphemes.All[end].Width; width <= maxWidth + Tolerance; width += graphemes.All[end].Width)
            end++;
        _lines[^1] = line with { End = end, Width = WidthOf(line.First, end) };
        return true;
    }

    private float SizeOf(in MeasuredLine line)
    {
        var size = 0f;
        for (var i = line.First; i < line.End; i++)
            size = Math.Max(size, graphemes.All[i].IsNewLine ? 0 : graphemes.Runs[graphemes.All[i].Run].Style.Size);
        return size > 0
            ? size
            : graphemes.StyleAt(line.First < graphemes.All.Length ? graphemes.All[line.First].Start : graphemes.Visible.Length).Size;
    }

    private float WidthOf(int first, int end)
    {
        while (end > first && (graphemes.All[end - 1].IsSpace || graphemes.All[end - 1].IsNewLine))
            end--;
        var width = 0f;
        for (var i = first; i < end; i++)
            width += graphemes.All[i].Width;
        return width;
    }

    private void AddLine(int first, int end)
    {
        var line = new MeasuredLine(first, end, WidthOf(first, end), Height, 0, 0);
        var size = SizeOf(line);
        var face = graphemes.Face;
        var style = graphemes.StyleAt(first < graphemes.All.Length ? graphemes.All[first].Start : graphemes.Visible.Length);
        var height =
            style.LineHeight > 0 ? style.LineHeight
            : lineHeight > 0 ? lineHeight * size
            : (face.Ascent + face.Descent + face.Leading) * size;
        var letters = (face.Ascent + face.Descent) * size;
        _lines.Add(line with { Height = height, Baseline = line.Top + (height - letters) / 2 + face.Ascent * size });
        Width = Math.Max(Width, line.Width);
    }
}
