using System.Globalization;

namespace Tesmira.MiniGames;

public static class GameTexts
{
    /// <summary>Marks the cut.</summary>
    public static string Shorten(this string text, int longest)
    {
        var kept = text.Keep(longest);
        return kept.Length < text.Length ? kept + "…" : text;
    }

    /// <summary>The first so many characters. An emoji is one.</summary>
    public static string Keep(this string text, int longest)
    {
        var characters = new StringInfo(text);
        return characters.LengthInTextElements > longest ? characters.SubstringByTextElements(0, longest) : text;
    }
}
