using System.Globalization;

namespace Tesmira.MiniGames;

public static class GameTexts
{
    /// <summary>Cuts the text after the given number of characters, and marks the cut with an ellipsis. An emoji counts as one.</summary>
    public static string Shorten(this string text, int maxLength)
    {
        var characters = new StringInfo(text);
        return characters.LengthInTextElements > maxLength ? characters.SubstringByTextElements(0, maxLength) + "…" : text;
    }
}
