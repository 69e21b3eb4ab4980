namespace Engine;

/// <summary>Which characters the kinds of content take.</summary>
internal static class InputFilter
{
    private const string MailSigns = "!#$%&'*+-/=?^_`{|}~";

    /// <summary>What to insert for the character at this place of the text, or '\0' for nothing.</summary>
    public static char Judge(InputContent content, string text, int index, char character)
    {
        if (content is InputContent.Any or InputContent.Password)
            return character;
        // Japanese input methods give digits and letters in full width.
        if (character is >= '！' and <= '～')
            character = (char)(character - '！' + '!');
        var takes = content switch
        {
            InputContent.Integer => TakesNumber(text, index, character, point: false),
            InputContent.Decimal => TakesNumber(text, index, character, point: true),
            InputContent.Alphanumeric => char.IsAsciiLetterOrDigit(character),
            _ => TakesMail(text, index, character),
        };
        return takes ? character : '\0';
    }

    private static bool TakesNumber(string text, int index, char character, bool point)
    {
        if (index == 0 && text.StartsWith('-'))
            return false;
        return char.IsAsciiDigit(character)
            || (character == '-' && index == 0)
            || (point && character is '.' or ',' && text.AsSpan().IndexOfAny('.', ',') < 0);
    }

    private static bool TakesMail(string text, int index, char character) =>
        character switch
        {
            '@' => !text.Contains('@'),
            '.' => (index == 0 || text[index - 1] != '.') && (index >= text.Length || text[index] != '.'),
            _ => char.IsAsciiLetterOrDigit(character) || MailSigns.Contains(character),
        };
}
