using System.Globalization;

namespace Tesmira.MiniGames;

public static class GameTexts
{
    /// <summary>Cuts between whole characters and emoji, and marks the cut.</summary>
    public static string Shorten(this string text, int longest)
    {
        var characters = new StringInfo(text);
        return characters.LengthInTextElements > longest ? characters.SubstringByTextElements(0, longest) + "…" : text;
    }
}
