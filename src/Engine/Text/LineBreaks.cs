using System.Globalization;
using System.Text;

namespace Engine;

/// <summary>
/// Where a line may end: the line breaking rules of Unicode, strict as Japanese typesetting wants them, so that no line
/// begins with a small kana, a sound mark or a closing bracket.
/// </summary>
internal static class LineBreaks
{
    /// <summary>The longest ending that isn't worth a line of its own.</summary>
    private const int MaxLeftover = 2;

    private enum Kind
    {
        Letter,
        Digit,
        Ideograph,

        /// <summary>Words of katakana stay whole, as those of letters do.</summary>
        Katakana,

        /// <summary>Katakana that also never begins a line: small letters and the sound marks.</summary>
        KatakanaEnd,
        Space,
        ZeroWidthSpace,

        /// <summary>Never apart from its neighbours.</summary>
        Glue,
        Open,
        Close,

        /// <summary>Exclamation and question marks.</summary>
        Exclamation,

        /// <summary>Full stops and commas between digits or letters.</summary>
        Separator,
        Quote,

        /// <summary>Small hiragana, sound marks and iteration marks never begin a line.</summary>
        NoStart,
        Ellipsis,

        /// <summary>A line may end after it, not before; dates and numbers stay whole.</summary>
        Hyphen,
        Dash,
        Prefix,
        Suffix,

        /// <summary>A Thai vowel that is written before its syllable.</summary>
        ThaiStart,
    }

    private static readonly Dictionary<int, Kind> Special = Table(
        (Kind.ZeroWidthSpace, "\u200B"),
        (Kind.Glue, "\u00A0\u202F\u2007\u2011\u2060\uFEFF"),
        (Kind.Open, "([{¡¿‚„“‘〈《「『【〔〖〘〚〝（［｛｟｢"),
        (Kind.Close, ")]}”、。，．｡､〉》」』】〕〗〙〛〞〟）］｝｠｣"),
        (Kind.Exclamation, "!?‼⁇⁈⁉！？"),
        (Kind.Separator, ",.:;"),
        (Kind.Quote, "\"'’«»"),
        (Kind.NoStart, "々〻ゝゞ〜゛゜・･：；゠ぁぃぅぇぉっゃゅょゎゕゖ"),
        (Kind.KatakanaEnd, "ヽヾーァィゥェォッャュョヮヵヶㇰㇱㇲㇳㇴㇵㇶㇷㇸㇹㇺㇻㇼㇽㇾㇿｧｨｩｪｫｬｭｮｯｰﾞﾟ"),
        (Kind.Ellipsis, "…‥"),
        (Kind.Hyphen, "-‐–|/"),
        (Kind.Space, "\t"),
        (Kind.Dash, "—―"),
        (Kind.Prefix, "$£¥€₩+±№#＄￡￥＋"),
        (Kind.Suffix, "%¢°‰℃℉％￠"),
        (Kind.ThaiStart, "เแโใไ")
    );

    /// <summary>Whether a line may end between two neighbouring graphemes.</summary>
    public static bool Between(ReadOnlySpan<char> before, ReadOnlySpan<char> after) => MayBreak(KindOf(before), KindOf(after));

    /// <summary>Whether a line may end before the grapheme when there are spaces between it and the one that came before them.</summary>
    public static bool AfterSpace(ReadOnlySpan<char> before, ReadOnlySpan<char> after) =>
        KindOf(before) != Kind.Open && KindOf(after) is not (Kind.Close or Kind.Exclamation or Kind.Space or Kind.ZeroWidthSpace);

    /// <summary>
    /// Japanese has no spaces: a phrase ends with hiragana or punctuation, and the next begins with something else. Emoji belong to the phrase before them.
    /// </summary>
    /// <param name="before">All that stands before the possible end.</param>
    /// <param name="last">The last grapheme of that.</param>
    /// <param name="rest">All that follows.</param>
    public static bool BetweenPhrases(ReadOnlySpan<char> before, ReadOnlySpan<char> last, ReadOnlySpan<char> rest)
    {
        if (IsEmoji(rest))
            return false;
        if (IsEmoji(last))
            return !IsLeftover(rest);
        return "、。！？".Contains(before[^1])
            || ((IsHiragana(before[^1]) || KindOf(last) is Kind.Close or Kind.Exclamation) && !IsHiragana(rest[0]) && !EndsInDemonstrative(before));
    }

    /// <summary>Whether a line would begin with the last one or two kana of a word, or consist of the last one or two letters of its paragraph.</summary>
    public static bool IsLeftover(ReadOnlySpan<char> rest)
    {
        var kana = 0;
        while (kana < rest.Length && kana <= MaxLeftover && IsHiragana(rest[kana]))
            kana++;
        if (kana is > 0 and <= MaxLeftover)
            return true;
        var letters = 0;
        for (var i = 0; i < rest.Length && letters <= MaxLeftover && rest[i] != '\n'; i++)
            letters += char.IsLetter(rest[i]) ? 1 : 0;
        return letters is > 0 and <= MaxLeftover;
    }

    public static bool IsSpace(ReadOnlySpan<char> grapheme) => KindOf(grapheme) is Kind.Space or Kind.ZeroWidthSpace;

    private static bool MayBreak(Kind before, Kind after) =>
        (before, after) switch
        {
            (Kind.ZeroWidthSpace, _) => true,
            (_, Kind.Space or Kind.ZeroWidthSpace) => false,
            (Kind.Space, _) => true,
            (Kind.Glue, _) or (_, Kind.Glue) => false,
            (Kind.Open, _) or (_, Kind.Close or Kind.Exclamation or Kind.Separator) => false,
            (Kind.Quote, _) or (_, Kind.Quote) => false,
            (_, Kind.NoStart or Kind.KatakanaEnd or Kind.Ellipsis) => false,
            (Kind.Katakana or Kind.KatakanaEnd, Kind.Katakana) => false,
            (Kind.Hyphen, Kind.Digit) or (_, Kind.Hyphen) => false,
            (Kind.Dash, Kind.Dash) => false,
            (Kind.Prefix, Kind.Letter or Kind.Digit or Kind.Ideograph or Kind.Katakana or Kind.Open) => false,
            (Kind.Letter or Kind.Digit or Kind.Ideograph or Kind.Katakana or Kind.Close, Kind.Suffix) => false,
            (Kind.Digit, Kind.Prefix) => false,
            (_, Kind.ThaiStart) => true,
            (Kind.Letter or Kind.Digit or Kind.Separator or Kind.ThaiStart or Kind.Suffix, Kind.Letter or Kind.Digit) => false,
            (Kind.Letter or Kind.Digit, Kind.Open) => false,
            _ => true,
        };

    private static Kind KindOf(ReadOnlySpan<char> grapheme)
    {
        Rune.DecodeFromUtf16(grapheme, out var first, out _);
        if (Special.TryGetValue(first.Value, out var kind))
            return kind;
        if (first.Value is >= 0x30A1 and <= 0x30FA or >= 0xFF66 and <= 0xFF9D)
            return Kind.Katakana;
        if (IsIdeographic(first.Value))
            return Kind.Ideograph;
        return Rune.GetUnicodeCategory(first) switch
        {
            UnicodeCategory.SpaceSeparator => Kind.Space,
            UnicodeCategory.DecimalDigitNumber => Kind.Digit,
            _ => Kind.Letter,
        };
    }

    /// <summary>"This", "that" or "which" belongs to the noun behind it. Inside a longer word the same letters mean something else.</summary>
    private static bool EndsInDemonstrative(ReadOnlySpan<char> text) =>
        text.Length > 1 && text[^1] == 'の' && "こそあど".Contains(text[^2]) && (text.Length == 2 || !IsHiragana(text[^3]));

    private static bool IsEmoji(ReadOnlySpan<char> text)
    {
        Rune.DecodeFromUtf16(text, out var first, out _);
        return first.Value is >= 0x1F000 and < 0x20000; // rare kanji follow
    }

    private static bool IsHiragana(char letter) => letter is >= '\u3041' and <= '\u309F';

    /// <summary>Hiragana, kanji, full-width letters and emoji: a line may end after each. Korean has spaces, and readers expect whole words.</summary>
    private static bool IsIdeographic(int codePoint) =>
        codePoint is >= 0x2E80 and < 0xA4D0 and not 0x3000 or >= 0xF900 and < 0xFB00 or >= 0xFF00 and < 0xFFEF
        || codePoint is 0xFFFC or >= 0x2600 and < 0x27C0 or >= 0x1F000;

    private static Dictionary<int, Kind> Table(params ReadOnlySpan<(Kind Kind, string Characters)> rows)
    {
        var table = new Dictionary<int, Kind>();
        foreach (var (kind, characters) in rows)
        {
            foreach (var character in characters)
                table[character] = kind;
        }
        return table;
    }
}
