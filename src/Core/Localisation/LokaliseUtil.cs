using System.Text.RegularExpressions;

namespace Tesmira.Core;

/// <summary>Turns texts as translators write them, with "%s" and "%2$s", into texts with "{0}" and "{1}".</summary>
public static partial class LokaliseUtil
{
    /// <summary>"%d" is a placeholder only in plural forms; elsewhere it stays as text.</summary>
    public static string Convert(string? lokaliseValue, bool isPlural)
    {
        if (string.IsNullOrEmpty(lokaliseValue))
            return "";
        var text = lokaliseValue.Replace("&lt;", "<").Replace("&gt;", ">").Replace("\\/", "/").Replace("%s", "{0}");
        if (isPlural)
            text = text.Replace("%d", "{0}");
        return Place()
            .Replace(
                text,
                place =>
                {
                    var index = int.Parse(place.Groups[1].ValueSpan);
                    return place.Groups[2].ValueSpan is "s" || isPlural ? $"{{{index - 1}}}" : place.Value;
                }
            );
    }

    [GeneratedRegex(@"%([1-9]|10)\$([sd])")]
    private static partial Regex Place();
}
