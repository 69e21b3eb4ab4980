/*
 * Turns measured lines of graphemes into a finished text layout, with a position for each UTF-16
 * unit and pieces of glyphs to draw. The caller adds the lines from top to bottom and then
 * finishes once. Adding a line splits it into parts of one run, puts these in visual order and
 * moves x along as each part is placed. Units and pieces collect in shared fields, and finishing
 * fills in the units that no line reached and maps visible indices back to the source text.
 * Measures come in unscaled and are multiplied by the scale here, while corners are taken as they
 * are.
 */
using SkiaSharp;

namespace Engine;

/// <summary>Positions graphemes and glyphs, line by line, and puts the layout together.</summary>
internal sealed class GlyphPlacer(TextGraphemes graphemes, float scale)
{
    /// <summary>
    /// Indexed by visible UTF-16 unit; the extra last entry is the caret position after the text.
    /// </summary>
    private readonly TextCharacter[] _units = new TextCharacter[graphemes.Visible.Length + 1];
    private readonly List<MeasuredLine> _lines = [];
    private readonly List<TextPiece> _pieces = [];
    /// <summary>
    /// Reused for each line, so the result of PartsOf holds only until its next call.
    /// </summary>
    private readonly List<(int First, int End)> _parts = [];
    /// <summary>
    /// Taken from the latest line's corner but used for all lines in Finish, so each call must pass
    /// the same Y.
    /// </summary>
    private float _top;
    private float _end;
    /// <summary>
    /// How many visible units the added lines cover; those from here on get their position in
    /// Finish.
    /// </summary>
    private int _placed;

    public void AddLine(in MeasuredLine line, Vector2 corner, StyledRun? ending)
    {
        _top = corner.Y;
        var x = corner.X;
        foreach (var (first, end) in PartsOf(line))
            x = graphemes.All[first].IsNewLine ? PlaceNewLine(first, x) : AddPiece(graphemes.Runs[graphemes.All[first].Run], first, end, line, x);
        _placed = line.End < graphemes.All.Length ? graphemes.All[line.End].Start : graphemes.Visible.Length;
        // The ending stands for no unit of the text, so int.MaxValue tells AddGlyphs to place
        // none. Its width is dropped too: x stays in front of it, and so does the caret for text
        // that is cut off.
        if (ending is { } dots)
            AddGlyphs(dots, 0, int.MaxValue, line, x, _placed, _placed + 1);
        // Added last, because until then _lines.Count is the index of the line being placed.
        _lines.Add(line);
        _end = x;
    }

    public TextLayout Finish(MarkedText text, Vector2 size)
    {
        // The end of the text, and all that is cut off, are positioned at the end of the last line.
        _units.AsSpan(_placed).Fill(new TextCharacter(_end, 0, _lines.Count - 1));
        var lines = new TextLine[_lines.Count];
        for (var i = 0; i < lines.Length; i++)
        {
            var line = _lines[i];
            // A line may begin after the last grapheme, where there is none to ask for its start.
            var start = line.First < graphemes.All.Length ? graphemes.All[line.First].Start : graphemes.Visible.Length;
            lines[i] = new TextLine(SourceOf(text, start), _top + line.Top * scale, line.Height * scale, _top + line.Baseline * scale);
        }
        return new TextLayout(AddTagCharacters(text), _units, lines, [.. _pieces]) { Size = size, Fitting = SourceOf(text, _placed) };
    }

    /// <summary>Splits the graphemes of a line into parts that share a run, in order from left to right.</summary>
    private List<(int First, int End)> PartsOf(in MeasuredLine line)
    {
        _parts.Clear();
        var first = line.First;
        while (first < line.End)
        {
            var end = first + 1;
            while (end < line.End && graphemes.All[end].Run == graphemes.All[first].Run)
                end++;
            _parts.Add((first, end));
            first = end;
        }
        // Reverses the order of right-to-left words, and of the neutral characters between them.
        for (var i = 0; i < _parts.Count; i++)
        {
            var last = i;
            // Finds the last right-to-left part before the next left-to-right one. Neutral parts
            // after it stay in place: right, neutral, right, neutral, left gives last = i + 2, and
            // only the first three are reversed.
            for (var next = i; next < _parts.Count && DirectionOf(_parts[next]) is var direction and <= 0; next++)
                last = direction < 0 ? next : last;
            if (last > i && DirectionOf(_parts[i]) < 0)
                _parts.Reverse(i, last - i + 1);
            i = last;
        }
        return _parts;
    }

    /// <summary>-1 for right-to-left text, 1 for left-to-right text, 0 for neutral characters.</summary>
    private int DirectionOf((int First, int End) part)
    {
        // The first letter or digit decides; marks and spaces before it are passed over.
        foreach (var letter in graphemes.Visible.AsSpan(graphemes.All[part.First].Start..graphemes.EndOf(part.End - 1)))
            if (letter is (>= '\u0590' and <= '\u08FF') or (>= '\uFB1D' and <= '\uFDFF') or (>= '\uFE70' and <= '\uFEFC'))
                return -1;
            else if (char.IsLetterOrDigit(letter))
                return 1;
        return 0;
    }

    private static int SourceOf(MarkedText text, int visible) =>
        text.Sources is null ? visible
        : visible < text.Sources.Length ? text.Sources[visible]
        : text.Length;

    /// <summary>Adds entries for the tags of the source: each has the position of the character that follows it.</summary>
    private TextCharacter[] AddTagCharacters(MarkedText text)
    {
        if (text.Sources is null)
            return _units;
        var characters = new TextCharacter[text.Length + 1];
        var visible = 0;
        for (var i = 0; i <= text.Length; i++)
        {
            // With the source "<b>x", Sources is [3]: indices 0 to 2 copy the unit of x without
            // its width, 3 takes that unit itself, and 4 takes the end entry. Tags after the last
            // visible character copy the end entry.
            var isTag = visible < text.Sources.Length && text.Sources[visible] != i || visible == text.Sources.Length && i < text.Length;
            characters[i] = isTag ? _units[visible] with { Width = 0 } : _units[visible++];
        }
        return characters;
    }

    private float PlaceNewLine(int grapheme, float x)
    {
        // All units of the break share one position without width, so x does not move.
        _units
            .AsSpan(graphemes.All[grapheme].Start, graphemes.EndOf(grapheme) - graphemes.All[grapheme].Start)
            .Fill(new TextCharacter(x, 0, _lines.Count));
        return x;
    }

    private float AddPiece(in StyledRun run, int first, int end, in MeasuredLine line, float x)
    {
        var start = graphemes.All[first].Start;
        var stop = graphemes.EndOf(end - 1);
        if (run.Glyphs is null)
        {
            // A run without glyphs takes up the width of its first grapheme, held by the first
            // unit alone.
            var width = graphemes.All[first].Width * scale;
            _units.AsSpan(start, stop - start).Fill(new TextCharacter(x, 0, _lines.Count));
            _units[start] = new TextCharacter(x, width, _lines.Count);
            AddPiece(run, line, x, x + width, [], [], start, stop);
            return x + width;
        }

        // Glyph starts count from the beginning of the run, so the range is made relative to it.
        var right = AddGlyphs(run, start - run.Start, stop - run.Start, line, x, start, stop);
        for (var grapheme = first; grapheme < end; grapheme++)
        {
            var from = graphemes.All[grapheme].Start;
            var to = graphemes.EndOf(grapheme);
            // Glyphs set only the first unit of a grapheme. The others, such as the second half of
            // a surrogate pair, copy its position with no width, so this must follow AddGlyphs.
            _units.AsSpan(from + 1, to - from - 1).Fill(_units[from] with { Width = 0 });
        }
        return right;
    }

    /// <summary>Places the glyphs whose graphemes begin in this part of the run, and the graphemes with them.</summary>
    private float AddGlyphs(in StyledRun run, int from, int to, in MeasuredLine line, float x, int start, int stop)
    {
        var all = run.Glyphs!;
        var size = run.Style.Size * scale;
        var (first, last) = all.GlyphsOf(from, to);
        var positions = new SKPoint[last - first];
        var pen = 0f;
        for (var i = first; i < last; i++)
        {
            // Relative to the left edge of the piece, whereas units get absolute positions.
            positions[i - first] = new SKPoint(pen + all.Offsets[i].X * size, all.Offsets[i].Y * size);
            var advance = all.Advances[i] * size;
            if (to != int.MaxValue)
                Place(run.Start + all.Starts[i], x + pen, advance, isNew: i == first || all.Starts[i] != all.Starts[i - 1]);
            pen += advance;
        }
        AddPiece(run, line, x, x + pen, all.Glyphs[first..last], positions, start, stop);
        return x + pen;
    }

    /// <summary>
    /// Several glyphs of one grapheme add up: advances of 6 and 2 from x = 10 give one unit at 10
    /// with width 8.
    /// </summary>
    private void Place(int unit, float x, float advance, bool isNew) =>
        _units[unit] = isNew ? new TextCharacter(x, advance, _lines.Count) : _units[unit] with { Width = _units[unit].Width + advance };

    private void AddPiece(in StyledRun run, in MeasuredLine line, float left, float right, ushort[] glyphs, SKPoint[] positions, int start, int stop)
    {
        var area = new SKRect(left, _top + line.Top * scale, right, _top + (line.Top + line.Height) * scale);
        _pieces.Add(new TextPiece(run, run.Style.Size * scale, area, _top + line.Baseline * scale, glyphs, positions) { Start = start, End = stop });
    }
}
