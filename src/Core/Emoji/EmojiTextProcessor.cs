using System.Text;

namespace Tesmira.Core;

/// <summary>Shortens and cleans what users write, keeping every character whole: a family, a flag or a rare ideograph counts as one.</summary>
public static class EmojiTextProcessor
{
    /// <summary>The first characters of the text.</summary>
    public static string Substring(string? text, int length) => string.Concat(Characters(text).Take(length));

    /// <summary>Cuts the text after the given number of characters, and marks the cut.</summary>
    public static string Shorten(this string text, int length, string ellipsis = "…")
    {
        var cut = Substring(text, length);
        return cut == text ? text : cut + ellipsis;
    }

    public static string RemoveEmoji(string? text) => ReplaceEmoji(text, "");

    public static string ReplaceEmoji(string? text, string replaceWith) =>
        string.Concat(Characters(text).Select(character => Emoji.IsColored(character, Rune.GetRuneAt(character, 0).Value) ? replaceWith : character));

    /// <summary>An unpaired surrogate is returned as U+FFFD.</summary>
    private static IEnumerable<string> Characters(string? text)
    {
        var characters = System.Globalization.StringInfo.GetTextElementEnumerator(text ?? "");
        while (characters.MoveNext())
            yield return string.Concat(characters.GetTextElement().EnumerateRunes());
    }
}
