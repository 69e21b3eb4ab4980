namespace Tesmira.Core;

public static class BilingualText
{
    /// <summary>An entry of a list holds both languages, as "りんご / Apple", since it travels between devices that speak either.</summary>
    public static string InOwnLanguage(this string? entry) =>
        (entry ?? "").Split(" / ", 2) switch
        {
            [var japanese, var english] => Localizer.IsSameLanguage("ja") ? japanese : english,
            var whole => whole[0],
        };
}
