using System.Globalization;
using System.Runtime.InteropServices;

namespace Engine;

internal enum LineEnd
{
    None,

    /// <summary>What follows is too short for a line: taken only where a line has no other.</summary>
    Poor,
    Good,

    /// <summary>A reader would pause there.</summary>
    Phrase,
}

/// <summary>What a reader sees as one character: a letter with its marks, or an emoji with its joiners and skin tone.</summary>
internal struct Grapheme
{
    /// <summary>Position in the visible text.</summary>
    public int Start;

    /// <summary>In canvas units at the format's own size.</summary>
    public float Width;

    /// <summary>Index of its run; -1 for the end of a paragraph.</summary>
    public int Run;

    public bool IsSpace;

    /// <summary>Whether a line may end before it, and how well.</summary>
    public LineEnd LineEndBefore;

    public readonly bool IsNewLine => Run < 0;
}

/// <summary>Consecutive graphemes that share a face and a style. A sprite is a run without glyphs.</summary>
internal readonly record struct StyledRun(int Start, TextStyle Style, GlyphRun? Glyphs);

/// <summary>A text split into graphemes and into runs of one face and style, shaped and measured, before it is broken into lines.</summary>
internal sealed class TextGraphemes
{
    private readonly MarkedText _text;
    private readonly FontFallback _fonts;
    private readonly int[] _graphemeOf;
    private readonly List<Grapheme> _graphemes = [];
    private readonly List<StyledRun> _runs = [];

    private int _runStart;
    private int _runFirstGrapheme;
    private FontFace? _runFace;
    private TextStyle _runStyle;

    public TextGraphemes(MarkedText text, FontFace face, FontFallback fonts)
    {
        _text = text;
        Face = face;
        _fonts = fonts;
        _graphemeOf = new int[text.Visible.Length];
        Split();
    }

    public string Visible => _text.Visible;

    /// <summary>The face that gives the lines their height.</summary>
    public FontFace Face { get; }

    public ReadOnlySpan<Grapheme> All => CollectionsMarshal.AsSpan(_graphemes);
    public IReadOnlyList<StyledRun> Runs => _runs;

    /// <summary>The style at this index of the visible text.</summary>
    public TextStyle StyleAt(int index)
    {
        var found = _text.Styles[0].Style;
        foreach (var (start, style) in _text.Styles)
        {
            if (start > index)
                break;
            found = style;
        }
        return found;
    }

    public int EndOf(int grapheme) => grapheme + 1 < _graphemes.Count ? _graphemes[grapheme + 1].Start : Visible.Length;

    private static bool IsNewLine(char first) => first is '\n' or '\r' or '\v' or '\f' or '\u0085' or '\u2028' or '\u2029';

    private void Split()
    {
        var nextStyle = 0;
        var style = default(TextStyle);
        var preferredFace = Face;
        var lastWord = 0..0;
        for (int at = 0, length; at < Visible.Length; at += length)
        {
            while (nextStyle < _text.Styles.Count && _text.Styles[nextStyle].Start <= at)
            {
                style = _text.Styles[nextStyle++].Style;
                preferredFace = style.Bold ? _fonts.BoldOf(Face) : Face;
            }
            length = StringInfo.GetNextTextElementLength(Visible, at);
            var grapheme = Visible.AsSpan(at, length);
            _graphemeOf.AsSpan(at, length).Fill(_graphemes.Count);
            if (IsNewLine(grapheme[0]))
            {
                EndRun(at);
                _runStart = at + length;
                _runFace = null;
                lastWord = 0..0;
                _graphemes.Add(new Grapheme { Start = at, Run = -1 });
                continue;
            }

            var face = style.Sprite == null ? _fonts.FaceFor(grapheme, preferredFace, _runFace ?? preferredFace) : preferredFace;
            if (face != _runFace || style != _runStyle)
            {
                EndRun(at);
                _runStart = at;
                _runFirstGrapheme = _graphemes.Count;
                _runFace = face;
                _runStyle = style;
            }
            var isSpace = LineBreaks.IsSpace(grapheme);
            _graphemes.Add(
                new Grapheme
                {
                    Start = at,
                    Run = _runs.Count,
                    IsSpace = isSpace,
                    LineEndBefore = lastWord.Equals(0..0) ? LineEnd.None : LineEndBefore(lastWord, at, grapheme),
                }
            );
            if (!isSpace)
                lastWord = at..(at + length);
        }
        EndRun(Visible.Length);
    }

    private LineEnd LineEndBefore(Range lastWord, int at, ReadOnlySpan<char> grapheme)
    {
        var before = Visible.AsSpan(lastWord);
        if (lastWord.End.Value < at)
            return LineBreaks.AfterSpace(before, grapheme) ? LineEnd.Phrase : LineEnd.None;
        if (!LineBreaks.Between(before, grapheme))
            return LineEnd.None;
        if (LineBreaks.BetweenPhrases(Visible.AsSpan(0, at), before, Visible.AsSpan(at)))
            return LineEnd.Phrase;
        return LineBreaks.IsLeftover(Visible.AsSpan(at)) ? LineEnd.Poor : LineEnd.Good;
    }

    private void EndRun(int end)
    {
        if (_runFace is null || end == _runStart)
            return;
        var graphemes = CollectionsMarshal.AsSpan(_graphemes);
        var sprite = _runStyle.Sprite;
        if (sprite != null)
        {
            graphemes[_runFirstGrapheme].Width = _runStyle.Size * sprite.Area.Width / sprite.Area.Height;
            _runs.Add(new StyledRun(_runStart, _runStyle, null));
            return;
        }
        var text = end - _runStart == Visible.Length ? Visible : Visible[_runStart..end];
        var glyphs = _runFace.Shape(text.Replace('\t', ' '));
        for (var i = 0; i < glyphs.Glyphs.Length; i++)
            graphemes[_graphemeOf[_runStart + glyphs.Starts[i]]].Width += glyphs.Advances[i] * _runStyle.Size;
        _runs.Add(new StyledRun(_runStart, _runStyle, glyphs));
    }
}
