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

    /// <summary>An entry of a list holds both languages, as "りんご / Apple", since it travels between devices that speak either.</summary>
    public static string InOwnLanguage(this string? entry) =>
        (entry ?? "").Split(" / ", 2) switch
        {
            [var japanese, var english] => GameLocalizer.GetLanguageString() == "ja" ? japanese : english,
            var whole => whole[0],
        };
}
