namespace Tesmira.Core;

/// <summary>Shortens and cleans what users write, keeping every character whole: a family, a flag or a rare ideograph counts as one.</summary>
public static class EmojiTextProcessor
{
    /// <summary>The first characters of the text.</summary>
    public static string Substring(string? text, int length) => string.Concat(Characters(text).Take(length));

    public static string RemoveEmoji(string? text) => ReplaceEmoji(text, "");

    public static string ReplaceEmoji(string? text, string replaceWith) =>
        string.Concat(Characters(text).Select(character => IsEmoji(character) ? replaceWith : character));

    /// <summary>Characters that are text unless they ask for colour, as © and digits, count only when they do.</summary>
    private static bool IsEmoji(string character) =>
        character
            .EnumerateRunes()
            // U+FE0F asks for colour and U+20E3 draws a keycap; the others are blocks of pictographs.
            .Any(static rune =>
                rune.Value
                    is 0xFE0F
                        or 0x20E3
                        or (>= 0x1F000 and <= 0x1FAFF)
                        or (>= 0x2600 and <= 0x27BF)
                        or 0x231A
                        or 0x231B
                        or (>= 0x23E9 and <= 0x23FA)
                        or 0x2B50
                        or 0x2B55
                        or 0x2B1B
                        or 0x2B1C
            ) && character is not ("★" or "☆" or "♪" or "♡" or "♫" or "♬" or "✓");

    /// <summary>Half of a surrogate pair comes as U+FFFD.</summary>
    private static IEnumerable<string> Characters(string? text)
    {
        var characters = System.Globalization.StringInfo.GetTextElementEnumerator(text ?? "");
        while (characters.MoveNext())
            yield return string.Concat(characters.GetTextElement().EnumerateRunes());
    }
}
