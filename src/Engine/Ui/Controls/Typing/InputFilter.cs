/*
 * Judges one character at a time against the text as it stands before the insertion, and keeps no
 * state. FilterCharacter passes unrestricted content through, narrows full-width forms to ASCII,
 * then sends names to FilterName, which may change a letter's case, and other content to yes-or-no
 * tests.
 */
namespace Engine;

/// <summary>Decides which characters each kind of content accepts.</summary>
internal static class InputFilter
{
    private const string EmailPunctuation = "!#$%&'*+-/=?^_`{|}~";

    /// <summary>What to insert for the character at this index of the text, or '\0' for nothing.</summary>
    public static char FilterCharacter(InputContent content, string text, int index, char character)
    {
        // Returns before the conversion below, so a password keeps full-width characters as typed.
        if (content is InputContent.Any or InputContent.Password)
            return character;
        // Japanese input methods produce digits and letters in full width.
        if (character is >= '！' and <= '～')
            character = (char)(character - '！' + '!');
        if (content == InputContent.Name)
            return FilterName(text, index, character);
        var isAllowed = content switch
        {
            InputContent.Integer => AllowsNumber(text, index, character, point: false),
            InputContent.Decimal => AllowsNumber(text, index, character, point: true),
            InputContent.Alphanumeric => char.IsAsciiLetterOrDigit(character),
            _ => AllowsEmail(text, index, character),
        };
        return isAllowed ? character : '\0';
    }

    /// <summary>Words begin with a capital; spaces, hyphens and one apostrophe stand between letters.</summary>
    private static char FilterName(string text, int index, char character)
    {
        // Outside the text this yields '\0', so a first letter becomes a capital and the edge
        // never counts as a neighbouring separator.
        var before = text.ElementAtOrDefault(index - 1);
        var after = text.ElementAtOrDefault(index);
        if (char.IsLetter(character))
            return before switch
            {
                '\0' or ' ' or '-' => char.ToUpperInvariant(character),
                '\'' => character,
                _ => char.ToLowerInvariant(character),
            };
        var fits = character == '\'' ? !text.Contains('\'') : character is ' ' or '-' && index > 0;
        return fits && !" '-".Contains(before) && !" '-".Contains(after) ? character : '\0';
    }

    private static bool AllowsNumber(string text, int index, char character, bool point)
    {
        // Nothing goes before a leading minus, which also rules out a second one.
        if (index == 0 && text.StartsWith('-'))
            return false;
        // Point and comma share one slot: once the text holds 1,5 a point is refused too.
        return char.IsAsciiDigit(character)
            || (character == '-' && index == 0)
            || (point && character is '.' or ',' && text.AsSpan().IndexOfAny('.', ',') < 0);
    }

    /// <summary>
    /// Dots may not touch: in a.b another dot is refused at index 1 and at 2.
    /// </summary>
    private static bool AllowsEmail(string text, int index, char character) =>
        character switch
        {
            '@' => !text.Contains('@'),
            '.' => (index == 0 || text[index - 1] != '.') && (index >= text.Length || text[index] != '.'),
            _ => char.IsAsciiLetterOrDigit(character) || EmailPunctuation.Contains(character),
        };
}
