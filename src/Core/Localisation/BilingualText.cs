namespace Tesmira.Core;

public static class BilingualText
{
    /// <summary>An entry of a list holds both languages, such as "りんご / Apple", because it is sent between devices of either language.</summary>
    public static string InOwnLanguage(this string? entry) =>
        (entry ?? "").Split(" / ", 2) switch
        {
            [var japanese, var english] => Localizer.IsSameLanguage("ja") ? japanese : english,
            var whole => whole[0],
        };
}
