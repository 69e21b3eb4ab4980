using System.Globalization;
using System.Text;

namespace Engine;

/// <summary>
/// A text with a caret and a selection, and the ways to move and change them. Positions count UTF-16 units, but the user's steps
/// never split a grapheme.
/// </summary>
internal sealed class TextEdit
{
    private const int MaxSteps = 100;

    private readonly List<State> _undone = [];
    private readonly List<State> _done = [];
    private (bool IsDeletion, int Caret) _lastStep = (false, -1);

    public string Text { get; private set; } = "";

    /// <summary>Where the selection began.</summary>
    public int Anchor { get; private set; }
    public int Caret { get; private set; }

    public int Start => Math.Min(Anchor, Caret);
    public int End => Math.Max(Anchor, Caret);
    public string Selected => Text[Start..End];

    public void Select(int anchor, int caret)
    {
        Anchor = Math.Clamp(anchor, 0, Text.Length);
        Caret = Math.Clamp(caret, 0, Text.Length);
    }

    public void MoveTo(int position, bool select) => Select(select ? Anchor : position, position);

    /// <summary>
    /// A caret at the end stays there, so that further typing continues after the new text. What was typed before can't be undone any more.
    /// </summary>
    public void SetText(string text)
    {
        _done.Clear();
        _undone.Clear();
        EndStep();
        var end = Text.Length;
        Text = text;
        Select(Anchor == end ? text.Length : Anchor, Caret == end ? text.Length : Caret);
    }

    /// <summary>Replaces the selection with the text, and puts the caret after it.</summary>
    public void Replace(string text)
    {
        var isLetter = text.Length > 0 && StringInfo.GetNextTextElementLength(text) == text.Length;
        Remember(isDeletion: false, isLetter && !char.IsWhiteSpace(text[0]));
        Insert(text);
        if (!isLetter)
            EndStep();
    }

    /// <summary>Takes back what was typed or deleted in one go; false if there is nothing.</summary>
    public bool Undo() => Restore(_done, _undone);

    public bool Redo() => Restore(_undone, _done);

    /// <summary>Deletes the selection or, without one, what lies between the caret and the position; false if there is nothing to delete.</summary>
    public bool Delete(int to)
    {
        if (Anchor == Caret && to == Caret)
            return false;
        Remember(isDeletion: true, mayGoOn: true);
        if (Anchor == Caret)
            Anchor = to;
        Insert("");
        return true;
    }

    /// <summary>The end of the grapheme after this position.</summary>
    public int Next(int position) => position >= Text.Length ? Text.Length : position + StringInfo.GetNextTextElementLength(Text.AsSpan(position));

    /// <summary>The beginning of the grapheme before this position.</summary>
    public int Previous(int position)
    {
        var previous = 0;
        for (var next = Next(0); next < position; next = Next(next))
            previous = next;
        return previous;
    }

    /// <summary>The beginning of the next word, or the end of the text.</summary>
    public int NextWord(int position)
    {
        var kind = KindAt(position);
        while (position < Text.Length && KindAt(position) == kind)
            position = Next(position);
        while (position < Text.Length && KindAt(position) == Kind.Space)
            position = Next(position);
        return position;
    }

    /// <summary>The beginning of this word or, from there, of the one before.</summary>
    public int PreviousWord(int position)
    {
        while (position > 0 && KindAt(Previous(position)) == Kind.Space)
            position = Previous(position);
        var kind = KindAt(Previous(position));
        while (position > 0 && KindAt(Previous(position)) == kind)
            position = Previous(position);
        return position;
    }

    /// <summary>Selects the word, the space or the punctuation at this position.</summary>
    public void SelectWord(int position)
    {
        var kind = KindAt(Math.Min(position, Previous(Text.Length)));
        var from = position;
        var to = position;
        while (from > 0 && KindAt(Previous(from)) == kind)
            from = Previous(from);
        while (to < Text.Length && KindAt(to) == kind)
            to = Next(to);
        Select(from, to);
    }

    private void Insert(string text)
    {
        var start = Start;
        Text = string.Concat(Text.AsSpan(0, start), text, Text.AsSpan(End));
        Select(start + text.Length, start + text.Length);
        _lastStep.Caret = Caret;
    }

    /// <summary>The letters of a word are undone together, as is what was deleted letter by letter.</summary>
    private void Remember(bool isDeletion, bool mayGoOn)
    {
        _undone.Clear();
        if (!mayGoOn || Anchor != Caret || _lastStep != (isDeletion, Caret))
            _done.Add(new State(Text, Anchor, Caret));
        if (_done.Count > MaxSteps)
            _done.RemoveAt(0);
        _lastStep.IsDeletion = isDeletion;
    }

    private bool Restore(List<State> from, List<State> to)
    {
        if (from.Count == 0)
            return false;
        var state = from[^1];
        from.RemoveAt(from.Count - 1);
        to.Add(new State(Text, Anchor, Caret));
        Text = state.Text;
        Select(state.Anchor, state.Caret);
        EndStep();
        return true;
    }

    private void EndStep() => _lastStep.Caret = -1;

    /// <summary>Japanese puts no spaces between its words; a change of script is the next best boundary.</summary>
    private Kind KindAt(int position)
    {
        if (position >= Text.Length || !Rune.TryGetRuneAt(Text, position, out var rune))
            return Kind.Punctuation;
        return rune.Value switch
        {
            _ when Rune.IsWhiteSpace(rune) => Kind.Space,
            >= 0x3041 and <= 0x309F => Kind.Hiragana,
            >= 0x30A0 and <= 0x30FF => Kind.Katakana,
            (>= 0x3400 and <= 0x9FFF) or (>= 0x20000 and <= 0x3FFFF) or 0x3005 => Kind.Kanji,
            '_' => Kind.Word,
            _ => Rune.IsLetterOrDigit(rune) ? Kind.Word : Kind.Punctuation,
        };
    }

    private readonly record struct State(string Text, int Anchor, int Caret);

    private enum Kind
    {
        Space,
        Word,
        Hiragana,
        Katakana,
        Kanji,
        Punctuation,
    }
}
