using System.Globalization;
using System.Text;

namespace Engine;

/// <summary>
/// A text with a caret and a selection, and the ways to move and change them. Places count UTF-16 units, but the user's steps
/// never part a sign that consists of several.
/// </summary>
internal sealed class TextEdit
{
    public string Text { get; private set; } = "";

    /// <summary>Where the selection began.</summary>
    public int Anchor { get; private set; }
    public int Caret { get; private set; }

    public int Start => Math.Min(Anchor, Caret);
    public int End => Math.Max(Anchor, Caret);
    public string Selected => Text[Start..End];

    public void Select(int anchor, int caret) => (Anchor, Caret) = (Math.Clamp(anchor, 0, Text.Length), Math.Clamp(caret, 0, Text.Length));

    public void MoveTo(int place, bool select) => Select(select ? Anchor : place, place);

    public void SetText(string text)
    {
        Text = text;
        Select(Anchor, Caret);
    }

    /// <summary>Puts the text in place of the selection and the caret behind it.</summary>
    public void Replace(string text)
    {
        var start = Start;
        Text = string.Concat(Text.AsSpan(0, start), text, Text.AsSpan(End));
        Select(start + text.Length, start + text.Length);
    }

    /// <summary>Deletes the selection or, without one, what lies between the caret and the place; false when that is nothing.</summary>
    public bool Delete(int to)
    {
        if (Anchor == Caret)
            Anchor = to;
        if (Anchor == Caret)
            return false;
        Replace("");
        return true;
    }

    /// <summary>The end of the sign after this place.</summary>
    public int Next(int place) => place >= Text.Length ? Text.Length : place + StringInfo.GetNextTextElementLength(Text.AsSpan(place));

    /// <summary>The beginning of the sign before this place.</summary>
    public int Previous(int place)
    {
        var at = 0;
        for (var next = Next(0); next < place; next = Next(next))
            at = next;
        return at;
    }

    /// <summary>The beginning of the next word, or the end of the text.</summary>
    public int NextWord(int place)
    {
        var kind = KindAt(place);
        while (place < Text.Length && KindAt(place) == kind)
            place = Next(place);
        while (place < Text.Length && KindAt(place) == Kind.Space)
            place = Next(place);
        return place;
    }

    /// <summary>The beginning of this word or, from there, of the one before.</summary>
    public int PreviousWord(int place)
    {
        while (place > 0 && KindAt(Previous(place)) == Kind.Space)
            place = Previous(place);
        var kind = KindAt(Previous(place));
        while (place > 0 && KindAt(Previous(place)) == kind)
            place = Previous(place);
        return place;
    }

    /// <summary>Selects the word, the space or the signs at this place.</summary>
    public void SelectWord(int place)
    {
        var kind = KindAt(Math.Min(place, Previous(Text.Length)));
        var (from, to) = (place, place);
        while (from > 0 && KindAt(Previous(from)) == kind)
            from = Previous(from);
        while (to < Text.Length && KindAt(to) == kind)
            to = Next(to);
        Select(from, to);
    }

    /// <summary>Japanese puts no spaces between its words; a change of script is the next best border.</summary>
    private Kind KindAt(int place)
    {
        if (place >= Text.Length || !Rune.TryGetRuneAt(Text, place, out var rune))
            return Kind.Sign;
        return rune.Value switch
        {
            _ when Rune.IsWhiteSpace(rune) => Kind.Space,
            >= 0x3041 and <= 0x309F => Kind.Hiragana,
            >= 0x30A0 and <= 0x30FF => Kind.Katakana,
            (>= 0x3400 and <= 0x9FFF) or (>= 0x20000 and <= 0x3FFFF) or 0x3005 => Kind.Kanji,
            '_' => Kind.Word,
            _ => Rune.IsLetterOrDigit(rune) ? Kind.Word : Kind.Sign,
        };
    }

    private enum Kind
    {
        Space,
        Word,
        Hiragana,
        Katakana,
        Kanji,
        Sign,
    }
}
