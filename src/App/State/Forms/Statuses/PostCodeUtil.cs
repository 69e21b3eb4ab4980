using System.Text.RegularExpressions;

namespace Tesmira.Features;

public static partial class PostCodeUtil
{
    /// <summary>Three digits, perhaps a hyphen, four digits; also in the full-width forms that a Japanese input method types.</summary>
    public static bool IsValidPostCode(string? text) => text != null && PostCode().IsMatch(text);

    [GeneratedRegex(@"^[0-9０-９]{3}[-－−ー]?[0-9０-９]{4}\z")]
    private static partial Regex PostCode();
}
