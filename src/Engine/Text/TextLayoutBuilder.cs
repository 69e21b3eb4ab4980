namespace Engine;

/// <summary>
/// Makes the layout of one text: chooses the size, breaks the lines, cuts what does not fit, and places what is left.
/// Shrinking leaves the graphemes as they are and widens the box instead; the result is scaled back at the end.
/// </summary>
internal readonly struct TextLayoutBuilder(TextGraphemes graphemes, MarkedText text, TextFormat format, FontFallback fonts)
{
    // Steps in which a text shrinks, in canvas units.
    private const float ShrinkStep = 0.5f;

    /// <summary>How far a text shrinks below its smallest size before a word of it is broken: "Geschichtenpart-y" reads worse than small letters.</summary>
    private const float ShrinkForWord = 0.8f;

    public TextLayout Build(float maxWidth, float maxHeight)
    {
        var lines = new LineBreaker(graphemes, format.LineHeight);
        var scale = Fit(lines, maxWidth, maxHeight);
        var width = maxWidth / scale;
        var height = maxHeight / scale;
        if (format.Wrap && lines.Lines.Count > 1)
            Improve(lines, width);
        var cut =
            format.Overflow != TextOverflow.Visible
            && (lines.CutToHeight(height) | (!format.Wrap && lines.Width > width && lines.CutLastLineToWidth(width)));
        var ending = cut && format.Overflow == TextOverflow.Ellipsis ? Ellipsis(lines, width) : null;
        return Place(lines, scale, new Vector2(maxWidth, maxHeight), ending);
    }

    /// <summary>Breaks the lines at the largest size at which everything fits, and returns that size as a fraction of the full one.</summary>
    private float Fit(LineBreaker lines, float maxWidth, float maxHeight)
    {
        var steps = format.ShrinkTo > 0 ? Math.Max(0, (int)MathF.Ceiling((format.Size - format.ShrinkTo) / ShrinkStep)) : 0;
        if (Fits(lines, 1, maxWidth, maxHeight) || steps == 0)
            return 1;
        var tooLarge = 0;
        var small = steps;
        while (small - tooLarge > 1)
        {
            var middle = (small + tooLarge) / 2;
            if (Fits(lines, ScaleOf(middle), maxWidth, maxHeight))
                small = middle;
            else
                tooLarge = middle;
        }
        var smallest = ScaleOf(small);
        for (var scale = smallest; scale >= smallest * ShrinkForWord; scale -= ShrinkStep / format.Size)
            if (Fits(lines, scale, maxWidth, maxHeight) || !lines.BrokeWord)
                return scale;
        Fits(lines, smallest, maxWidth, maxHeight);
        return smallest;
    }

    /// <summary>Ends the lines where a reader pauses and, if they are to be balanced, makes them about equally long, without adding any.</summary>
    private void Improve(LineBreaker lines, float width)
    {
        var count = lines.Lines.Count;
        var byPhrase = KeepsLineCount(width, true);
        var tooNarrow = 0f;
        var wide = width;
        while (format.Balance && wide - tooNarrow > 1)
        {
            var middle = (tooNarrow + wide) / 2;
            if (KeepsLineCount(middle, byPhrase))
                wide = middle;
            else
                tooNarrow = middle;
        }
        lines.Break(wide, byPhrase);

        bool KeepsLineCount(float maxWidth, bool byPhrase)
        {
            lines.Break(maxWidth, byPhrase);
            return lines.Lines.Count == count && !lines.BrokeWord;
        }
    }

    private float ScaleOf(int step) => Math.Max(format.ShrinkTo, format.Size - step * ShrinkStep) / format.Size;

    private bool Fits(LineBreaker lines, float scale, float maxWidth, float maxHeight)
    {
        lines.Break(format.Wrap ? maxWidth / scale : float.PositiveInfinity);
        return !lines.BrokeWord && lines.Width <= maxWidth / scale + 0.01f && lines.FitsHeight(maxHeight / scale);
    }

    /// <summary>Makes room for three dots at the end of the last line. They stand high for Japanese, low for all others.</summary>
    private StyledRun? Ellipsis(LineBreaker lines, float width)
    {
        var last = lines.Lines[^1];
        var at = last.End > last.First ? last.End - 1 : last.First;
        var start = graphemes.All[at].Start;
        var style = graphemes.StyleAt(start) with { Sprite = null };
        var dots = graphemes.Visible[start] < '\u2E80' ? "..." : "…";
        var glyphs = fonts.FaceFor(dots, style.Bold ? fonts.BoldOf(graphemes.Face) : graphemes.Face, graphemes.Face).Shape(dots);
        lines.CutLastLineToWidth(Math.Max(0, width - glyphs.Advances.Sum() * style.Size));
        return new StyledRun(0, style, glyphs);
    }

    private TextLayout Place(LineBreaker lines, float scale, Vector2 box, StyledRun? ending)
    {
        var placer = new GlyphPlacer(graphemes, scale);
        var top = float.IsFinite(box.Y) ? (box.Y - lines.Height * scale) * format.Align.Y : 0;
        var width = 0f;
        for (var i = 0; i < lines.Lines.Count; i++)
        {
            var line = lines.Lines[i];
            var end = i == lines.Lines.Count - 1 ? ending : null;
            var lineWidth = (line.Width + (end?.Glyphs!.Advances.Sum() * end?.Style.Size ?? 0)) * scale;
            var left = float.IsFinite(box.X) ? (box.X - lineWidth) * format.Align.X : 0;
            placer.AddLine(line, new Vector2(left, top), end);
            width = Math.Max(width, lineWidth);
        }
        return placer.Finish(text, new Vector2(width, lines.Height * scale));
    }
}
