/*
 * Turns the text of a sheet into style rules in one pass. Comments are blanked first, then each
 * block yields one rule per readable selector, in the order of the text. Faults go to the report
 * callback and reading continues. Positions found in the blanked text serve to count lines in the
 * unblanked one, so both must have the same length.
 */
using System.Text.RegularExpressions;

namespace Engine;

/// <summary>Reads rules in CSS syntax. Reports and skips what it doesn't know; the rest of the sheet still applies.</summary>
internal sealed partial class StyleSheetReader(string text, string path, Action<TemplateFault> report)
{
    public static StyleSheet Read(Stream file, string path)
    {
        // Disposing the reader also closes the caller's stream.
        using var reader = new StreamReader(file);
        return new StyleSheetReader(reader.ReadToEnd(), path, App.Assets.Report).Read();
    }

    public StyleSheet Read()
    {
        // Comments are replaced by spaces, so that line numbers in error messages stay right.
        var plain = Comment().Replace(text, comment => Visible().Replace(comment.Value, " "));
        var rules = new List<StyleRule>();
        var end = 0;
        foreach (Match block in Block().Matches(plain))
        {
            ReportRest(plain, end, block.Index);
            end = block.Index + block.Length;
            Add(block, rules);
        }
        ReportRest(plain, end, plain.Length);
        return new StyleSheet(rules);
    }

    private void Add(Match block, List<StyleRule> rules)
    {
        // One style serves the whole block: "a, b { … }" gives two rules that share these values.
        var values = new Style();
        var members = new List<StyleMember>();
        foreach (Match line in Declaration().Matches(block.Groups["values"].Value))
        {
            var name = line.Groups["name"].Value.Trim();
            var value = line.Groups["value"].Value.Trim();
            // The name's index counts from just after the opening brace, so the group's own index
            // is added.
            var index = block.Groups["values"].Index + line.Groups["name"].Index;
            if (!StyleMember.ByName.TryGetValue(name, out var member))
                Report(index, $"A style has no '{name}'.");
            else if (!member.Read(value, values))
                Report(index, $"'{value}' is no value for '{name}'.");
            else
                members.Add(member);
        }

        var selectors = block.Groups["selectors"];
        // The first visible character: with index 10, length 6 and 4 characters left after
        // trimming, 10 + 6 - 4 = 12. Faults in later selectors of the list are reported there too.
        var start = selectors.Index + selectors.Length - selectors.Value.TrimStart().Length;
        foreach (var part in selectors.Value.Split(','))
            if (StyleSelector.Read(part) is { } selector)
                rules.Add(new StyleRule(selector, values, [.. members]));
            else
                Report(start, $"'{part.Trim()}' selects nothing.");
    }

    private void ReportRest(string plain, int from, int to)
    {
        if (plain[from..to].Trim() is { Length: > 0 } rest)
            Report(plain.IndexOf(rest, from, StringComparison.Ordinal), $"'{rest}' belongs to no rule.");
    }

    private void Report(int index, string message) => report(new TemplateFault(path, 1 + text.AsSpan(0, index).Count('\n'), message));

    [GeneratedRegex(@"/\*.*?\*/", RegexOptions.Singleline)]
    private static partial Regex Comment();

    [GeneratedRegex(@"\S")]
    private static partial Regex Visible();

    [GeneratedRegex(@"(?<selectors>[^{}]*)\{(?<values>[^{}]*)\}")]
    private static partial Regex Block();

    /// <summary>
    /// A value runs to the semicolon and may contain colons; without a colon it is empty.
    /// </summary>
    [GeneratedRegex(@"(?<name>[^:;\s][^:;]*)(:(?<value>[^;]*))?")]
    private static partial Regex Declaration();
}
