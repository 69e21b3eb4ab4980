/*
 * Builds one regular expression per list entry at construction, then runs a text through them in
 * order, each working on the previous one's result.
 */
using System.Text.RegularExpressions;

namespace Tesmira.Features;

/// <summary>Replaces each character of forbidden words with an asterisk; the text keeps its length.</summary>
public sealed class NGWordModerator(IEnumerable<NgWord> ngWords)
{
    private const int WholeWordLevel = 1;
    private const RegexOptions Options = RegexOptions.IgnoreCase | RegexOptions.CultureInvariant | RegexOptions.Multiline;
    private readonly Regex[] _matchers = [.. ngWords.Select(Matcher)];

    public string ReplaceImmediate(string text) =>
        string.IsNullOrWhiteSpace(text)
            ? text
            : _matchers.Aggregate(text, static (masked, matcher) => matcher.Replace(masked, static match => new string('*', match.Length)));

    private static Regex Matcher(NgWord ngWord)
    {
        var words = string.Join('|', ngWord.Words.Select(Regex.Escape));
        // The lookarounds keep the neighbouring spaces out of the match: with "bad" at level 1, "a
        // bad b" becomes "a *** b" and "badly" stays.
        return new Regex(ngWord.Level == WholeWordLevel ? $@"(?<=^|[\s　])({words})(?=$|[\s　])" : words, Options);
    }
}
