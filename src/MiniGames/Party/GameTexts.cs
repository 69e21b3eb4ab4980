using System.Globalization;

namespace Tesmira.MiniGames;

public static class GameTexts
{
    /// <summary>Cuts the text after the given number of characters, and marks the cut with an ellipsis.</summary>
    public static string Shorten(this string text, int maxLength)
    {
        var kept = text.Keep(maxLength);
        return kept.Length < text.Length ? kept + "…" : text;
    }

    /// <summary>Returns at most the given number of characters from the start. An emoji counts as one.</summary>
    public static string Keep(this string text, int maxLength)
    {
        var characters = new StringInfo(text);
        return characters.LengthInTextElements > maxLength ? characters.SubstringByTextElements(0, maxLength) : text;
    }
}
