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
        return Placeholder()
            .Replace(
                text,
                match =>
                {
                    var index = int.Parse(match.Groups[1].ValueSpan);
                    return match.Groups[2].ValueSpan is "s" || isPlural ? $"{{{index - 1}}}" : match.Value;
                }
            );
    }

    [GeneratedRegex(@"%([1-9]|10)\$([sd])")]
    private static partial Regex Placeholder();
}
